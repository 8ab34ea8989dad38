/*
 * Times a sync of 5,000 dives in both directions, each against replaying the recorded traffic with
 * a bare client and doing the necessary work by hand. Sending is measured first and printed, and
 * fetching is the measure that Create returns. Send and Fetch each record their requests, and
 * MakeAndPost and FetchByHand repeat the latest recording, so a sync has to come before its floor.
 * The cloud and the local log book are emptied in turn, so that each sync has everything to move.
 */
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>
/// 5,000 dives of an hour from the cloud into an empty log book, against getting the same answers with a bare client and parsing
/// them, decoding each log once on all cores, and inserting the rows in one transaction. The other way, against making the same
/// bodies once on all cores and posting them.
/// </summary>
internal sealed class FirstSyncMeasure
{
    private const int Count = 5_000;
    private const int Rounds = 5;

    private static readonly string[] Kinds = [DiveKinds.DiveLogs, DiveKinds.Details, DiveKinds.Deletes, DiveKinds.RawLogs];

    private readonly TemporaryFolder _folder = new();
    private readonly SyncedDiver _diver = new();
    private readonly StoredRows[] _rows;

    private FirstSyncMeasure()
    {
        AppDomain.CurrentDomain.ProcessExit += (_, _) => _folder.Dispose();
        SyncedDiver.OnMainThread(() => _diver.Cache.UpsertLogDataAsync([.. SampleDives.Daily(Count)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))], DiveOrigin.File));
        // Taken from the freshly filled log book before any sync, and inserted again by
        // FetchByHand.
        _rows = StoredRows.Read(_diver.DatabasePath);
        LogBookFile.Open(_folder.File("empty.db")).Dispose();
    }

    public static Measure Create()
    {
        var measure = new FirstSyncMeasure();
        var sending = new Measure("first-sync", measure.Send, measure.MakeAndPost, Rounds, CleanUp: measure.EmptyCloud).Run();
        Console.WriteLine(FormattableString.Invariant($"  Sending them takes {sending:0.00} times its floor. Fetching them:"));
        // The clean-up after sending empties the cloud, so the dives are sent once more to give
        // Fetch something to get.
        measure.Send();
        return new("first-sync", measure.Fetch, measure.FetchByHand, Rounds, CleanUp: measure._diver.BeginEmpty);
    }

    private void Send()
    {
        // Forgets the earlier recording first; otherwise the floor would repeat the requests of
        // several rounds.
        _diver.Traffic.Forget();
        _diver.Traffic.IsRecording = true;
        _diver.Sync();
        _diver.Traffic.IsRecording = false;
        if (_diver.InCloud.All(DiveKinds.RawLogs).Count != Count) throw new InvalidOperationException("Some dives are not in the cloud.");
    }

    private void EmptyCloud()
    {
        foreach (var kind in Kinds) _diver.InCloud.Clear(kind);
        // The tokens go with the entries, so that the next sync does not start from one that
        // belongs to the emptied cloud.
        _diver.InCloud.ForgetTokens();
    }

    private void MakeAndPost()
    {
        var dives = _diver.Store.GetDiveLogsAsync(_diver.Store.GetAllIdsAsync().Result).Result.Dives;
        var logs = new LogDataTablePersistence(_diver.Store.Connection).GetLogDataEnumerable([.. dives.Select(dive => dive.DiveID)]).ToArray();
        // The bodies made here and on the next line are dropped. They only cost their time, while
        // the recorded ones are posted below.
        Parallel.ForEach(dives, dive => _diver.Store.GetDiveLogRecordsWithRaw(dive.DiveID).ToJson().ToCompressedString());
        Parallel.ForEach(logs, log => RawLogMapping.LogDataToDto(log, 0).ToJson());
        // The body is empty because only running through the answers matters: it carries the
        // replay to its end.
        foreach (var _ in _diver.Traffic.Repeat())
        {
        }

        EmptyCloud();
    }

    private void Fetch()
    {
        // The first time, the log book still holds the dives that were sent. After a clean-up it
        // is already empty and this is skipped.
        if (_diver.Cache.GetDiveLogList().Count > 0) _diver.BeginEmpty();
        _diver.Traffic.Forget();
        _diver.Traffic.IsRecording = true;
        _diver.Sync();
        _diver.Traffic.IsRecording = false;
        if (_diver.Cache.GetDiveLogList().Count != Count) throw new InvalidOperationException($"Only {_diver.Cache.GetDiveLogList().Count} dives have arrived.");
    }

    private void FetchByHand()
    {
        var decoded = 0;
        foreach (var answer in _diver.Traffic.Repeat())
        {
            // Logs are decoded on several threads, hence the interlocked sum. A log counts only if
            // it yields samples, so one that decodes to nothing makes the check below fail.
            if (answer is GetLogDataResponse { Logs: { } logs })
                Parallel.ForEach(logs.Where(log => log.data_bytes_1 is not null), log => Interlocked.Add(ref decoded, LogDataDiveLogRetrieval.GetDiveLog(log)!.DiveLogSamples.Count > 0 ? 1 : 0));
        }

        if (decoded != Count) throw new InvalidOperationException($"The bare client got {decoded} dives.");
        var logBook = _folder.File("by hand.db");
        // The empty log book is copied over the last result, so the same rows can be inserted each
        // round.
        File.Copy(_folder.File("empty.db"), logBook, overwrite: true);
        using var connection = new SqliteConnection($"Data Source={logBook};Pooling=False");
        connection.Open();
        using var transaction = connection.BeginTransaction();
        foreach (var rows in _rows) rows.Insert(connection);
        transaction.Commit();
    }
}
