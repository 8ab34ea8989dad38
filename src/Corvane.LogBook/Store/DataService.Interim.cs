/*
 * Gives the dive cache its reads and writes on the open log book: it creates the tables, loads
 * dives with their details, and stores or deletes them. A load fetches raw rows and details batch
 * by batch, has them decoded, and writes back what the decoding changed. A dive's log lies in one
 * table, its details in a second and their sync times in a third, so storing or deleting a dive
 * touches them together in a transaction. UpdateDbToMinVersion has to run before the other
 * operations on a file that may lack these tables.
 */
using Corvane.Dives;
using Corvane.SyncFramework;

namespace Corvane.LogBook.Store;

/// <summary>The few operations that the dive cache needs, until the whole store is there.</summary>
public sealed partial class DataService(SQLiteConnectionReference holder)
{
    /// <summary>
    /// Asks the holder at each use, so the members follow a change of file and throw once it is
    /// closed.
    /// </summary>
    private DatabaseConnection Connection => holder.Connection ?? throw new InvalidOperationException("No log book is open.");

    private LogDataTablePersistence Logs => new(Connection);

    public void CloseConnection() => holder.Close();

    public void UpdateDbToMinVersion() => Connection.RunInTransaction(() =>
    {
        Connection.CreateTable<dive_details>();
        Connection.CreateTable<DeletedLogs>();
        Connection.CreateTable<SyncV3MetadataDiveDetail>();
        Connection.CreateTable<SyncV3MetadataDelete>();
        LogDataTablePatcher.PatchTable(Connection);
    });

    public string[] GetAllIds() => Logs.GetAllLogIds();

    public async Task<(IReadOnlyList<DiveLog> Dives, LoadDivesReport Report)> GetDiveLogsAsync(
        string[] ids, Action<int, int>? progress, CancellationToken cancellation)
    {
        // Batches hold up to 50 ids, so 120 ids make 50, 50 and 20. Progress is still told against
        // all 120.
        var decoded = await DiveLogDecompressParallel.ComputeDiveLogsAsync(
            [.. ids.Chunk(50)],
            batch => new(Logs.GetLogData(batch), ReadDetails(batch)),
            RemoteDateTime.UtcNow.ToUnixTimeStamp(),
            done => progress?.Invoke(done, ids.Length),
            cancellation);
        if (decoded.ChangedRows.Count > 0) Logs.WriteLogData(decoded.ChangedRows);
        // Callers can rely on details being there. These empty ones are not among the changed
        // details, so they are not stored.
        foreach (var dive in decoded.Dives) dive.DiveLogDetails ??= new(dive.DiveID);
        if (decoded.ChangedDetails.Count > 0) AddOrUpdateDiveLogDetails(decoded.ChangedDetails, decoded.ChangedDetails.Select(_ => RemoteDateTime.UtcNow));
        return (decoded.Dives, new LoadDivesReport
        {
            DiveLogCount = decoded.Dives.Count,
            DiveLogIds = decoded.Dives.ConvertAll(dive => dive.DiveID),
            FailedIds = decoded.FailedIds,
            FailedCount = decoded.FailedIds.Count,
        });
    }

    public IReadOnlyList<DiveLogSample> GetDiveLogRecordsWithRaw(string diveId) => LogDataDiveLogRetrieval.GetDiveLogSamples(Logs.GetLogData(diveId));

    public string UpsertLogData(string formatName, byte[] decompressed, string fileName, object? otherData, uint createdUnixTime)
    {
        var (row, dive) = LogDataCreation.CreateLogData(formatName, decompressed, fileName, otherData, createdUnixTime);
        Connection.RunInTransaction(() =>
        {
            // The row is brought up to date before details are made from it, and is written only
            // after that.
            LogDataRecordPatcher.UpdateLogDataToMinVersion(row, dive, row.modified_unixtime);
            // Stored details win over those made from the log, so importing a dive again keeps
            // what the diver noted.
            dive.DiveLogDetails = ReadDetails([row.log_id]).GetValueOrDefault(row.log_id) ?? LogDataDiveLogRetrieval.GetDiveLogDetails(row, dive);
            DiveLogDetailsPatcher.UpdateDiveDetailsToMinVersion(dive);
            Logs.WriteLogData(row);
            AddOrUpdateDiveLogDetails([dive.DiveLogDetails], [RemoteDateTime.UtcNow]);
        });
        return row.log_id;
    }

    public void RemoveDiveLogsByIds(string[] diveIds) => Connection.RunInTransaction(() =>
    {
        Logs.DeleteLogs(diveIds);
        var now = RemoteDateTime.UtcNow.RemoveMs();
        foreach (var id in diveIds)
        {
            Connection.Delete<dive_details>(id);
            Connection.Delete<SyncV3MetadataDiveDetail>(id);
            // Both marks are written even for an id that had no rows, and share one time without
            // milliseconds.
            Connection.InsertOrReplace(new DeletedLogs { DiveID = id, DeletedAsOf = now });
            Connection.InsertOrReplace(new SyncV3MetadataDelete { Id = id, LastModifiedServerTime = now, CreatedTime = now });
        }
    });

    public void AddOrUpdateDiveLogDetails(IEnumerable<DiveLogDetails> details, IEnumerable<DateTime> lmsts) => Connection.RunInTransaction(() =>
    {
        // Pairs by position and ends with the shorter sequence, so each item needs its own time.
        foreach (var (item, time) in details.Zip(lmsts))
        {
            Connection.InsertOrReplace(DiveLogMapping.ToDBDetails(item));
            Connection.InsertOrReplace(new SyncV3MetadataDiveDetail
            {
                Id = item.DiveID,
                CreatedDevice = Settings.DeviceUniqueIdentifier,
                LastModifiedDevice = Settings.DeviceUniqueIdentifier,
                LastModifiedServerTime = time.RemoveMs(),
                FieldTimeStamps = DiveLogDetailsTimeStampUtil.GetTimeStamps(item),
            });
        }
    });

    /// <summary>
    /// A dive without a details row is missing from the result, and callers supply the substitute.
    /// </summary>
    private Dictionary<string, DiveLogDetails> ReadDetails(string[] ids)
    {
        var all = new Dictionary<string, DiveLogDetails>();
        foreach (var (placeholders, values) in SQLLiteUtil.GetINConditionBatches(ids))
        {
            foreach (var row in Connection.Query<dive_details>($"SELECT * FROM dive_details WHERE DiveId IN ({placeholders})", values))
                all[row.DiveId] = DiveLogMapping.ToDiveLogDetails(row);
            foreach (var metadata in Connection.Query<SyncV3MetadataDiveDetail>($"SELECT * FROM SyncV3MetadataDiveDetail WHERE Id IN ({placeholders})", values))
            {
                // Times are filled into details read just before, so this query has to come
                // second. Metadata without details is passed over.
                if (all.TryGetValue(metadata.Id, out var details)) DiveLogDetailsTimeStampUtil.PopulateTimeStamps(details, metadata.FieldTimeStampJson);
            }
        }

        return all;
    }
}
