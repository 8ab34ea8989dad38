namespace Corvane.LogBook.Store;

/// <summary>Brings a database file to the present version of its tables, one step at a time.</summary>
public static class DataServicePatcher
{
    public static PatchReport UpdateDbToMinVersion(DatabaseConnection connection)
    {
        var report = new PatchReport { DbFilePath = connection.DatabasePath };
        connection.RunInTransaction(() =>
        {
            Type[] tables =
            [
                typeof(dive_details), typeof(dive_log_records), typeof(dive_logs), typeof(DeletedLogs), typeof(log_data),
                typeof(SyncV3MetadataDiveDetail), typeof(SyncV3MetadataDelete), typeof(CVC_TableVersion), typeof(SyncV3MetadataDiveLog),
                typeof(StoredDiveComputer), typeof(IdToDiveComputer), typeof(CustomDiveComputer),
            ];
            foreach (var table in tables) connection.CreateTable(table);
            if (connection.QueryValues<int>("SELECT count(*) FROM CVC_TableVersion")[0] > 0) return;
            for (var version = 1; version <= DataService.CURRENT_DB_VERSION; version++)
                connection.Insert(new CVC_TableVersion { DbVersion = version, Updated = version - 1 });
        });
        return report;
    }
}
