using Corvane.Dives;

namespace Corvane.LogBook.Store;

// What a sync sends. It is read when it goes, so that it never overtakes a later change.
public sealed partial class DataService
{
    private const int DetailsSentAtOnce = 200;

    /// <summary>Makes what sync must know of deletions and details that older installations, or other ways into the file, have left without it.</summary>
    public async Task AddMissingSyncMetadataAsync()
    {
        const string deletions = "SELECT * FROM DeletedLogs WHERE DiveID NOT IN (SELECT Id FROM SyncV3MetadataDelete)";
        const string details = "SELECT DiveId FROM dive_details WHERE DiveId NOT IN (SELECT Id FROM SyncV3MetadataDiveDetail)";
        var connection = Connection;
        var isComplete = await Read(connection, file => file.Query<DeletedLogs>(deletions).Count == 0 && file.QueryValues<string>(details).Count == 0);
        if (isComplete) return;
        await Write(connection, file =>
        {
            AddOrUpdateDeletions(file, file.Query<DeletedLogs>(deletions).Select(deleted => new SyncV3Metadata
            {
                Id = deleted.DiveID,
                LastModifiedDevice = Settings.DeviceUniqueIdentifier,
                LastModifiedServerTime = deleted.DeletedAsOf,
                CreatedDevice = Settings.DeviceUniqueIdentifier,
                CreatedTime = deleted.DeletedAsOf,
            }));
            var unknown = StoredDetails.Read(file, file.QueryValues<string>(details).OfType<string>()).ConvertAll(stored => stored.ToDiveLogDetails());
            foreach (var one in unknown) DiveLogDetailsTimeStampUtil.SetFieldTimeStampsWhereNotNullOrEmpty(one, one.Timestamp ?? default);
            DetailsChange.Write(file, [.. unknown.Select(one => new DetailsChange(one, one.Timestamp ?? default))]);
        });
    }

    /// <summary>A dive with its samples. None when it is gone or cannot be read whole: others would take its remains for the dive.</summary>
    public DiveLog? GetDiveToSend(string diveId)
    {
        try
        {
            var dive = LogDataTablePersistence.GetLogData(diveId) is { } row
                ? LogDataDiveLogRetrieval.GetDiveLog(row)
                : GetHydratedDiveLogs(Connection, [diveId]).FirstOrDefault();
            if (dive is not null) dive.DiveLogSamples = [.. dive.DiveLogSamples];
            return dive;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive {diveId} is not sent, since it cannot be read: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    /// <summary>A raw log as it is stored. None when it is gone or damaged; one in a format that only others know may be sound.</summary>
    public log_data? GetRawLogToSend(string logId)
    {
        if (LogDataTablePersistence.GetLogData(logId) is not { } row) return null;
        return LogDataDiscriminator.Knows(row) && GetDiveToSend(logId) is null ? null : row;
    }

    /// <summary>In one transaction, since an edit changes both at once.</summary>
    public Task<List<(DiveLogDetails Details, SyncV3Metadata Record)>> GetDetailsToSendAsync(IReadOnlyCollection<string> diveIds) => Read(connection =>
    {
        var found = new List<(DiveLogDetails, SyncV3Metadata)>();
        foreach (var ids in diveIds.Chunk(DetailsSentAtOnce))
        {
            connection.RunInTransaction(() =>
            {
                var records = connection.FindAll<SyncV3MetadataDiveDetail>(ids).ToDictionary(record => record.Id);
                found.AddRange(StoredDetails.Read(connection, ids).Where(stored => records.ContainsKey(stored.DiveId))
                    .Select(stored => (stored.ToDiveLogDetails(), records[stored.DiveId].To<SyncV3Metadata>())));
            });
        }

        return found;
    });
}
