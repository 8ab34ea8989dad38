/*
 * Acts out a diver's dealings with the import window while simulated dive computers answer. The
 * constructor names the folder of samples in an environment variable, then links a Bluetooth
 * daemon, a connector and a command manager, and gives them to the window. A test chooses a
 * computer through Pick or calls the window's operations, then lets WaitUntil pump the main loop
 * until the window, the manager or the alerts show the outcome. The tests reach the loop and the
 * recorded alerts through _diver.
 */
using System.Collections.Concurrent;
using System.Text.RegularExpressions;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.LegacyComputers;

/// <summary>A diver at the phone's window for older dive computers, with simulated ones in reach.</summary>
public sealed class ImportWindowTests : IDisposable
{
    private const string Simulate = "CORVANE_SIMULATE";
    /// <summary>
    /// The key by which _folder finds this computer, to give it faults and to read what it
    /// received.
    /// </summary>
    private const uint Brennic = 0x12C7D;

    private readonly DiverWithComputers _diver = new();
    private readonly SimulatedFolder _folder = new(SimulatedFolder.Samples.Where(
        file => file.Name.StartsWith("Brennic", StringComparison.Ordinal) || file.Name.StartsWith("Lorrin[", StringComparison.Ordinal)));
    private readonly BTDesktopDaemon _daemon = new(_ => { });
    private readonly CommandManager _manager;
    private readonly ImportWindow _window;

    public ImportWindowTests()
    {
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
        Environment.SetEnvironmentVariable(Simulate, _folder.Path);
        var connection = new DaemonBluetoothConnection(_daemon, _ => { });
        var connector = new MobileConnector(new DeviceProtocol.Mobile.LegacyTransport(connection), connection);
        _manager = new(_diver.Cache, _diver.Profile, _diver.Selection);
        _window = new(new(_manager, _diver.Profile, _diver.Module.GetDiveLogs, (_, _) => Task.FromResult<IReadOnlyList<ManifestRecord>?>(null)), connector);
    }

