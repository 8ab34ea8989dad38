/*
 * Runs the command manager and the connector program against a folder of simulated dive computers.
 * A test names the folder through Simulated, then Connect pumps the loop until a computer is
 * ready, and Download starts the flow and picks dives from the list. The constructor's event
 * handlers put the list, the end of a download and the errors into fields, which the tests wait
 * for and compare. Simulated has to come before Connect, because the started program takes the
 * folder from its environment.
 */
using System.Diagnostics;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.LegacyComputers;

/// <summary>Simulated dive computers behind the connector program that ships, which is a process of its own.</summary>
public sealed class OlderDiveComputerTests : IDisposable
{
    private const uint Talvin = 0x31F4A82C;
    private const string Simulate = "CORVANE_SIMULATE";

    /// <summary>A dive computer and the program take their time, however fast the clock of the application runs.</summary>
    private static readonly TimeSpan LongestPause = TimeSpan.FromSeconds(1);

    private readonly DiverWithComputers _diver = new();
    private readonly PCConnector _connector;
    private readonly CommandManager _manager;
    private readonly List<string> _errors = [];
    /// <summary>
    /// Null here and in _end means not yet arrived. Download clears both before it starts, so that
    /// an old result ends no wait.
    /// </summary>
    private IReadOnlyList<ManifestRecord>? _list;
    private DownloadEnd? _end;
    private SimulatedFolder? _folder;

    public OlderDiveComputerTests()
    {
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
        // The newer of them have no classic Bluetooth.
        Settings.BluetoothScanPriority = 1;
        (_manager, _connector) = (_diver.Rooms.OlderDiveComputers.Manager, _diver.Rooms.OlderDiveComputers.Program);
        _manager.UseConnector(_connector);
        _manager.OnManifestDownloadComplete += list => _list = list;
        _manager.OnDivesDownloaded += end => _end = end;
        _connector.Error += error => _errors.Add($"{error.Code} {error.Text}");
    }

    private IEnumerable<int> DiveNumbers => _diver.Cache.GetDiveLogList().Select(dive => dive.DiveLogHeader.DiveNumber).Order();

    public void Dispose()
    {
        // The manager ends while the loop and the folder still exist. One test has ended it
        // already, so End must bear a second call.
        _diver.End(_manager);
        Environment.SetEnvironmentVariable(Simulate, null);
        _diver.Dispose();
        _folder?.Dispose();
    }

    [Fact]
    public void The_memory_of_an_old_dive_computer_brings_its_dives_and_no_program_is_left()
    {
        Settings.BluetoothScanPriority = 0;
        Simulated(SimulatedFolder.Samples.Where(file => file.Name.StartsWith("Brennic", StringComparison.Ordinal)));
        Connect();
        // Taken while the program runs, as its id can't be looked up once it has ended.
        using var program = FindProgram();
        // No number is given, yet three dives come: this computer's download ends without a list
        // to choose from.
        Download();
        Assert.Equal("Dives downloaded: 3", _end!.Message);
        Assert.Equal([406, 407, 408], DiveNumbers);

        _diver.End(_manager);
        Assert.True(program.WaitForExit(60_000));
        Assert.Contains(_folder!.Received(0x12C7D), line => line.StartsWith("9020", StringComparison.Ordinal));
        Assert.Empty(_errors);
    }

    [Fact]
    public void Of_a_long_list_the_chosen_dives_arrive_also_after_a_dropped_link_and_a_killed_program()
    {
        Simulated(SampleDives.Daily(60).Select(LogFile.Of));
        Connect();
        Download(60, 7);
        Assert.Equal([7, 60], DiveNumbers);

        using (var program = FindProgram()) program.Kill();
        _diver.Loop.PumpUntil(() => !_manager.IsConnected);
        _folder!.SetFaults(Talvin, new { DropsAfterBlocks = 40 });
        Connect(_manager.CurrentDiveComputer);
        // The link drops on the way, so the end can come before the dives do. The next round asks
        // for the same three again, and each must then be in the cache once.
        Download(8, 9, 10);
        Assert.False(_manager.IsConnected);

        _folder.SetFaults(Talvin, new { });
        Connect(_manager.CurrentDiveComputer);
        Download(8, 9, 10);
        Assert.Equal([7, 8, 9, 10, 60], DiveNumbers);
    }

