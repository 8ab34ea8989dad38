using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives for other programs and for older installations, each in a file.</summary>
internal sealed class UDDFExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["uddf"];

    public void ExportDive(ExportedDive dive, Stream file) => UDDFDiveExportCreator.Write(file, dive.DiveLog, dive.DiveLog.DiveLogSamples);
}
