using Corvane.Dives;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Store;

// Reading dives.
public sealed partial class DataService
{
    private const int DivesDecodedAtOnce = 50;

    /// <summary>The ids of all dives.</summary>
    public Task<string[]> GetAllIdsAsync() => Read(connection =>
        connection.QueryValues<string>("SELECT diveId FROM dive_logs").OfType<string>().Union(new LogDataTablePersistence(connection).GetAllLogIds()).ToArray());

    /// <summary>The dives beyond these to which a damaged index no longer leads. Looks at every row that can be read.</summary>
    internal Task<string[]> FindHiddenIdsAsync(IReadOnlyCollection<string> knownIds)
        => Read(connection => connection.NonOrmQuery2("SELECT log_id FROM log_data NOT INDEXED").Rows.OfType<string>().Except(knownIds).ToArray());

    /// <summary>
    /// Decodes the dives on all cores, without their samples, and works out what is not up to date. Nothing is written: see
    /// <see cref="BringDivesUpToDateAsync"/>. A dive that cannot be decoded, or lies on a damaged page, is there as a placeholder.
    /// A cancelled load brings nothing.
    /// </summary>
    /// <param name="progress">Hears on any thread how many dives of how many are done.</param>
    /// <param name="findsHidden">Looks at every row for dives to which no index leads, as in a damaged file. That is slow.</param>
    public async Task<(IReadOnlyList<DiveLog> Dives, LoadDivesReport Report)> GetDiveLogsAsync(
        IReadOnlyCollection<string> ids, Action<int, int>? progress = null, bool findsHidden = false, CancellationToken cancellation = default)
    {
        var connection = Connection;
        using var end = CancellationTokenSource.CreateLinkedTokenSource(cancellation, _untilClosed.Token);
        try
        {
            var decoded = await Decode(connection, ids, progress, findsHidden, end.Token);
            end.Token.ThrowIfCancellationRequested();
            return (decoded.Dives, new()
            {
                DiveLogCount = decoded.Dives.Count,
                DiveLogIds = decoded.Dives.ConvertAll(dive => dive.DiveID),
                FailedCount = decoded.FailedIds.Count,
                FailedIds = decoded.FailedIds,
                OutdatedIds = decoded.OutdatedIds,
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

    /// <summary>
    /// One dive's samples with the records kept raw, or <see cref="DiveLog.UnreadableSamples"/>. A quick read of a single row.
    /// </summary>
    public IReadOnlyList<DiveLogSample> GetDiveLogRecordsWithRaw(string diveId)
    {
        try
        {
            return LogDataDiveLogRetrieval.GetDiveLogSamples(LogDataTablePersistence.GetLogData(diveId));
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            LogManager.Trace($"The log {diveId} lies on a damaged page: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return DiveLog.UnreadableSamples;
        }
    }

    /// <summary>Dives as the older tables have them, whether or not there is a raw log.</summary>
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
        DatabaseConnection connection, IReadOnlyCollection<string> ids, Action<int, int>? progress, bool findsHidden, CancellationToken cancellation)
    {
        progress.Raise(0, ids.Count);
        return await DiveLogDecompressParallel.ComputeDiveLogsAsync(
            [.. ids.Distinct().Chunk(DivesDecodedAtOnce)],
            batch => ReadStoredDives(connection, batch, findsHidden),
            done => progress.Raise(done, ids.Count),
            cancellation);
    }

    /// <summary>A damaged index may lead to other rows than those asked for, and to one of them twice.</summary>
    private static StoredDives ReadStoredDives(DatabaseConnection connection, IReadOnlyCollection<string> ids, bool findsHidden)
    {
        var rows = ReadWhatCanBeRead<log_data>(ids, connection.FindAll<log_data>, id => [new() { log_id = id }]).DistinctBy(row => row.log_id).ToList();
        string[] hidden = findsHidden ? [.. ids.Except(rows.Select(row => row.log_id))] : [];
        if (hidden.Length > 0) rows.AddRange(ReadWhatCanBeRead<log_data>(hidden, FindUnindexed, _ => []));
        var details = ReadDetails(ids, usesIndex: true);
        string[] missing = [.. rows.Select(row => row.log_id).Where(id => !details.ContainsKey(id))];
        return missing.Length == 0 ? new(rows, details) : new(rows, details) { Strays = ReadDetails(missing, usesIndex: false) };

        List<log_data> FindUnindexed(IEnumerable<string> some)
            => [.. SQLLiteUtil.GetINConditionBatches(some).SelectMany(batch => connection.Query<log_data>($"SELECT * FROM log_data NOT INDEXED WHERE log_id IN ({batch.Placeholders})", batch.Values))];

        Dictionary<string, DiveLogDetails> ReadDetails(IReadOnlyCollection<string> some, bool usesIndex)
            => ReadWhatCanBeRead<StoredDetails>(some, batch => StoredDetails.Read(connection, batch, usesIndex), _ => [])
                .DistinctBy(stored => stored.DiveId).ToDictionary(stored => stored.DiveId, stored => stored.ToDiveLogDetails());
    }

    /// <summary>A damaged page costs the rows that lie on it, and no other.</summary>
    private static List<T> ReadWhatCanBeRead<T>(IReadOnlyCollection<string> ids, Func<IEnumerable<string>, List<T>> read, Func<string, List<T>> standIn)
    {
        try
        {
            return read(ids);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            if (ids.Count > 1) return [.. ids.SelectMany(id => ReadWhatCanBeRead([id], read, standIn))];
            LogManager.Trace($"The dive {ids.First()} lies on a damaged page: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return standIn(ids.First());
        }
    }
}
