/*
 * Times a sync that has nothing to move, with fetching the same listings and reading the local
 * ones by plain SQL as the floor. The constructor stores 5,000 dives and syncs until both sides
 * agree. Sync records its requests and List repeats them, so Sync has to run first. A watched main
 * loop also notes the longest time that the main thread was held, which is printed when the
 * process ends.
 */
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>
/// A sync that finds 5,000 dives on both sides and nothing to do, against getting and parsing the same listings at once and
/// reading the local ones with bare statements.
/// </summary>
internal sealed class IdleSyncMeasure
{
    private const int Count = 5_000;

    private static readonly string[] Listings =
    [
        .. new[] { nameof(SyncV3MetadataDiveLog), nameof(SyncV3MetadataDiveDetail), nameof(SyncV3MetadataDelete) }
            .Select(table => $"SELECT Id, LastModifiedDevice, LastModifiedServerTime, CreatedDevice, CreatedTime FROM {table}"),
        "SELECT log_id, format, created_unixtime, modified_unixtime FROM log_data",
    ];

    private readonly WatchedMainLoop _loop = new();
    private readonly SyncedDiver _diver;

    private IdleSyncMeasure()
    {
        // The loop is put in place before the diver is made, so that all work on the main thread
        // passes through it.
        MachinePorts.MainLoop = _loop;
        EventProcessor.instance = new(_loop);
        _diver = new();
        SyncedDiver.OnMainThread(() => _diver.Cache.UpsertLogDataAsync([.. SampleDives.Daily(Count)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))], DiveOrigin.File));
        _diver.Sync();
        // The first sync has all the dives to send; this one comes after it, so that the timed
        // syncs start from a settled state.
        _diver.Sync();
        // Drops what the import and the first syncs held, so that the printed figure covers only
        // later work.
        _loop.Longest = default;
    }

    public static Measure Create()
    {
        var measure = new IdleSyncMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Console.WriteLine(FormattableString.Invariant($"  The main thread was held for {measure._loop.Longest.TotalMilliseconds:0.0} ms at most."));
        return new("idle-sync", measure.Sync, measure.List);
    }

    private void Sync()
    {
        _diver.Traffic.Forget();
        _diver.Traffic.IsRecording = true;
        _diver.Sync();
        _diver.Traffic.IsRecording = false;
    }

    private void List()
    {
        // The requests run on another thread while the local tables are read here, so the floor is
        // about the longer of the two and not their sum.
        var asked = Task.Run(_diver.Traffic.RepeatAtOnce);
        using var connection = new SqliteConnection($"Data Source={_diver.DatabasePath};Mode=ReadOnly;Pooling=False");
        connection.Open();
        foreach (var listing in Listings)
        {
            using var select = connection.CreateCommand();
            select.CommandText = listing;
            using var rows = select.ExecuteReader();
            while (rows.Read())
            {
                // Each value is fetched though unused, because stepping through the rows alone
                // would not turn the columns into objects.
                for (var i = 0; i < rows.FieldCount; i++) _ = rows.GetValue(i);
            }
        }

        asked.Wait();
    }
}
