/*
 * Times how long LocalCache takes to load a prepared log book, with a floor that reads the same
 * database file directly through SQLite. Create fills the file, reports the memory the loaded
 * dives take and hands Open, ReadAndInflate and Close to the measure. Open stops at the event that
 * says loading has finished, while its task may still be running; Close waits for that task and
 * releases the connection. Each Open therefore needs a Close before the next one, as the fields
 * hold a single connection and cache.
 */
using System.Xml;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Benchmarks;

/// <summary>
/// Opening a log book of 5,000 dives of an hour, until the diver sees them, against reading the rows of the dives and
/// inflating their logs on all cores.
/// </summary>
internal sealed class OpenLogBookMeasure
{
    private const int Count = 5_000;

    private readonly string _path;
    private SQLiteConnectionReference? _connection;
    private LocalCache? _cache;
    /// <summary>
    /// Kept beyond Open because the task may outlast the moment at which the dives are shown.
    /// </summary>
    private Task? _opened;

    private OpenLogBookMeasure(string path) => _path = path;

    /// <summary>The same with dives from a UDDF file, whose texts the floor also reads.</summary>
    public static Measure CreateWithUddf() => Create("open-uddf", FillWithUddf, log =>
    {
        // Walking through all nodes makes the parser read the whole text; nothing is kept of it.
        using var reader = XmlReader.Create(new MemoryStream(log));
        while (reader.Read())
        {
        }
    });

    public static Measure Create() => Create("open-log-book", Fill, _ => { });

    private static Measure Create(string name, Action<DataService> fill, Action<byte[]> read)
    {
        var folder = new TemporaryFolder();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => folder.Dispose();
        LogManager.Sink = (_, _) => { };
        var measure = new OpenLogBookMeasure(folder.File("dives.db"));
        // The store is disposed before anything is measured, so that Open starts with a connection
        // of its own.
        using (var store = LogBookFile.Open(measure._path)) fill(store);
        measure.TellMemory();
        return new(name, measure.Open, () => measure.ReadAndInflate(read), CleanUp: measure.Close);
    }

    private static void Fill(DataService store)
        => store.UpsertLogDataAsync([.. SampleDives.Daily(Count).Select(WithOwnPressures)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))]).Wait();

    /// <summary>Hardly two dives of a diver have the same tank pressures, which stand in the longest text of a dive.</summary>
    private static DiveLog WithOwnPressures(DiveLog dive)
    {
        // Lowers the pressures of a dive by 0 to 299 according to its number: dive 301 loses 1 and
        // dive 300 nothing. Samples that carry raw bytes stay as they are.
        var less = dive.DiveLogHeader.DiveNumber % 300;
        dive.DiveLogSamples = [.. dive.DiveLogSamples.Select(sample => sample.RawBytes is null ? sample with { sensor0_data = sample.sensor0_data - less } : sample)];
        return dive;
    }

    private static void FillWithUddf(DataService store)
    {
        using var folder = new TemporaryFolder();
        UddfFiles.WriteAll(folder.File("dives.uddf"), Count);
        store.UpsertLogDataAsync([folder.File("dives.uddf")], path => ImportDiveUtil.ReadUDDF(path)).Wait();
    }

    private void Open()
    {
        using var shown = new ManualResetEventSlim();
        _connection = new SQLiteConnectionReference(_path);
        _cache = new LocalCache(new DataService(_connection));
        // Subscribed before loading starts, since an event raised earlier would be missed and the
        // wait below would not end.
        _cache.OnLoadingProgressFinished += _ => shown.Set();
        _opened = _cache.DataServiceUpdatedAsync();
        shown.Wait();
        if (_cache.GetDiveLogList().Count != Count) throw new InvalidOperationException("Some dives are missing.");
    }

    private void Close()
    {
        // The connection may still be in use until the task ends, so the wait comes before the
        // disposal.
        _opened!.Wait();
        _connection!.Dispose();
        _cache = null;
    }

    private void TellMemory()
    {
        var before = GC.GetTotalMemory(forceFullCollection: true);
        Open();
        // Waits for the whole task, so that what loading still does after the event is counted
        // too. The cache is still held by its field when memory is read again, and Close comes
        // only afterwards.
        _opened!.Wait();
        Console.WriteLine(FormattableString.Invariant($"  The dives take {(GC.GetTotalMemory(forceFullCollection: true) - before) / 1e6:0} MB of memory."));
        Close();
    }

    private void ReadAndInflate(Action<byte[]> read)
    {
        // Guards against a floor that does too little: 5,000 logs must inflate to at least
        // 50,000,000 bytes together. Each worker sums its own share and adds it once, atomically.
        var inflated = 0L;
        Parallel.For(0, Environment.ProcessorCount, core =>
        {
            // Each worker opens its own connection, as a SQLite connection object is not meant for
            // use by several threads at once.
            using var connection = new SqliteConnection($"Data Source={_path};Mode=ReadOnly;Pooling=False");
            connection.Open();
            var bytes = 0L;
            ReadRows(connection, nameof(dive_details), core, row =>
            {
                // Asking for each value as a string makes the reader convert it, rather than only
                // step over the row.
                for (var i = 0; i < row.FieldCount; i++) _ = row.IsDBNull(i) ? "" : row.GetString(i);
            });
            ReadRows(connection, nameof(log_data), core, row =>
            {
                var log = row.GetFieldValue<byte[]>(row.GetOrdinal(nameof(log_data.data_bytes_1))).FromCompressedByteArray();
                read(log);
                bytes += log.Length;
            });
            Interlocked.Add(ref inflated, bytes);
        });
        if (inflated < Count * 10_000L) throw new InvalidOperationException("The logs are too short.");
    }

    private static void ReadRows(SqliteConnection connection, string table, int core, Action<SqliteDataReader> use)
    {
        using var select = connection.CreateCommand();
        // The remainder of the rowid shares out the rows without overlap: with 8 cores, row 17
        // goes to worker 1.
        select.CommandText = $"select * from {table} where rowid % {Environment.ProcessorCount} = {core}";
        using var rows = select.ExecuteReader();
        while (rows.Read()) use(rows);
    }
}
