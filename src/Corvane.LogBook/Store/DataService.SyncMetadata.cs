
namespace Corvane.LogBook.Store;

// What sync knows about the latest changes.
public sealed partial class DataService
{
    public Task<List<SyncV3Metadata>> GetDiveLogSyncMetadataSinceAsync(DateTime sinceDateTime) => GetMetadataSince<SyncV3MetadataDiveLog>(sinceDateTime);

    public Task<List<SyncV3Metadata>> GetDiveLogDetailsSyncMetadataSinceAsync(DateTime sinceDateTime) => GetMetadataSince<SyncV3MetadataDiveDetail>(sinceDateTime);

    public Task<List<SyncV3Metadata>> GetDeleteSyncMetadataSinceAsync(DateTime sinceDateTime) => GetMetadataSince<SyncV3MetadataDelete>(sinceDateTime);

    public Task AddOrUpdateDeleteSyncMetadataAsync(IReadOnlyCollection<SyncV3Metadata> metadata) => Write(connection => AddOrUpdateDeletions(connection, metadata));

    public Task AddOrUpdateDiveLogSyncMetadataAsync(IReadOnlyCollection<SyncV3Metadata> metadata)
        => Write(connection => connection.InsertOrReplaceAll(metadata.Select(one => one.To<SyncV3MetadataDiveLog>())));

    /// <summary>The edit times of the single texts are lost with this.</summary>
    public Task AddOrUpdateDiveLogDetailsSyncMetadataAsync(IReadOnlyCollection<SyncV3Metadata> metadata)
        => Write(connection => connection.InsertOrReplaceAll(metadata.Select(one => one.To<SyncV3MetadataDiveDetail>())));

    public Task<List<LogDataSyncItem>> GetLogDataSyncInfoAsync(IReadOnlyCollection<string>? ids = null)
        => Read(connection => new LogDataTablePersistence(connection).GetLogDataSyncInfo(ids));

    public Task RaiseModifiedTimesAsync(IReadOnlyDictionary<string, uint> times) => Write(connection =>
    {
        foreach (var (logId, time) in times)
            connection.Execute("UPDATE log_data SET modified_unixtime=? WHERE log_id=? AND modified_unixtime<?", time, logId, time);
    });

    private Task<List<SyncV3Metadata>> GetMetadataSince<T>(DateTime since) where T : class, ISyncMetadata => Read(connection =>
        connection.Query<T>($"SELECT * FROM {typeof(T).Name} WHERE LastModifiedServerTime >= ?", since).ConvertAll(row => row.To<SyncV3Metadata>()));

    private static void AddOrUpdateDeletions(DatabaseConnection connection, IEnumerable<SyncV3Metadata> deletions)
        => connection.InsertOrReplaceAll(deletions.Select(deletion =>
        {
            var row = deletion.To<SyncV3MetadataDelete>();
            row.Version = SyncV3Metadata.VersionOf(row.Id);
            return row;
        }));
}
