using System.Text;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives for the research of the Divers Alert Network, each in a file.</summary>
internal sealed class DL7Exporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["zxu"];

    public void ExportDive(ExportedDive dive, Stream file) => file.Write(Encoding.UTF8.GetBytes(DL7.ConvertToDL7(dive.DiveLog)));
}
