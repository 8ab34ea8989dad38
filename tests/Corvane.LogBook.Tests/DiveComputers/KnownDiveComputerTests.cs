/*
 * Runs the application's device layer against a connector process that serves simulated dive
 * computers out of a folder. The constructor stacks folder, connector and diver on each other. A
 * test then adds a computer through the search, and disconnects it, connects it again or downloads
 * its dives. Nothing proceeds by sleeping: each wait pumps the diver's loop until a task ends or a
 * condition holds, and Advance moves the loop's time on. The simulated folder also keeps what each
 * computer received, so a test can check what was said to the wrong one.
 */
using System.Diagnostics;
using Corvane.Connector;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

/// <summary>A diver's own dive computer, from the application down to the simulated one behind the connector program.</summary>
public sealed class KnownDiveComputerTests : IDiveComputerWindow, IDisposable
{
    /// <summary>Both call themselves Lorrin.</summary>
    private const uint Mine = 0x5A21C36F, Buddys = 0x4417B0E2;

    private readonly SimulatedFolder _folder = new(SimulatedFolder.Samples.Where(file => file.Name.StartsWith("Lorrin", StringComparison.Ordinal)));
    private readonly RunningConnector _connector;
    private readonly DiverWithComputers _diver;

    /// <summary>
    /// The order matters: the connector needs the folder's path, and both adaptors need the
    /// connector's daemon. The test itself serves as the window that the module follows.
    /// </summary>
    public KnownDiveComputerTests()
    {
        _connector = new(_folder.Path);
        _diver = new(
            new ConsoleDaemonDeviceConnectorAdaptor(_connector.Daemon, _ => { }),
            new ConsoleDaemonDeviceDiscovererAdaptor(_connector.Daemon, _ => { }),
            _connector.Daemon.DropLink);
        _diver.Module.FollowWindow(this);
    }

    /// <summary>
    /// The interface demands these three events, but the test raises none of them, so the accessors
    /// drop the handlers.
    /// </summary>
    event Action? IDiveComputerWindow.OnPanelOpen { add { } remove { } }

    event Action? IDiveComputerWindow.OnAddDiveComputerCancelled { add { } remove { } }

    event Action? IDiveComputerWindow.OnConnectionWindowDismissed { add { } remove { } }

    private DeviceConnectionController Connections => _diver.Module.Connections;

