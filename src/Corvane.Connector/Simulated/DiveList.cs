using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>A simulated dive computer's list of its dives, newest first, which is read page by page.</summary>
internal sealed class DiveList(IReadOnlyList<StoredLog> logs)
{
    private int _next;

    /// <summary>The page behind the last one. One that isn't full ends the list, and the next is the first again.</summary>
    public byte[] NextPage()
    {
        var page = new byte[ManifestParser.MANIFEST_SIZE];
        page.AsSpan().Fill(0xFF);
        var records = logs.Skip(_next).Take(ManifestParser.MAXIMUM_MANIFEST_ITEMS).Select(log => log.ToManifestRecord()).ToArray();
        for (var i = 0; i < records.Length; i++) records[i].CopyTo(page, i * ManifestRecord.MANIFEST_RECORD_SIZE_BYTES);
        _next = records.Length < ManifestParser.MAXIMUM_MANIFEST_ITEMS ? 0 : _next + records.Length;
        return page;
    }

    public void StartOver() => _next = 0;
}
