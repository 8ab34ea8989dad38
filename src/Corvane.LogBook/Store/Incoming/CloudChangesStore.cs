using System.Buffers.Binary;
using System.Security.Cryptography;
using Corvane.Dives;
using Newtonsoft.Json;
using static Corvane.LogBook.Store.FormatWeight;

namespace Corvane.LogBook.Store;

/// <summary>
/// Brings what the cloud has sent together with what is stored, within the caller's transaction. It decides by what is stored
/// now: since the run was planned, the diver may have changed, deleted or fetched a dive.
/// </summary>
internal sealed class CloudChangesStore
{
    private const uint MostSecondsPast = 1_000;

    private readonly DatabaseConnection _connection;
    private readonly CloudChanges _changes;
    private readonly Dictionary<string, log_data> _logs;
    private readonly Dictionary<string, StoredDetails> _details;
    private readonly Dictionary<string, SyncV3MetadataDiveDetail> _records;
    private readonly Dictionary<string, SyncV3MetadataDelete> _deletions;

    private readonly HashSet<string> _changed = [];
    private readonly List<string> _new = [];
    private readonly List<LogDataSyncItem> _logsToSend = [];
    private readonly List<string> _detailsToSend = [];
    private readonly List<string> _reports = [];
    private readonly List<(string, Exception)> _failures = [];

    private CloudChangesStore(DatabaseConnection connection, CloudChanges changes)
    {
        (_connection, _changes) = (connection, changes);
        string[] ids =
        [
            .. changes.Dives.Select(dive => dive.DiveId).Concat(changes.Details.Select(sent => sent.Details.DiveID))
                .Concat(changes.Deletions.Select(deletion => deletion.Id)).Distinct(),
        ];
        _logs = connection.FindAll<log_data>(ids).ToDictionary(row => row.log_id);
        _details = StoredDetails.Read(connection, ids).ToDictionary(stored => stored.DiveId);
        _records = connection.FindAll<SyncV3MetadataDiveDetail>(ids).ToDictionary(record => record.Id);
        _deletions = connection.FindAll<SyncV3MetadataDelete>(ids).ToDictionary(deletion => deletion.Id);
    }

    public static TakenIn Store(DatabaseConnection connection, CloudChanges changes) => new CloudChangesStore(connection, changes).Store();

    private TakenIn Store()
    {
        var details = _changes.Details.GroupBy(sent => sent.Details.DiveID).ToDictionary(same => same.Key, same => same.Last());
        StoreLogs(details);
        MergeDetails(details);
        // Before anything is deleted: a copy may have a note that its dive lacks.
        var replaced = Join();
        var deleted = Delete();
        string[] gone = [.. deleted, .. replaced.Keys];
        // What was here as a copy is not new.
        var known = replaced.Keys.Except(_new).Select(copy => replaced[copy]);
        return new()
        {
            ChangedIds = [.. _changed.Union(replaced.Values).Except(gone)],
            NewIds = [.. _new.Except(gone).Except(known)],
            DeletedIds = deleted,
            Replaced = replaced,
            DeletionsToSend = [.. _connection.FindAll<SyncV3MetadataDelete>(replaced.Keys).Select(deletion => deletion.To<SyncV3Metadata>())],
            LogsToSend = [.. _logsToSend.Where(log => !gone.Contains(log.log_id))],
            DetailsToSend = [.. _connection.FindAll<SyncV3MetadataDiveDetail>(_detailsToSend.Concat(replaced.Values).Distinct()).Select(record => record.To<SyncV3Metadata>())],
            MergeReports = _reports,
            Failures = _failures,
        };
    }

    private IReadOnlyDictionary<string, string> Join()
    {
        string[] concerned = [.. _changed, .. _changes.Deletions.Select(deletion => deletion.Id)];
        return concerned.Length == 0 ? InvalidateEvent.NoneReplaced : DataService.JoinCopies(_connection, new(_connection), concerned, _changes);
    }

    private void StoreLogs(Dictionary<string, (DiveLogDetails Details, SyncV3Metadata Record)> details)
    {
        var rows = new List<log_data>();
        foreach (var dive in _changes.Dives.DistinctBy(dive => dive.DiveId))
        {
            var lastWord = DateTimeExtensions.FromUnixTime(dive.ModifiedUnixTime);
            if (details.TryGetValue(dive.DiveId, out var sent)) lastWord = Later(lastWord, DiveLogDetailsTimeStampUtil.LatestModifiedChange(sent.Details));
            var stored = _logs.GetValueOrDefault(dive.DiveId);
            // It has been deleted since the run was planned.
            if (stored is null && _deletions.TryGetValue(dive.DiveId, out var deletion) && lastWord.RemoveMs() <= deletion.CreatedTime.RemoveMs()) continue;
            if (ChooseLog(stored, dive) is not { } row) continue;
            rows.Add(row);
            _logs[row.log_id] = row;
            _changed.Add(row.log_id);
            if (stored is null) _new.Add(row.log_id);
        }

        _connection.InsertOrReplaceAll(rows);
        _connection.DeleteAll<DeletedLogs>([.. rows.Select(row => row.log_id)]);
    }

