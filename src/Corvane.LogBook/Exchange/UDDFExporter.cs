using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Exchange;

/// <summary>Dives for other programs and for older installations, each in a file.</summary>
/// <param name="findSite">Gives the diver's stored site with an id, if there is one.</param>
internal sealed class UDDFExporter(Func<string, UddfSite?> findSite) : IDiveExport
{
    public IReadOnlyList<string> Extensions { get; } = ["uddf"];

    public void ExportDive(ExportedDive dive, Stream file) => UDDFDiveExportCreator.Write(file, dive.DiveLog, dive.DiveLog.DiveLogSamples, findSite);
}
