using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

// Reading dives.
public sealed partial class DataService
{
    private const int DivesDecodedAtOnce = 50;

    /// <summary>Unix time begins in this year: details with such a date have lost their real one.</summary>
    private const int YearOfLostDates = 1970;

    /// <summary>The ids of all dives.</summary>
    public Task<string[]> GetAllIdsAsync() => Read(connection =>
        connection.QueryValues<string>("SELECT diveId FROM dive_logs").OfType<string>().Union(new LogDataTablePersistence(connection).GetAllLogIds()).ToArray());

    /// <summary>
    /// Decodes the dives on all cores, without their samples, and brings what is stored about them up to date. A dive
    /// that cannot be decoded, or lies on a damaged page, is there as a placeholder. A cancelled load brings nothing.
    /// </summary>
    /// <param name="progress">Hears on any thread how many dives of how many are done.</param>
    public async Task<(IReadOnlyList<DiveLog> Dives, LoadDivesReport Report)> GetDiveLogsAsync(
        IReadOnlyCollection<string> ids, Action<int, int>? progress = null, CancellationToken cancellation = default)
    {
        var connection = Connection;
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, _untilClosed.Token);
        try
        {
            var decoded = await Decode(connection, ids, progress, end.Token);
            await Tolerate(() => WriteChanges(connection, decoded));
            end.Token.ThrowIfCancellationRequested();
            return (decoded.Dives, new()
            {
                DiveLogCount = decoded.Dives.Count,
                DiveLogIds = decoded.Dives.ConvertAll(dive => dive.DiveID),
                FailedCount = decoded.FailedIds.Count,
                FailedIds = decoded.FailedIds,
            });
        }
        catch (Exception) when (end.IsCancellationRequested)
        {
            return ([], new());
        }
    }

    /// <summary>The dives with samples and details, those of the older tables first.</summary>
    public Task<List<DiveLog>> GetDiveLogsByIdsAsync(IReadOnlyCollection<string> diveIds, ICollection<string>? failedIds = null) => Read<List<DiveLog>>(connection =>
    {
        var failed = new List<string>();
        var dives = LogDataDiveLogRetrieval.GetDiveLogs(new LogDataTablePersistence(connection).GetLogDataEnumerable(diveIds), failed);
        string[] ids = [.. dives.Select(dive => dive.DiveID)];
        var details = GetDetails(connection, ids).ToDictionary(details => details.DiveID);
        foreach (var dive in dives) dive.DiveLogDetails = details.GetValueOrDefault(dive.DiveID) ?? new(dive.DiveID);

        var older = GetHydratedDiveLogs(connection, [.. diveIds.Except(ids)]);
        foreach (var id in failed.Except(older.Select(dive => dive.DiveID))) failedIds?.Add(id);
        return [.. older, .. dives];
    });

    public async Task<DiveLog?> GetDiveLogAsync(string diveId) => (await GetDiveLogsByIdsAsync([diveId])).FirstOrDefault();

    /// <summary>Every dive of the file.</summary>
    public async Task<List<DiveLog>> GetDiveLogsWithRawAsync() => await GetDiveLogsByIdsAsync(await GetAllIdsAsync());

    /// <summary>Dives as the older tables have them, whether or not there is a raw log; without ids all of them.</summary>
    public Task<List<DiveLog>> GetHydratedDiveLogsAsync(IReadOnlyCollection<string>? diveIds = null) => Read(connection =>
        GetHydratedDiveLogs(connection, diveIds is { Count: > 0 } ? diveIds : [.. connection.QueryValues<string>("SELECT diveId FROM dive_logs").OfType<string>()]));

    /// <summary>One dive's samples with the records kept raw; none when it cannot be decoded. A quick read of a single row.</summary>
    public IReadOnlyList<DiveLogSample> GetDiveLogRecordsWithRaw(string diveId)
        => LogDataDiveLogRetrieval.GetDiveLogSamples(LogDataTablePersistence.GetLogData(diveId));

    private static List<DiveLog> GetHydratedDiveLogs(DatabaseConnection connection, IReadOnlyCollection<string> diveIds)
    {
        var details = StoredDetails.Read(connection, diveIds).ToDictionary(details => details.DiveId);
        return connection.FindAll<dive_logs>(diveIds).ConvertAll(summary =>
        {
            var dive = DiveLogMapping.ToDiveLog(summary);
            dive.DiveID = summary.diveId;
            dive.DiveLogHeader.DisplayMode = dive.DiveLogHeader.Mode;
            dive.DiveLogDetails = details.GetValueOrDefault(summary.diveId)?.ToDiveLogDetails(summary) ?? DiveLogMapping.ToDiveLogDetails(null, summary);
            if (!string.IsNullOrEmpty(dive.DiveLogDetails.FileName)) dive.FileName = dive.DiveLogDetails.FileName;
            dive.DiveLogSamples = new DeferredSamples(() => DiveLogMapping.ToDiveLogRecords(
                connection.Query<dive_log_records>("SELECT * FROM dive_log_records WHERE diveLogId=? ORDER BY id", summary.diveId),
                dive.DiveLogHeader.SampleRateMs));
            return dive;
        });
    }

    private static async Task<DecodedDives> Decode(
        DatabaseConnection connection, IReadOnlyCollection<string> ids, Action<int, int>? progress, CancellationToken cancellation)
    {
        progress.Raise(0, ids.Count);
        var withoutDetails = await Task.Run(() => GetIdsWithoutDetails(connection, ids), cancellation);
        progress.Raise(ids.Count / 10, ids.Count);
        await Tolerate(() => Task.Run(() => AddDetails(connection, withoutDetails), cancellation));
        progress.Raise(ids.Count / 4, ids.Count);
        var decoded = await DiveLogDecompressParallel.ComputeDiveLogsAsync(
            [.. ids.Distinct().Chunk(DivesDecodedAtOnce)],
            batch => ReadStoredDives(connection, batch),
            done => progress.Raise(Math.Max(done, ids.Count / 4), ids.Count),
            cancellation);
        decoded.ChangedDetails.AddRange(DetailsFixer.FixBrokenDetails(decoded.Dives, YearOfLostDates).Select(dive => dive.DiveLogDetails).Except(decoded.ChangedDetails));
        return decoded;
    }

    private static StoredDives ReadStoredDives(DatabaseConnection connection, IReadOnlyCollection<string> ids)
    {
        var rows = ReadWhatCanBeRead(ids, connection.FindAll<log_data>, id => new() { log_id = id });
        var details = ReadWhatCanBeRead(ids, some => StoredDetails.Read(connection, some), NoDetails).ToDictionary(stored => stored.DiveId);
        return new(rows, ids.ToDictionary(id => id, id => (details.GetValueOrDefault(id) ?? NoDetails(id)).ToDiveLogDetails()));

        static StoredDetails NoDetails(string id) => new() { DiveId = id };
    }

    /// <summary>A damaged page costs the rows that lie on it, and no other.</summary>
    private static List<T> ReadWhatCanBeRead<T>(IReadOnlyCollection<string> ids, Func<IEnumerable<string>, List<T>> read, Func<string, T> placeholder)
    {
        try
        {
            return read(ids);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            if (ids.Count > 1) return [.. ids.SelectMany(id => ReadWhatCanBeRead([id], read, placeholder))];
            LogManager.Trace($"The dive {ids.First()} lies on a damaged page: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return [placeholder(ids.First())];
        }
    }

    /// <summary>Writes what a load has brought up to date, unless somebody has written it or deleted the dive meanwhile.</summary>
    private static Task WriteChanges(DatabaseConnection connection, DecodedDives decoded)
    {
        if (decoded.ChangedRows.Count + decoded.ChangedDetails.Count == 0) return Task.CompletedTask;
        return Write(connection, _ =>
        {
            foreach (var row in decoded.ChangedRows)
            {
                connection.Execute(
                    """
                    UPDATE log_data SET table_version=?, calculated_values_from_samples=?
                    WHERE log_id=? AND created_unixtime=? AND format=?
                    """,
                    row.table_version, row.calculated_values_from_samples, row.log_id, row.created_unixtime, row.format);
            }

            var stored = StoredDetails.Read(connection, decoded.ChangedDetails.Select(details => details.DiveID)).ToDictionary(details => details.DiveId);
            var unchanged = decoded.ChangedDetails.Where(details => stored.TryGetValue(details.DiveID, out var now) && !IsNewer(now.ToDiveLogDetails(), details));
            DetailsChange.Write(connection, [.. unchanged.Select(details => new DetailsChange(details))]);
        });
    }

    /// <summary>Looks at each text too: sync and imports change single texts without changing the time of the details.</summary>
    private static bool IsNewer(DiveLogDetails stored, DiveLogDetails read)
        => stored.Timestamp != read.Timestamp || DetailsField.All.Any(field => field.Of(stored).Timestamp > field.Of(read).Timestamp);

    /// <summary>The diver sees the dives even when nothing can be written, on a full disk for example.</summary>
    private static async Task Tolerate(Func<Task> write)
    {
        try
        {
            await write();
        }
        catch (Exception ex) when (ex is SqliteException or InvalidOperationException)
        {
            LogManager.Trace($"What a load has brought up to date could not be written: {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