    /// <summary>The log to store; none when the stored one stays as it is. What the cloud has to get is noted.</summary>
    private log_data? ChooseLog(log_data? stored, CloudDive dive)
    {
        var modified = Math.Max(dive.ModifiedUnixTime, stored?.modified_unixtime ?? 0);
        if (dive.Error is { } error)
        {
            _failures.Add((dive.DiveId, error));
            return stored is not null && TryDecode(stored) is not null ? Keep() : null;
        }

        if (stored is null) return dive.MakeRow(dive.CreatedUnixTime, modified);
        // One that only a later installation can read may be the better one.
        if (dive.Dive is null || !LogDataDiscriminator.Knows(stored)) return null;
        if (TryDecode(stored) is not { } mine) return dive.MakeRow(dive.CreatedUnixTime, modified);
        var isOlder = dive.CreatedUnixTime < stored.created_unixtime;
        switch (Compare(dive.Row.format, stored.format))
        {
            case WeightResult.Left:
                return dive.MakeRow(dive.CreatedUnixTime, modified);
            case WeightResult.Right:
                return Keep();
        }

        if (dive.CreatedUnixTime == stored.created_unixtime) return modified > stored.modified_unixtime ? Touch(stored, stored.created_unixtime, modified) : null;
        var worth = dive.Worth.CompareInFormat(LogWorth.Of(stored, mine));
        if (worth < 0) return Keep();
        var row = dive.MakeRow(worth > 0 && isOlder ? TimePast(stored.created_unixtime, dive.Row) : dive.CreatedUnixTime, modified);
        if (row.created_unixtime != dive.CreatedUnixTime) Send(row);
        return row;

        // The cloud has a worse one. Older installations go by the time alone, so the better one must be the later.
        log_data? Keep()
        {
            var created = stored!.created_unixtime > dive.CreatedUnixTime || stored.format != dive.Row.format ? stored.created_unixtime : TimePast(dive.CreatedUnixTime, stored);
            var row = created == stored.created_unixtime && modified == stored.modified_unixtime ? null : Touch(stored, created, modified);
            Send(row ?? stored);
            return row;
        }
    }

    private void Send(log_data row) => _logsToSend.Add(new()
    {
        log_id = row.log_id,
        format = row.format,
        created_unixtime = row.created_unixtime,
        modified_unixtime = row.modified_unixtime,
    });

    private static log_data Touch(log_data row, uint created, uint modified)
    {
        (row.created_unixtime, row.modified_unixtime) = (created, modified);
        return row;
    }

    /// <summary>
    /// A creation time for the better log, past that of the worse one. Several installations may do this at once, each with a log
    /// of its own: with the same time these would never be compared again. So each log has its own distance.
    /// </summary>
    private static uint TimePast(uint time, log_data better)
    {
        var distance = 1 + (BinaryPrimitives.ReadUInt32LittleEndian(SHA256.HashData(better.data_bytes_1 ?? [])) % MostSecondsPast);
        return time > uint.MaxValue - distance ? uint.MaxValue : time + distance;
    }

    /// <summary>The dive with samples that can be read.</summary>
    private static DiveLog? TryDecode(log_data row)
    {
        try
        {
            var dive = LogDataDiveLogRetrieval.GetDiveLog(row);
            dive?.DecodeSamples();
            return dive;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The log {row.log_id} is damaged: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return null;
        }
    }

    private void MergeDetails(Dictionary<string, (DiveLogDetails Details, SyncV3Metadata Record)> sent)
    {
        var decoded = _changes.Dives.Where(dive => dive.Dive is not null).DistinctBy(dive => dive.DiveId).ToDictionary(dive => dive.DiveId, dive => dive.Dive!);
        string[] unknown = [.. sent.Keys.Except(_logs.Keys)];
        var known = _connection.FindKeys<dive_logs>(unknown).Union(_logs.Keys).ToHashSet();
        var changes = new List<DetailsChange>();
        foreach (var (id, (theirs, record)) in sent)
        {
            // Notes alone are no dive.
            if (!known.Contains(id)) continue;
            try
            {
                if (MergeDetails(id, theirs, record, decoded.GetValueOrDefault(id)) is { } change) changes.Add(change);
            }
            catch (Exception ex)
            {
                _failures.Add((id, ex));
            }
        }

        changes.AddRange(_new.Where(id => !sent.ContainsKey(id) && !_details.ContainsKey(id)).Select(id => MakeDetails(id, decoded.GetValueOrDefault(id))));
        DetailsChange.Write(_connection, changes);
    }

