namespace Corvane.LogBook.Store;

/// <summary>Removes what is left of dives that are gone.</summary>
internal static class TableOrphanCleaner
{
    /// <summary>Runs within the caller's transaction.</summary>
    public static void CullOrphans(DatabaseConnection connection)
    {
        if (DataServicePatcher.IsOfLaterVersion(connection)) return;
        Cull("dive details", "dive_details WHERE DiveId NOT IN (SELECT log_id FROM log_data UNION ALL SELECT diveId FROM dive_logs)");
        Cull("SyncV3MetadataDiveLog", "SyncV3MetadataDiveLog WHERE Id NOT IN (SELECT diveId FROM dive_logs)");
        Cull("SyncV3MetadataDiveDetail", "SyncV3MetadataDiveDetail WHERE Id NOT IN (SELECT DiveId FROM dive_details)");

        void Cull(string name, string orphans)
        {
            var count = connection.Execute("DELETE FROM " + orphans);
            if (count > 0) LogManager.Trace($"Table {name} culled {count} orphaned records.", LogManager.LOGLEVEL.GENERAL);
        }
    }
}
