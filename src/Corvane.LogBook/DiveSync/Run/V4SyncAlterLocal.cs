/*
 * Downloads what a run has planned for the log book, stores it and works out what the cloud must
 * get back. Four steps follow each other: details alone, dives without a raw log, raw logs, and
 * deletions. The three downloads go through InBatches, which hands each fetched batch to Note for
 * its failures and to TakeIn for storing; deletions go to TakeIn directly. TakeIn collects the
 * store's answers in the instance's sets and dictionaries, and PlanAnswers turns these into new
 * upload lists at the end. An instance serves one call, since this state is not reset.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// Brings into the log book what the cloud has and it lacks. Whatever has come is stored at once, some dives at a time, so a run
/// that breaks off has not been for nothing. What the cloud has to get in return is added to what is planned for it.
/// </summary>
internal sealed class V4SyncAlterLocal
{
    /// <summary>
    /// 200 ids make batches of 80, 80 and 40.
    /// </summary>
    private const int DOWNLOAD_WRITE_BATCHSIZE = 80;

    /// <summary>After so many failures the connection is taken for lost, and the rest waits for the next run.</summary>
    private const int MostFailuresInARow = 2;

    private readonly SyncProcessContext _context;
    private readonly Action<ProgressEvent> _progress;
    private readonly CancellationToken _cancellation;
    private readonly LocalSyncV3Report _report = new();
    /// <summary>
    /// Keyed by id, like the two below, so that a later batch's answer about the same dive replaces
    /// the earlier one.
    /// </summary>
    private readonly Dictionary<string, SyncV3Metadata> _detailsToSend = [];
    private readonly Dictionary<string, LogDataSyncItem> _logsToSend = [];
    private readonly Dictionary<string, SyncV3Metadata> _deletionsToSend = [];
    /// <summary>
    /// Dives that were handed to the store. PlanAnswers needs them to decide which raw logs may go
    /// up and which header modes to add.
    /// </summary>
    private readonly HashSet<string> _takenIn = [];
    /// <summary>
    /// Dives whose details from the cloud were handed to the store. Local details of a joined dive
    /// may go up only if they are here or the cloud had nothing planned for it.
    /// </summary>
    private readonly HashSet<string> _mergedDetails = [];

    /// <summary>Dives that have got what was written about their copies.</summary>
    private readonly HashSet<string> _joined = [];
    private readonly List<SyncV3Metadata> _diveLogs = [];

    /// <inheritdoc cref="CloudChanges.Leaving"/>
    private readonly Dictionary<string, DateTime> _leaving;
    /// <summary>
    /// Carried from one step to the next: two failures at the end of one step keep the next one
    /// from storing batches. A batch without a failure sets it back to 0.
    /// </summary>
    private int _failuresInARow;

    private V4SyncAlterLocal(SyncProcessContext context, Action<ProgressEvent> progress, CancellationToken cancellation)
    {
        (_context, _progress, _cancellation) = (context, progress, cancellation);
        // An id may be listed for deletion more than once, which ToDictionary alone would answer
        // with an exception. The latest CreatedTime counts.
        _leaving = (context.ToInsertAndUpdateResource.DeletesMetas ?? []).GroupBy(deletion => deletion.Id, deletion => deletion.CreatedTime)
            .ToDictionary(same => same.Key, same => same.Max());
    }

    /// <summary>The first failure of each kind is in the report, and so is what was planned.</summary>
    public static Task<LocalSyncV3Report> AlterLocal(SyncProcessContext context, Action<ProgressEvent> progress, CancellationToken cancellation)
        => new V4SyncAlterLocal(context, progress, cancellation).AlterLocal();

    private async Task<LocalSyncV3Report> AlterLocal()
    {
        Note("V4Sync proceed to AlterLocal work");
        var total = Watch("AlterLocal.Total");
        // The first step that answers false ends the chain, so deletions are not applied after a
        // failed write. PlanAnswers still runs, because dives stored before the failure may need
        // an answer to the cloud. Only a cancellation gets past it, since Step lets that through.
        _ = await Step("DownloadAndWriteDiveDetails", DownloadAndWriteDiveDetails, reason => _report.DiveLogFailureReason ??= reason)
            && await Step("DownloadAndWriteDiveLogs", DownloadAndWriteDiveLogs, reason => _report.DiveLogFailureReason ??= reason)
            && await Step("DownloadAndWriteLogDataTable", DownloadAndWriteLogDataTable, reason => _report.DeletesFailureReason ??= reason)
            && await Step("AlterWriteDeletes", AlterLocalWriteDeletes, reason => _report.DeletesFailureReason ??= reason);
        PlanAnswers();
        Log("\n\n Alter Local Complete ------------------");
        Log(total.FormattedElapsed());
        _report.DiveLogsChanged = _diveLogs;
        _report.DetailsChanged = _context.ToDownloadResource.DetailsMetas;
        _report.DeletesChanged = _context.ToInsertAndUpdateResource.DeletesMetas;
        _report.LogDataChanged = _context.LogDataListToDownload;
        return _report;
    }

    /// <summary>Answers whether the next step makes sense: not when the log book cannot be written.</summary>
    private async Task<bool> Step(string name, Func<Task> work, Action<SyncFailureReason> failOfStore)
    {
        Log($"\n\n {name} ------------------");
        try
        {
            await work();
            return true;
        }
        catch (SqliteException ex)
        {
            failOfStore(CloudSyncFailureReasons.SQLError(ex));
        }
        catch (Exception ex) when (ex is not OperationCanceledException)
        {
            // A failed download normally arrives as a reason within Fetched and lets the next step
            // run. What gets here was thrown, and it ends the chain.
            _report.DiveLogFailureReason ??= CloudSyncFailureReasons.ExceptionError(ex);
        }

        return false;
    }

    /// <summary>Only for dives that are not downloaded themselves: the others bring their details along.</summary>
    private async Task DownloadAndWriteDiveDetails()
    {
        Note("Running: DownloadAndWriteDiveDetails");
        // If details are planned for A, B and C, A also comes as a raw log and the cloud lists no
        // details for C, then only B is fetched here.
        var withDive = _context.LogDataListToDownload.Select(log => log.log_id).Concat((_context.ToDownloadResource.DiveLogMetas ?? []).Select(record => record.Id)).ToHashSet();
        string[] ids = [.. (_context.ToDownloadResource.DetailsMetas ?? []).Select(record => record.Id).Where(id => !withDive.Contains(id) && _context.CloudDetails.ContainsKey(id)).Distinct()];
        Note($"All ids Count [{ids.Length}]");
        await InBatches("DownloadAndWriteDiveDetails", "DownloadAndWriteLogDetails_WRITE", ProgressProviderState.WRITE_DETAILS, ProgressEvent.CACHE_UPDATE, ids, FetchDetails);
    }

    /// <summary>Dives of which the cloud has no raw log.</summary>
    private Task DownloadAndWriteDiveLogs()
    {
        Note("Running: DownloadAndWriteDiveLogs");
        var records = (_context.ToDownloadResource.DiveLogMetas ?? []).DistinctBy(record => record.Id).ToDictionary(record => record.Id);
        return InBatches("DownloadAndWriteDiveLogs", "DownloadAndWriteLogDiveLog_BATCH", ProgressProviderState.WRITE_LOGS, ProgressEvent.DATA_SERVICE, [.. records.Keys], async ids =>
        {
            // Started but not yet awaited, so that details and dives are downloaded at the same
            // time.
            var details = FetchDetails(ids);
            var (dives, left, failure) = await CloudReads.GetAll(ids, _context.CloudService.GetDiveLogsByIdsAsync, result => result.DiveLogs, _cancellation);
            // Keeps the first of several answers for one dive and drops dives that were not asked
            // for. The lookup in records below relies on that.
            var found = dives.GroupBy(DiveLogSerialNumberUtil.GetDiveID).Where(same => records.ContainsKey(same.Key)).Select(same => same.First()).ToList();
            var fetched = With(await details, await Decode(found, DiveLogSerialNumberUtil.GetDiveID, dive => CloudDive.Decode(dive, records[DiveLogSerialNumberUtil.GetDiveID(dive)])));
            if (left.Count > 0) fetched.Notes.Add($"Warning, only inserting {found.Count} of {ids.Length} metas (indicates missing dive logs)");
            return fetched with { DiveLogFailure = failure };
        });
    }

    private Task DownloadAndWriteLogDataTable()
    {
        Note("Running: DownloadAndWriteLogDataTable");
        string[] missing = [.. _context.LogDataListToDownload.Select(log => log.log_id).Distinct()];
        return InBatches("DownloadAndWriteLogDataTable", "DownloadAndWriteLogDataTable_WRITE", ProgressProviderState.WRITE_LOGS, ProgressEvent.DATA_SERVICE, missing, async ids =>
        {
            var details = FetchDetails(ids);
            var answers = await _context.RawLogs.GetLogDataAsyncTask(ids, cancellation: _cancellation);
            // An entry may be null, hence the null check; it matches no id and falls out together
            // with logs that were not requested.
            var logs = answers.Where(answer => answer.ErrorCode == 0).SelectMany(answer => answer.Logs ?? []).Where(log => ids.Contains(log?.log_id)).ToList();
            var fetched = With(await details, await Decode(
                logs, log => log.log_id, log => CloudDive.Decode(RawLogMapping.DTOToLogData(log), _context.OutlivedDeletions.GetValueOrDefault(log.log_id))));
            // Ids without a log are noted as unprocessed only if no answer failed and none had bad
            // logs. When 80 are asked for and 78 come without either, 2 are noted, and the run is
            // not taken for complete.
            return answers.FirstOrDefault(answer => answer.ErrorCode != 0) is { } failed
                ? fetched with { LogDataFailure = new(failed.ErrorCode, failed.ErrorMessage) }
                : answers.Any(answer => answer.HasBadLogs) ? fetched : fetched with { Unprocessed = [.. ids.Except(logs.Select(log => log.log_id))] };
        });
    }

    /// <summary>
    /// Has to come after the downloads: it looks in the store for which of the planned dives are
    /// still missing, and keeps back the deletion of their possible copies.
    /// </summary>
    private async Task AlterLocalWriteDeletes()
    {
        var deletions = _context.ToInsertAndUpdateResource.DeletesMetas ?? [];
        // Only the dive itself takes over what was written about its copy. Where it was to come and didn't, the copy stays until the next run.
        string[] missing =
        [
            .. _context.LogDataListToDownload.Select(log => log.log_id).Concat((_context.ToDownloadResource.DiveLogMetas ?? []).Select(record => record.Id))
                .Where(id => _context.LocalCache.GetDiveLog(id) is null),
        ];
        // If the dive A was to come and did not, and B is a possible copy of it, the deletion of B
        // is left out here while the others go ahead.
        var waiting = KnownDives.FindPossibleCopies(deletions.Select(deletion => deletion.Id), missing).Select(pair => pair.Copy).ToHashSet();
        deletions = [.. deletions.Where(deletion => !waiting.Contains(deletion.Id))];
        Log($"AlterLocalWriteDeletes: Deletes to handle {deletions.Count}");
        if (deletions.Count > 0) await TakeIn(new() { Deletions = deletions });
    }

    /// <summary>While one batch of dives is being stored, the next one is being downloaded.</summary>
    private async Task InBatches(string name, string writeTag, ProgressProviderState writing, string writeStage, string[] ids, Func<string[], Task<Fetched>> fetch)
    {
        var total = Watch(name + "_TOTAL");
        string[][] batches = [.. ids.Chunk(DOWNLOAD_WRITE_BATCHSIZE)];
        // The first download begins before the loop, and each round begins the one after it.
        // Without ids there is no download and the loop is not entered.
        var next = batches.Length > 0 ? Begin(0) : null;
        try
        {
            for (var i = 0; i < batches.Length && _failuresInARow < MostFailuresInARow; i++)
            {
                var first = i * DOWNLOAD_WRITE_BATCHSIZE;
                Log($"Batch {name} [{first}-{first + DOWNLOAD_WRITE_BATCHSIZE} / {ids.Length}]");
                var download = Watch(name + "_DOWNLOAD");
                _context.ProgressProviderState = ProgressProviderState.DOWNLOAD_DATA;
                // Progress is counted in dives and not in batches: the third batch of 200 dives
                // reports 160 of 200.
                _progress(new(ProgressEvent.CLOUDSYNC_RECEIVE, first, ids.Length));
                var fetched = await next!;
                Log(download.FormattedElapsed());
                // Has to come before the next download is begun, since it updates the count of
                // failures that decides whether there is one. If batches 0 and 1 both fail, batch
                // 2 is not requested.
                Note(fetched);
                next = i + 1 < batches.Length && _failuresInARow < MostFailuresInARow ? Begin(i + 1) : null;

                var write = Watch(writeTag);
                _context.ProgressProviderState = writing;
                _progress(new(writeStage, 0, 1));
                // A batch with a failure is stored too, with whatever part of it has come.
                await TakeIn(fetched.Changes);
                _progress(new(writeStage, 1, 1));
                Log(write.FormattedElapsed());
            }
        }
        finally
        {
            // The store has failed. What is on the line ends by itself.
            if (next is not null) await next.ContinueWith(_ => { }, TaskScheduler.Default);
        }

        Log(total.FormattedElapsed());

        Task<Fetched> Begin(int batch) => fetch(batches[batch]);
    }

    private async Task TakeIn(CloudChanges changes)
    {
        // The only check for a cancellation here. The store is not given the token, so a batch
        // that has begun is not broken off by it.
        _cancellation.ThrowIfCancellationRequested();
        // The time of the run, the revivals and the leaving dives are the same for all batches, so
        // they are added here and callers fill in only what they have fetched.
        var taken = await _context.LocalCache.TakeInAsync(changes with { SyncedAt = _context.SyncedAt, Revivals = _context.Revivals, Leaving = _leaving });
        _takenIn.UnionWith(changes.Dives.Select(dive => dive.DiveId));
        _context.MergeReports.AddRange(taken.MergeReports);
        _mergedDetails.UnionWith(changes.Details.Select(sent => sent.Details.DiveID));
        _joined.UnionWith(taken.Replaced.Values);
        foreach (var record in taken.DetailsToSend) _detailsToSend[record.Id] = record;
        foreach (var log in taken.LogsToSend) _logsToSend[log.log_id] = log;
        foreach (var deletion in taken.DeletionsToSend) _deletionsToSend[deletion.Id] = deletion;
        // A dive that the store could not take is only logged; it neither ends the step nor counts
        // as a failure of the connection.
        foreach (var (id, error) in taken.Failures) Log(LeftOut(id, error));
    }

    private void Note(Fetched fetched)
    {
        _report.DetailsFailureReason ??= fetched.DetailsFailure;
        _report.DiveLogFailureReason ??= fetched.DiveLogFailure;
        _report.LogDataFailureReason ??= fetched.LogDataFailure;
        _context.UnprocessedIds.AddRange(fetched.Unprocessed);
        fetched.Notes.ForEach(Log);
        // Failures of details, dives and raw logs count alike, and several in one batch count
        // once.
        _failuresInARow = fetched.HasFailed ? _failuresInARow + 1 : 0;
    }

    private async Task<Fetched> FetchDetails(string[] ids)
    {
        string[] listed = [.. ids.Where(_context.CloudDetails.ContainsKey)];
        // No request is made when the cloud lists no details for these dives. This is not a
        // failure, and the dives are stored without them.
        if (listed.Length == 0) return new(new(), []);
        var (records, left, failure) = await CloudReads.GetAll(listed, _context.CloudService.GetDiveLogDetailsByIdsAsync, result => result.DiveLogDetails, _cancellation);
        var details = records.Where(details => _context.CloudDetails.ContainsKey(details.DiveID)).DistinctBy(details => details.DiveID).ToList();
        string[] missing = [.. left.Except(details.Select(details => details.DiveID))];
        // Asked for, not left over by the cloud, and still not among the records. Of A, B, C and
        // D, if A comes and B is left, B is missing and C and D are unreadable.
        string[] unreadable = [.. listed.Except(left).Except(details.Select(details => details.DiveID))];
        // Details that are left over without an error still give a failure reason, with code 0, so
        // such a batch counts towards the failures in a row.
        return new(new() { Details = [.. details.Select(details => (details, _context.CloudDetails[details.DiveID]))], UnreadableDetails = unreadable }, missing)
        {
            Notes = [.. missing.Select(id => $"The cloud's details of the dive {id} have not come."), .. unreadable.Select(id => $"The cloud's details of the dive {id} cannot be read.")],
            DetailsFailure = failure ?? (left.Count > 0 ? new(0, $"The cloud keeps back the details of {left.Count} dives.") : null),
        };
    }

    /// <summary>One dive that cannot be read stops no other.</summary>
    private Task<(CloudDive[] Dives, List<string> Unreadable)> Decode<T>(List<T> sent, Func<T, string> idOf, Func<T, CloudDive> decode) => Task.Run(
        () =>
        {
            // Decoding runs in parallel, but AsOrdered keeps the dives in the order in which they
            // came.
            var decoded = sent.AsParallel().AsOrdered().WithCancellation(_cancellation).Select(one =>
            {
                try
                {
                    return (Dive: (CloudDive?)decode(one), Error: "");
                }
                catch (Exception ex)
                {
                    return (null, LeftOut(idOf(one), ex));
                }
            }).ToList();
            // Each entry holds either a dive or an error text, so the two lists together account
            // for everything sent.
            return (decoded.Select(one => one.Dive).OfType<CloudDive>().ToArray(), decoded.Select(one => one.Error).Where(error => error.Length > 0).ToList());
        },
        _cancellation);

    /// <summary>A dive whose notes have not come waits for them: it would get new ones, and these would replace the cloud's.</summary>
    private static Fetched With(Fetched details, (CloudDive[] Dives, List<string> Unreadable) decoded)
    {
        // The copy made below shares this list, so notes that a caller adds to the returned value
        // stand behind these.
        details.Notes.AddRange(decoded.Unreadable);
        // Only missing details hold a dive back; one whose details are unreadable is stored. A
        // dive held back does not get into _takenIn and counts as missing when deletions are
        // written.
        return details with { Changes = details.Changes with { Dives = [.. decoded.Dives.ExceptBy(details.Missing, dive => dive.DiveId)] } };
    }

    private static string LeftOut(string diveId, Exception error) => $"The dive {diveId} is left out, since it cannot be read: {error.Message}";

    /// <summary>
    /// What the cloud has to get is known only now. Nothing replaces what the cloud has before the two were brought together.
    /// </summary>
    private void PlanAnswers()
    {
        var compared = _context.LogDataListToDownload.Select(log => log.log_id).ToHashSet();
        var upload = _context.ToUploadResource;
        // Another run compares these first.
        var unseen = (_context.ToDownloadResource.DetailsMetas ?? []).Concat(_context.ToInsertAndUpdateResource.DeletesMetas ?? [])
            .Select(record => record.Id).Where(_joined.Contains).Except(_mergedDetails).ToList();
        // These dives have taken over notes from a copy while the cloud's own details or deletion
        // for them were not merged. Their details are not sent now, and as unprocessed ids they
        // keep the run from being taken for complete.
        _context.UnprocessedIds.AddRange(unseen);
        unseen.ForEach(id => _detailsToSend.Remove(id));
        // Planned details go up unasked only where the cloud has none; elsewhere the store's
        // answer decides. With A and B planned, A known to the cloud, and C returned by the store,
        // B and C are sent.
        var others = (upload.DetailsMetas ?? []).Where(record => !_context.CloudDetails.ContainsKey(record.Id)).ExceptBy(_detailsToSend.Keys, record => record.Id);
        upload.DetailsMetas = [.. others, .. _detailsToSend.Values];
        upload.DeletesMetas = [.. (upload.DeletesMetas ?? []).ExceptBy(_deletionsToSend.Keys, deletion => deletion.Id), .. _deletionsToSend.Values];
        // A raw log that was also to be downloaded goes up only if its dive was taken in;
        // otherwise the two sides have not been compared. Logs that the store has asked to send
        // replace planned ones with the same id.
        _context.LogDataListToUpload =
        [
            .. _context.LogDataListToUpload.Where(log => !compared.Contains(log.log_id) || _takenIn.Contains(log.log_id)).ExceptBy(_logsToSend.Keys, log => log.log_id), .. _logsToSend.Values,
        ];
        // Sending a raw log needs the mode of its dive, and the modes gathered earlier may lack
        // dives that came in this run. They are added to a copy, which then replaces the old
        // table.
        var modes = _context.LogDataDTOHeaderModes.ToDictionary();
        foreach (var dive in _context.LocalCache.GetDiveLogsByIds([.. _takenIn])) modes[DiveLogSerialNumberUtil.GetDiveID(dive)] = dive.DiveLogHeader.Mode;
        _context.LogDataDTOHeaderModes = modes;
    }

    private static TaggedStopWatch Watch(string tag)
    {
        var watch = new TaggedStopWatch(tag);
        watch.Start();
        return watch;
    }

    private static void Note(string text) => SyncDiagnosticUtil.Log(text, null);

    private void Log(string text) => SyncDiagnosticUtil.Log(text, _context);

    /// <summary>What a batch has brought. Nothing of it is noted before its turn comes.</summary>
    /// <param name="Missing">Dives whose details the cloud has not handed out yet.</param>
    private sealed record Fetched(CloudChanges Changes, string[] Missing)
    {
        public SyncFailureReason? DetailsFailure { get; init; }
        public SyncFailureReason? DiveLogFailure { get; init; }
        public SyncFailureReason? LogDataFailure { get; init; }
        /// <summary>
        /// Raw logs that were asked for and not delivered, though no answer reported an error.
        /// </summary>
        public string[] Unprocessed { get; init; } = [];
        public List<string> Notes { get; init; } = [];
        /// <summary>
        /// Unprocessed ids alone do not make a batch a failure, so they do not bring the downloads
        /// to an end.
        /// </summary>
        public bool HasFailed => (DetailsFailure ?? DiveLogFailure ?? LogDataFailure) is not null;
    }
}