    public void Dispose()
    {
        // The connector ends first, because its disposal is pumped on the loop that belongs to the
        // diver. The folder goes last, when nothing works on it any more.
        _diver.Loop.PumpUntil(_connector.DisposeAsync().AsTask());
        _diver.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void It_is_known_after_the_first_time_connects_by_itself_and_is_found_under_a_new_id()
    {
        var agent = Add(Mine);
        Assert.Equal(("Lorrin TX", LogSupportedFormat.QuilletNativeFormat), (agent.CustomOrDefaultName, agent.SupportedLogFormat));
        Disconnect(agent);

        // In reach again, it is connected after a moment.
        _diver.Loop.Advance(TimeSpan.FromSeconds(6));
        _diver.Loop.PumpUntil(() => agent.BluetoothObserver.IsAgentInGivenState(DiveComputerState.Detected));
        _diver.Loop.Advance(TimeSpan.FromSeconds(3));
        _diver.Loop.PumpUntil(() => agent.IsConnected);
        // Without this the computer would connect by itself again, and the connection under the
        // new id would not be the work of the fallback below.
        agent.CustomDiveComputer.AutoConnect = 0;
        Disconnect(agent);

        // The simulated computer now shows itself under another id, while the agent still holds
        // the old one. The fallback has to find it among those discovered and write the new id
        // into the same agent.
        _folder.SetFaults(Mine, new { Id = "C8:0E:00:00:00:01" });
        _diver.Loop.PumpUntil(() => _diver.Module.Discovered.GetDevice("C8:0E:00:00:00:01") is not null);
        Assert.True(_diver.Loop.PumpUntil(Connections.ConnectByDeviceFallbackWithModel(agent)).Success);
        Assert.Equal((true, "C8:0E:00:00:00:01"), (agent.IsConnected, agent.DeviceId));
        Assert.Equal([agent], _diver.Module.Agents.GetAgentList());
        // The buddy's computer bears the same name but another serial number. One farewell is all
        // that it has received.
        Assert.Equal(["9020 01 farewell"], _folder.Received(Buddys));
    }

    [Fact]
    public void When_the_connector_dies_the_diver_is_told_once_and_the_missing_dives_come_after_the_next_connection()
    {
        var agent = Add(Mine);
        var (dives, errors) = (0, new List<int>());
        // Counts the dives as their commands start, so 2 means that the second dive is being read.
        agent.DCCommandQ.OnStartCommand += command => dives += command.SubjectId == CommandEvent.DOWNLOAD_LOG ? 1 : 0;
        agent.ConnectionRelay.OnReportDiveComputerResponse += response => errors.AddRange(response.Success ? [] : [response.ErrorCode]);
        agent.ConnectionRelay.OnDCTransferProgress += KillInSecondDive;
        Download(agent);
        agent.ConnectionRelay.OnDCTransferProgress -= KillInSecondDive;
        Assert.Equal([DeviceResponseCodes.FATAL_ERROR], errors);
        // The first dive was through before the second command started, and the second may or may
        // not have got through before the kill. The third cannot be there.
        Assert.InRange(_diver.Cache.GetDiveLogList().Count, 1, 2);

        // The lost link has to be noticed first, or the agent would still count as connected when
        // the next connection is asked for.
        _diver.Loop.PumpUntil(() => !agent.IsConnected);
        Assert.True(_diver.Loop.PumpUntil(Connections.ConnectByDeviceFallbackWithModel(agent)).Success);
        Download(agent);
        // The second download fills up what was missing: each of the three dives is there once,
        // whichever of them came before the kill.
        Assert.Equal([214, 215, 231], _diver.Cache.GetDiveLogList().Select(dive => dive.DiveLogHeader.DiveNumber).Order());
        Assert.Single(errors);

        void KillInSecondDive(int received, int all, float fraction)
        {
            if (dives == 2 && received > 0) KillConnector();
        }
    }

    /// <summary>The application notes which one is its own.</summary>
    private static void KillConnector()
    {
        var note = File.ReadAllText(Path.Combine(PersistentData.Folder, "connector.json")).FromJson<Dictionary<string, string>>()!;
        using var connector = Process.GetProcessById(int.Parse(note["Id"], null));
        connector.Kill();
    }

    /// <summary>
    /// The manifest has to be in before the dives are chosen, since GetUnQueuedDives is evaluated
    /// only after the first pump has ended.
    /// </summary>
    private void Download(DCDeviceAgent agent)
    {
        _diver.Loop.PumpUntil(DiveLogDownloadUtil.QueueManifest(agent));
        _diver.Loop.PumpUntil(DiveLogDownloadUtil.DownloadSelectedDives(
            agent, DiveLogDownloadUtil.GetUnQueuedDives(agent), _diver.Module.Downloads.GetHandler(agent, DiveComputerDownloadHandlerFactory.TypeOfHandler.QNF)));
    }

    /// <summary>
    /// Both computers have the same name, so the id is looked up by serial number in the simulated
    /// folder and the search row is picked by that id. The agent is handed out only when its
    /// command queue is idle, so the first commands of a connection don't mix with those of the
    /// test.
    /// </summary>
    private DCDeviceAgent Add(uint serialNumber)
    {
        _diver.Loop.PumpUntil(_diver.Module.Search.Start());
        var id = new SimulatedComputers(_folder.Path).All.Single(computer => computer.SerialNumber == serialNumber).Id;
        _diver.Loop.PumpUntil(() => _diver.Module.Search.Rows.Any(row => row.DeviceId == id), longestPause: TimeSpan.FromSeconds(0.25));
        var computer = _diver.Loop.PumpUntil(_diver.Module.Search.Connect(_diver.Module.Search.Rows.First(row => row.DeviceId == id)))!;
        _ = _diver.Module.Search.Stop();
        _diver.Loop.PumpUntil(() => !computer.Agent!.DCCommandQ.IsOngoing());
        return computer.Agent!;
    }

    private void Disconnect(DCDeviceAgent agent)
    {
        _diver.Loop.PumpUntil(Connections.Disconnect(agent));
        Assert.False(agent.IsConnected);
    }
}
