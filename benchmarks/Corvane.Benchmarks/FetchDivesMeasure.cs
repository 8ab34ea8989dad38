/*
 * Times a download of 100 dives from a simulated dive computer into the log book through the
 * application's own modules, with a hand-written equivalent as the floor. The constructor connects
 * once, then records the line traffic of a first Fetch and reads the rows which that stored.
 * StoreByHand replays both, so they must be taken before Delete empties the log book. Each later
 * Fetch needs that emptying too, since it downloads only dives that are not yet queued or stored,
 * and Delete is therefore the clean-up.
 */
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;
using static Corvane.LogBook.DiveComputers.DiveComputerDownloadHandlerFactory;

namespace Corvane.Benchmarks;

/// <summary>
/// 100 dives of an hour from a simulated dive computer into the log book, against as many lines of the same length to a
/// child process and back, then expanding, decoding and compressing each dive and inserting its rows by hand, in a
/// transaction of its own.
/// </summary>
internal sealed class FetchDivesMeasure
{
    private const int Count = 100;

    private readonly TemporaryFolder _folder = new();
    /// <summary>
    /// StoreByHand puts the log of file i into row i of the first stored table, so this order
    /// decides which log goes with which row.
    /// </summary>
    private readonly LogFile[] _files = [.. SampleDives.Daily(Count).Select(LogFile.Of).Reverse()];
    private readonly LocalCache _cache;
    private readonly DiveComputerModule _module;
    private readonly DCDeviceAgent _agent;
    private readonly LineTraffic _traffic;
    private readonly StoredRows[] _rows;

    private FetchDivesMeasure()
    {
        PersistentData.Folder = _folder.Path;
        // Leaves a log book with its tables but no dives, which StoreByHand copies instead of
        // creating the tables within its time.
        LogBookFile.Open(_folder.File("empty.db")).Dispose();
        Directory.CreateDirectory(_folder.File("dives"));
        foreach (var file in _files) File.WriteAllBytes(_folder.File("dives", file.Name), file.Content);
        // A child process takes over the environment as it is when it starts, so the variable is
        // set before the daemon is made.
        Environment.SetEnvironmentVariable("CORVANE_SIMULATE", _folder.File("dives"));

        var rooms = new LogBookRooms(new UserAccounts(), new CloudDeployment(), cloud: null, new SelectionState());
        _cache = rooms.LocalCache;
        var profile = rooms.Profile;
        var daemon = new BTDesktopDaemon(error => throw new IOException(error));
        _module = new DiveComputerModule(
            new ConsoleDaemonDeviceConnectorAdaptor(daemon, _ => { }),
            new ConsoleDaemonDeviceDiscovererAdaptor(daemon, _ => { }),
            daemon.DropLink,
            _cache,
            profile,
            rooms.KnownDiveComputers,
            rooms.Browsing.Selection);
        // The session, whose database path is read below, belongs to the active profile, so this
        // comes before connecting and fetching.
        OnMainThread(() => profile.SwitchProfileToActive(UserAccounts.CreateNewUserAccount("ines", "Ines", null)));
        OnMainThread(Connect);
        _agent = _module.Agents.GetAgentList().Single();

        // Runs a whole download while noting the length of each line, so Fetch has already stored
        // its dives when this returns.
        _traffic = LineTraffic.Of(daemon, Fetch);
        _rows = StoredRows.Read(profile.Session!.DatabasePath);
        Delete();
    }

    public static Measure Create()
    {
        LogManager.Sink = (_, _) => { };
        var measure = new FetchDivesMeasure();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => measure._folder.Dispose();
        return new("fetch-dives", measure.Fetch, measure.StoreByHand, CleanUp: measure.Delete);
    }

    /// <summary>As in the application, the commands come from the main thread.</summary>
    private static void OnMainThread(Func<Task> work) => EventProcessor.instance.Run(work).Wait();

    private async Task Connect()
    {
        var computer = new SimulatedComputers(_folder.File("dives")).All.Single();
        var connected = new TaskCompletionSource<ConnectToDiveComputerResult>();
        // Both callbacks complete the same task, so the wait below ends whichever of them is
        // called. Single then throws unless there is exactly one agent.
        _module.Connections.Connect(computer.Id, computer.Name, ConnectionKinds.LowEnergy, connected.SetResult, connected.SetResult);
        await connected.Task;
        await DiveLogDownloadUtil.QueueManifest(_module.Agents.GetAgentList().Single());
    }

    private void Fetch()
    {
        OnMainThread(() => DiveLogDownloadUtil.DownloadSelectedDives(_agent, DiveLogDownloadUtil.GetUnQueuedDives(_agent), _module.Downloads.GetHandler(_agent, TypeOfHandler.QNF)));
        // A download that stops early would look fast, so a wrong number of dives ends the run
        // instead of giving a time.
        if (_cache.GetDiveLogList().Count != Count) throw new InvalidOperationException($"Only {_cache.GetDiveLogList().Count} dives have arrived.");
    }

    private void Delete() => OnMainThread(() => _cache.DeleteAsync([.. _cache.GetDiveLogList().Select(DiveLogSerialNumberUtil.GetDiveID)]));

    private void StoreByHand()
    {
        _traffic.Repeat();
        var logBook = _folder.File("by hand.db");
        // Starts each round from no dives; rows left from the round before would otherwise still
        // be there when the same ones are inserted.
        File.Copy(_folder.File("empty.db"), logBook, overwrite: true);
        using var connection = new SqliteConnection($"Data Source={logBook};Pooling=False");
        connection.Open();
        using var survivePowerCuts = connection.CreateCommand();
        // SQLite does not change this setting inside a transaction, so it is set before the loop.
        // It makes each of the 100 commits below wait for the disk.
        survivePowerCuts.CommandText = "pragma synchronous=extra";
        survivePowerCuts.ExecuteNonQuery();
        for (var i = 0; i < Count; i++)
        {
            var log = ByteCompressionUtil.Decompress(_files[i].Content, 32);
            if (RawDiveLogParserDecider.Decide(log).GetDiveLog(log) is null) throw new InvalidOperationException("A log does not decode.");
            // The stored row keeps its other columns and gets the log compressed just now, so the
            // compression counts towards the floor.
            _rows[0].SetLog(i, log.ToCompressedByteArray());
            using var transaction = connection.BeginTransaction();
            foreach (var rows in _rows) rows.Insert(connection, i, 1);
            transaction.Commit();
        }
    }
}
