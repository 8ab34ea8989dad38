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
}