    public void Dispose()
    {
        // The window goes first, while the manager and the connector it uses still exist. The loop
        // in _diver has to outlast the manager and the daemon, since their asynchronous ends are
        // pumped on it.
        _window.Dispose();
        var farewell = _manager.DisposeAsync().AsTask();
        WaitUntil(() => farewell.IsCompleted);
        _diver.Loop.PumpUntil(_daemon.DisposeAsync().AsTask());
        // This flag is static and would reach into the next test, as would the environment
        // variable below.
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        Environment.SetEnvironmentVariable(Simulate, null);
        _diver.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void The_diver_picks_a_dive_computer_and_gets_its_dives()
    {
        Pick("Brennic");
        WaitUntil(() => _window.Connected is not null);
        Assert.False(_window.IsScanning);
        _ = _window.Operations.DownloadDives();
        WaitUntil(() => _diver.Ports.Alerts.Count > 0);
        Assert.Equal("Dives downloaded: 3", Assert.Single(_diver.Ports.Alerts).Text);

        _ = _window.Operations.TryDisconnect();
        WaitUntil(() => _window.Connected is null);
        // The list is empty after the disconnect, so the second Pick can only take a computer that
        // the new search finds.
        Assert.Equal((false, 0), (_window.IsScanning, _window.Found.Items.Count));
        _window.ToggleScan(true);
        Pick("Brennic");
        WaitUntil(() => _window.Connected is not null);
    }

    /// <summary>The search goes on, so that the diver can pick another one.</summary>
    [Fact]
    public void One_of_the_newer_generation_is_refused_and_the_diver_told_where_it_connects()
    {
        Settings.BluetoothUiMode = 1;
        Pick("Lorrin");
        WaitUntil(() => _diver.Ports.Alerts.Count > 0);
        Assert.Contains("\"Bluetooth mode\" to \"Standard\"", Assert.Single(_diver.Ports.Alerts).Text, StringComparison.Ordinal);
        Assert.Contains(_window.Found.Items, item => item is { Name: "Lorrin", HasFailed: true });
        Assert.True(_window.IsScanning);
        // The search has to be under way again before the next computer is picked.
        WaitUntil(() => _window.Status.StartsWith("Scanning", StringComparison.Ordinal));
        _diver.Loop.Advance(TimeSpan.FromSeconds(0.5));
        Pick("Brennic");
        WaitUntil(() => _window.Connected is not null);
    }

    [Fact]
    public void A_firmware_that_is_refused_leaves_the_diver_with_the_dive_computer()
    {
        _folder.SetFaults(Brennic, new { RefusesFile = true });
        Pick("Brennic");
        WaitUntil(() => _window.Connected is not null);
        using var folder = new TemporaryFolder();
        var image = new byte[100];
        (image[^7], image[^6]) = (0x02, 0x02);
        File.WriteAllBytes(folder.File("image.aes"), image);
        _diver.Ports.ChosenPaths = [folder.File("image.aes")];
        // Two alerts are answered with yes, so the third one counted below is the refusal.
        for (var i = 0; i < 2; i++) _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _ = _window.Operations.InstallFirmwareFromFile();
        WaitUntil(() => _diver.Ports.Alerts.Count == 3);
        Assert.StartsWith("Error 350", _diver.Ports.Alerts[^1].Text, StringComparison.Ordinal);
        Assert.Equal((0, true), (_diver.Ports.OpenProgress, _manager.IsConnected));
    }

    /// <summary>The dive computer is on the line already, but has not said yet what it is.</summary>
    [Fact]
    public void A_search_that_is_switched_off_lets_the_dive_computer_go_without_an_alert()
    {
        Pick("Brennic");
        // The manager is connected before the window has a Connected computer, and the search is
        // switched off in that gap.
        WaitUntil(() => _manager.IsConnected);
        _window.ToggleScan(false);
        WaitUntil(() => !_manager.IsConnected);
        _diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Empty(_diver.Ports.Alerts);
        Assert.Contains(_folder.Received(Brennic), line => line.StartsWith("9020", StringComparison.Ordinal));
    }

    [Fact]
    public void One_that_never_answers_is_told_of()
    {
        _folder.SetFaults(Brennic, new { IsSilent = true });
        // Holds, by receipt number, whether a question has been sent. A log line with SENDBLOCK
        // enters its receipt as false, and a later line with the same receipt but no SENDBLOCK
        // turns it to true.
        var questions = new ConcurrentDictionary<string, bool>();
        _daemon.SetLogAction(line =>
        {
            var receipt = Regex.Match(line, "\"ReceiptNumber\":-?[0-9]+").Value;
            if (line.Contains(Command.SENDBLOCK, StringComparison.Ordinal)) questions[receipt] = false;
            else if (questions.ContainsKey(receipt)) questions[receipt] = true;
        });
        Pick("Brennic");
        // It is asked twice. The time that it gets begins when the connector has sent the question.
        for (var i = 1; i <= 2; i++)
        {
            // The second round needs a second receipt, so the clock isn't moved again on the
            // strength of the first question.
            WaitUntil(() => questions.Count == i && questions.Values.All(isSent => isSent));
            _diver.Loop.Advance(TimeSpan.FromSeconds(10));
        }

        WaitUntil(() => _diver.Ports.Alerts.Count > 0);
        // Alerts are counted after the link has gone, so that a second one raised on the way would
        // fail the test.
        WaitUntil(() => !_manager.IsConnected);
        Assert.Equal("Error 50: The dive computer doesn't answer.", Assert.Single(_diver.Ports.Alerts).Text);
        Assert.False(_window.IsScanning);
    }

    /// <summary>
    /// Takes the first found item with this name and returns without waiting for the connection,
    /// which is the caller's part.
    /// </summary>
    private void Pick(string name)
    {
        WaitUntil(() => _window.Found.Items.Any(item => item.Name == name));
        _window.ConnectTo(_window.Found.Items.First(item => item.Name == name).DeviceId);
    }

    /// <summary>The search takes its time to stop, while a read that takes a second is given up.</summary>
    private void WaitUntil(Func<bool> done) => _diver.Loop.PumpUntil(done, longestPause: TimeSpan.FromSeconds(0.5));
}
