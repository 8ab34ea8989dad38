using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

/// <summary>Dives on their way between log books.</summary>
internal static partial class DiveLogExternalDatabaseUtil
{
    private static readonly (Type Table, string IdKey)[] DiveTables =
    [
        (typeof(log_data), "log_id"), (typeof(dive_logs), "diveId"), (typeof(dive_log_records), "diveLogId"), (typeof(dive_details), "DiveId"),
        (typeof(SyncV3MetadataDiveLog), "Id"), (typeof(SyncV3MetadataDiveDetail), "Id"),
    ];

    internal static readonly IReadOnlyList<Type> DiveComputerTables = [typeof(CustomDiveComputer), typeof(StoredDiveComputer), typeof(IdToDiveComputer)];

    /// <summary>
    /// Writes the dives with these ids, or all when there are none, into a log book of their own, which replaces a file
    /// that is there. When it fails, that file is as it was. Chosen dives may go to anybody, so what the diver has written into
    /// dive computers goes only with all dives.
    /// </summary>
    public static Task ExportDivesAsDatabase(string toFilePath, DatabaseConnection source, IReadOnlyList<string>? ids = null)
        => Task.Run(() => DatabaseFile.ReplaceAsync(toFilePath, source, async beside =>
        {
            using var target = new DataService(beside);
            await target.UpdateDbToMinVersionAsync();
            target.Connection.AttachImportDatabase(source.DatabasePath, () =>
            {
                foreach (var (table, idKey) in DiveTables) target.Connection.CopyImportTable(table, idKey, ids);
                foreach (var table in ids is null ? DiveComputerTables : []) target.Connection.CopyImportTable(table, nameof(StoredDiveComputer.SerialNumber));
                return true;
            });

            // An installation that imports the file then uploads these dives with its next sync.
            var now = RemoteDateTime.UtcNow;
            target.Connection.Execute("UPDATE log_data SET modified_unixtime=?", now.ToUnixTimeStamp());
            target.Connection.Execute("UPDATE SyncV3MetadataDiveLog SET LastModifiedServerTime=?", now);
            target.Connection.Execute("UPDATE SyncV3MetadataDiveDetail SET LastModifiedServerTime=?", now);
        }));

    /// <summary>None when the file cannot be read: it may be damaged, or held by another program.</summary>
    public static int? GetDiveCountFromDatabase(string filePath)
    {
        if (!File.Exists(filePath)) return 0;
        try
        {
            using var connection = new DatabaseConnection(filePath, SqliteOpenMode.ReadOnly);
            var ids = new HashSet<string?>();
            if (connection.DoesTableExist<log_data>()) ids.UnionWith(connection.QueryValues<string>("SELECT log_id FROM log_data"));
            if (connection.DoesTableExist<dive_logs>()) ids.UnionWith(connection.QueryValues<string>("SELECT diveId FROM dive_logs"));
            return ids.Count;
        }
        catch (SqliteException ex)
        {
            LogManager.Trace($"DiveLogExternalDataBaseUtil.GetDiveCountFromDatabase: File[{filePath}] cannot be read\n{ex}", LogManager.LOGLEVEL.DEBUG);
            return null;
        }
    }

    /// <summary>After an import: loads the log book anew when log files lie beside the imported file.</summary>
    public static async Task SearchForAccountQNFFilesOfIdsAndImportIfAvailable(string folderPath, ILocalCache cache)
    {
        if (cache.GetDiveLogList().Count > 0 && Directory.EnumerateFiles(folderPath, "*.cvlogzp").Any()) await cache.RebuildCacheAsync();
    }
}
