
namespace Corvane.LogBook.Store;

// What sync knows about the latest changes.
public sealed partial class DataService
{
    public Task<List<SyncV3Metadata>> GetDiveLogSyncMetadataSinceAsync(DateTime sinceDateTime) => GetMetadataSince<SyncV3MetadataDiveLog>(sinceDateTime);

    public Task<List<SyncV3Metadata>> GetDiveLogDetailsSyncMetadataSinceAsync(DateTime sinceDateTime) => GetMetadataSince<SyncV3MetadataDiveDetail>(sinceDateTime);

    public Task<List<SyncV3Metadata>> GetDeleteSyncMetadataSinceAsync(DateTime sinceDateTime) => GetMetadataSince<SyncV3MetadataDelete>(sinceDateTime);

    public Task<List<LogDataSyncItem>> GetLogDataSyncInfoAsync(IReadOnlyCollection<string>? ids = null)
        => Read(connection => new LogDataTablePersistence(connection).GetLogDataSyncInfo(ids));

    public Task RaiseModifiedTimesAsync(IReadOnlyDictionary<string, uint> times) => Write(connection =>
    {
        foreach (var (logId, time) in times)
            connection.Execute("UPDATE log_data SET modified_unixtime=? WHERE log_id=? AND modified_unixtime<?", time, logId, time);
    });

    /// <summary>Brings what the cloud has sent together with what is stored now, all or nothing.</summary>
    internal async Task<TakenIn> TakeInAsync(CloudChanges changes)
    {
        var taken = new TakenIn();
        await Write(connection => taken = CloudChangesStore.Store(connection, changes));
        return taken;
    }

    private Task<List<SyncV3Metadata>> GetMetadataSince<T>(DateTime since) where T : class, ISyncMetadata => Read(connection =>
        connection.Query<T>($"SELECT * FROM {typeof(T).Name} WHERE LastModifiedServerTime >= ?", since).ConvertAll(row => row.To<SyncV3Metadata>()));

    /// <summary>A deletion never gets earlier than it is known already.</summary>
    internal static void AddOrUpdateDeletions(DatabaseConnection connection, IEnumerable<SyncV3Metadata> deletions)
    {
        SyncV3Metadata[] all = [.. deletions];
        var known = connection.FindAll<SyncV3MetadataDelete>(all.Select(deletion => deletion.Id)).ConvertAll(row => row.To<SyncV3Metadata>());
        connection.InsertOrReplaceAll(known.Concat(all).GroupBy(deletion => deletion.Id).Select(same =>
        {
            var row = same.MaxBy(deletion => (deletion.CreatedTime, deletion.LastModifiedServerTime))!.To<SyncV3MetadataDelete>();
            row.LastModifiedServerTime = same.Max(deletion => deletion.LastModifiedServerTime);
            row.Version = SyncV3Metadata.VersionOf(row.Id);
            return row;
        }));
    }
}
