/*
 * Stores the dive in a second, temporary log book and exports it from there, together with the raw
 * records kept under its new id.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;

namespace Corvane.TestKit;

/// <summary>The UDDF file that another log book exports of a dive.</summary>
public static class UddfCopy
{
    public static async Task Write(string path, DiveLog dive)
    {
        // Disposed last, after the log book inside it has closed.
        using var folder = new TemporaryFolder();
        using var other = LogBookFile.Open(folder.File("other.db"));
        var id = await other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(dive)));
        using var file = File.Create(path);
        UDDFDiveExportCreator.Write(file, (await other.GetDiveLogAsync(id))!, other.GetDiveLogRecordsWithRaw(id));
    }
}