    /// <summary>None when the stored details are in step already.</summary>
    private DetailsChange? MergeDetails(string id, DiveLogDetails theirs, SyncV3Metadata record, DiveLog? dive)
    {
        if (!_details.TryGetValue(id, out var stored)) return TakeDetails(id, theirs, record, dive);
        var (merged, report) = (stored.ToDiveLogDetails(), new List<string>());
        var local = _records.GetValueOrDefault(id);
        var recorded = new Lazy<RecordedFacts?>(() => (dive ?? (_logs.TryGetValue(id, out var row) ? LogDataDiveLogRetrieval.TryGetDiveLog(row) : null)) is { } log ? RecordedFacts.Of(log) : null);
        DetailsMerge.Merge(merged, theirs, recorded, isMineLater: local?.LastModifiedServerTime >= record.LastModifiedServerTime, report);
        _reports.Add($"Dive[{id}]: {report.ToJson(Formatting.Indented)}");

        var hasChanged = !DetailsMerge.AreSame(merged, stored.ToDiveLogDetails());
        if (hasChanged) _changed.Add(id);
        if (!DetailsMerge.AreSame(merged, theirs)) return Answer(merged, record);
        return hasChanged || local?.IsInStepWith(record) != true ? new(merged) { Record = record } : null;
    }

    private DetailsChange TakeDetails(string id, DiveLogDetails theirs, SyncV3Metadata record, DiveLog? dive)
    {
        _changed.Add(id);
        if (dive is null || !DiveLogDetailsPatcher.DetailsRequireUpdating(theirs, dive.InterpretedLogData.DiveLogDataFormat)) return new(theirs) { Record = record };
        var details = theirs.ToJson().FromJson<DiveLogDetails>()!;
        BringUpToDate(details, dive);
        return DetailsMerge.AreSame(details, theirs) ? new(details) { Record = record } : Answer(details, record);
    }

    /// <summary>The details say something that the cloud lacks.</summary>
    private DetailsChange Answer(DiveLogDetails details, SyncV3Metadata record)
    {
        _detailsToSend.Add(details.DiveID);
        return new(details, record.LastModifiedServerTime.Next(_changes.SyncedAt));
    }

    private DetailsChange MakeDetails(string id, DiveLog? dive)
    {
        var details = dive is null ? new(id) : LogDataDiveLogRetrieval.GetDiveLogDetails(_logs[id], dive);
        if (dive is not null) BringUpToDate(details, dive);
        if (!_changes.UnreadableDetails.Contains(id)) _detailsToSend.Add(id);
        return new(details);
    }

    private void BringUpToDate(DiveLogDetails details, DiveLog dive)
    {
        dive.DiveLogDetails = details;
        StoredDivePatcher.BringUpToDate(_logs[details.DiveID], dive);
    }

    /// <summary>Answers the dives that are gone. One that has changed since the run was planned stays.</summary>
    private string[] Delete()
    {
        var standing = new List<SyncV3Metadata>();
        var words = DataService.GetLastWords(_connection, [.. _changes.Deletions.Select(deletion => deletion.Id).Distinct()]);
        foreach (var planned in _changes.Deletions.GroupBy(deletion => deletion.Id))
        {
            // The same deletion may come a second time, with the times of a log.
            SyncV3Metadata[] all = [.. planned, .. _deletions.TryGetValue(planned.Key, out var known) ? [known.To<SyncV3Metadata>()] : Array.Empty<SyncV3Metadata>()];
            var deletion = all.MaxBy(one => one.CreatedTime)!.To<SyncV3Metadata>();
            if (words.GetValueOrDefault(planned.Key).RemoveMs() > deletion.CreatedTime.RemoveMs()) continue;
            deletion.LastModifiedServerTime = all.Max(one => one.LastModifiedServerTime);
            standing.Add(deletion);
        }

        string[] ids = [.. standing.Select(deletion => deletion.Id)];
        DataService.AddOrUpdateDeletions(_connection, standing);
        DataService.DeleteRows(_connection, ids);
        return ids;
    }

    private static DateTime Later(DateTime one, DateTime other) => one > other ? one : other;
}
