namespace Corvane.LogBook.Store;

internal static class DataServiceRepair
{
    /// <summary>
    /// Makes what sync has to know about a dive's details anew, for a row whose times cannot be read. Nothing is written.
    /// </summary>
    public static SyncV3MetadataDiveDetail RepairDiveDetailsMeta(DatabaseConnection connection, string diveId)
    {
        LogManager.Trace($"Attempting to repair dive {diveId} details meta", LogManager.LOGLEVEL.GENERAL);
        var metadata = connection.Query<SyncV3MetadataDiveDetail>(
            "SELECT Id, LastModifiedDevice, CreatedDevice, FieldTimeStampJson FROM SyncV3MetadataDiveDetail WHERE Id=?", diveId)[0];
        metadata.CreatedTime = GetCreatedTime(connection, diveId);
        metadata.LastModifiedServerTime = metadata.CreatedTime.RemoveMs();
        metadata.Version = 0;
        return metadata;
    }

    private static DateTime GetCreatedTime(DatabaseConnection connection, string diveId)
    {
        if (connection.QueryValues<uint>("SELECT created_unixtime FROM log_data WHERE log_id=?", diveId) is [var created]) return DateTimeExtensions.FromUnixTime(created);
        return connection.Find<SyncV3MetadataDiveLog>(diveId)?.CreatedTime ?? RemoteDateTime.UtcNow;
    }
}
