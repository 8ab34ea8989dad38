using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives as the files that they came in. Such a file keeps its own name, whichever the diver chooses.</summary>
internal sealed class SourceFileExporter : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["cvlogzp", "cvlogdata", "uddf", "clouddb"];

    public void ExportDive(ExportedDive dive, Stream file)
    {
        (dive.FileName, var content) = SourceFile.Of(dive.LogData);
        file.Write(content);
    }
}
