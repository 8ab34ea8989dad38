using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>Log books for tests.</summary>
public static class LogBookFile
{
    /// <summary>Opens the log book at the path; a new one is empty.</summary>
    public static DataService Open(string path)
    {
        var store = new DataService(path);
        var report = store.UpdateDbToMinVersionAsync().GetAwaiter().GetResult();
        return report.Exception is null ? store : throw report.Exception;
    }

    /// <summary>Overwrites the page of the file on which the middle of the blob lies.</summary>
    public static void DamagePageOf(string path, byte[] blob)
    {
        const int pageSize = 4096;
        var bytes = File.ReadAllBytes(path);
        var middle = bytes.AsSpan().IndexOf(blob.AsSpan(blob.Length / 2, 64));
        bytes.AsSpan(middle / pageSize * pageSize, pageSize).Fill(0xEE);
        File.WriteAllBytes(path, bytes);
    }
}
