using Corvane.LogBook.Store;

namespace Corvane.TestKit;

/// <summary>Log books for tests.</summary>
public static class LogBookFile
{
    private static readonly Type[] Tables =
    [
        typeof(log_data), typeof(dive_details), typeof(dive_logs), typeof(dive_log_records), typeof(DeletedLogs),
        typeof(SyncV3MetadataDiveLog), typeof(SyncV3MetadataDiveDetail), typeof(SyncV3MetadataDelete),
    ];

    /// <summary>Opens the log book at the path; a new one is empty.</summary>
    public static DataService Open(string path)
    {
        var store = new DataService(path);
        store.Connection.RunInTransaction(() => Array.ForEach(Tables, store.Connection.CreateTable));
        return store;
    }
}