    [Fact]
    public void One_that_cannot_compress_its_logs_gives_as_much_memory_as_they_take()
    {
        var dives = SampleDives.Daily(3).Select(LogFile.Of).ToArray();
        Simulated(dives);
        _folder!.SetFaults(Talvin, new { LogSupport = "Uncompressed" });
        var largest = 0;
        _connector.TransferProgress += progress => largest = Math.Max(largest, progress.Total);
        Connect();
        Download(1, 2);
        Assert.Equal([1, 2], DiveNumbers);

        (_end, _list) = (null, null);
        _manager.UploadDiagnosticsManifest();
        _diver.Loop.PumpUntil(() => _list is not null);
        var dive = _list!.Single(dive => dive.DiveNumber == 2);
        _manager.DownloadAllDiveLogs([dive]);
        _diver.Loop.PumpUntil(() => _end is not null);
        // The largest total of the transfers is five times the size in the list, so a dive listed
        // with 1,000 would show a total of 5,000.
        Assert.Equal(5 * (int)dive.MemorySize, largest);
        var diagnostics = Assert.Single(Directory.GetFiles(Path.Combine(_diver.Session.Account.Config.DataPath, DiagnosticDiveComputerDownloadHandler.FolderName)));
        // The array counts from zero, so dives[1] is dive 2.
        Assert.Equal(DiveLogByteDecompression.DecompressLog(dives[1].Content, DiveLogByteDecompression.DATA_FORMAT_SELECTIVE), File.ReadAllBytes(diagnostics));
    }

    [Fact]
    public void What_it_is_told_and_sent_arrives()
    {
        Simulated(SampleDives.Daily(1).Select(LogFile.Of));
        Connect();
        Assert.True(_diver.Loop.PumpUntil(_manager.StartUpdateStartUpTextFlow("Ines", "+43 1 555")).Succeeded);
        Assert.True(_diver.Loop.PumpUntil(_manager.SendSystemTimestampToWdbi(new DateTime(2026, 5, 3, 9, 12, 40))).Succeeded);
        var image = Enumerable.Range(0, 5_000).Select(i => (byte)i).ToArray();
        var path = Path.Combine(_diver.Session.Account.Config.DataPath, "firmware of mine");
        File.WriteAllBytes(path, image);
        Assert.True(_diver.Loop.PumpUntil(_manager.DownloadFirmware(path)).Succeeded);
        _diver.Loop.PumpUntil(() => !_manager.IsConnected);
        Assert.Equal(image, _folder!.Received(Talvin, "firmware"));
        // Thirteen characters are kept of each of the last three lines. 496E6573 is "Ines" in
        // ASCII, 69F71188 is 1,777,799,560, the seconds from 1970 to the time sent, and the
        // firmware's 5,000 is cut to 500.
        Assert.Equal(["9010 496E6573", "9030 69F71188", "firmware, 500"], _folder.Received(Talvin)[^3..].Select(line => line[..13]));
        Assert.Empty(_errors);
    }

    [Fact]
    public void A_search_is_for_a_new_dive_computer_also_when_a_known_one_lies_beside_it()
    {
        Simulated(SimulatedFolder.Samples.Where(file => file.Name.StartsWith("Varrow 2", StringComparison.Ordinal) || file.Name.StartsWith("OVIK 2", StringComparison.Ordinal)));
        Connect();
        var first = _manager.CurrentDiveComputer;
        _diver.Loop.PumpUntil(_manager.Disconnect());
        // Nothing is passed in about the first computer, though both are in reach, so the search
        // itself has to pass it over.
        Connect();
        Assert.NotEqual(first.SerialNumber, _manager.CurrentDiveComputer.SerialNumber);
    }

    /// <summary>
    /// Finds the running connector program by the process id noted in the data folder. It needs a
    /// connection first: without a running process of that id, GetProcessById throws.
    /// </summary>
    private static Process FindProgram()
    {
        var note = File.ReadAllText(Path.Combine(PersistentData.Folder, "older-connector.json")).FromJson<Dictionary<string, object>>()!;
        return Process.GetProcessById(Convert.ToInt32(note["Id"], null));
    }

    private void Simulated(IEnumerable<LogFile> files)
    {
        _folder = new(files);
        Environment.SetEnvironmentVariable(Simulate, _folder.Path);
    }

    /// <param name="known">None searches for a new one.</param>
    private void Connect(DeviceProtocol.DiveComputer? known = null)
    {
        // A second SetResult would throw, so the handler is taken off again before another
        // connection is made.
        var connected = new TaskCompletionSource<DeviceProtocol.DiveComputer>();
        _manager.OnConnectionFinalized += connected.SetResult;
        _manager.InitializeBluetooth(known);
        _diver.Loop.PumpUntil(connected.Task, LongestPause);
        _manager.OnConnectionFinalized -= connected.SetResult;
    }

    private void Download(params int[] numbers)
    {
        (_end, _list) = (null, null);
        _manager.StartDiveLogFlow();
        // The end can come without a list. Then no dives are asked for and the last wait is over
        // at once.
        _diver.Loop.PumpUntil(() => _list is not null || _end is not null);
        if (_list is not null) _manager.DownloadAllDiveLogs(_list.Where(dive => numbers.Contains((int)dive.DiveNumber)));
        _diver.Loop.PumpUntil(() => _end is not null);
    }
}
