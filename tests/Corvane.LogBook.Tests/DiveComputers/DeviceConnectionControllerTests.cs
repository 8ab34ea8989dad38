/*
 * Runs DeviceConnectionController against a simulated Bluetooth layer and a played dive computer,
 * from the request for a link through the questions about serial number and firmware to the end of
 * the link. The constructor writes the controller's events into one list, and the Connect helper
 * adds its callbacks to the same list, so a test can check their order as well as their number.
 * Nothing moves by itself: tests pump the loop or advance its clock. Tests change the answers of
 * the played computer, or the reaction to a connection request, before they call Connect.
 */
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DeviceConnectionControllerTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();
    private readonly DeviceConnectionController _connections;

    /// <summary>Callbacks and events, in their order.</summary>
    private readonly List<string> _told = [];

    /// <summary>
    /// The result last handed to either callback. It stays null until one has run, so tests read it
    /// only after an attempt has ended.
    /// </summary>
    private ConnectToDiveComputerResult? _result;

    public DeviceConnectionControllerTests()
    {
        _connections = _diver.Module.Connections;
        _connections.onStartConnection += (id, kind) => _told.Add($"start {id} {kind}");
        _connections.onConnected += result => _told.Add($"connected {result.DeviceId}");
        _connections.onFailedConnection += result => _told.Add($"failed {result.ErrorCode}");
        _connections.onDisconnected += (device, _) => _told.Add($"disconnected {device.DeviceId}");
        // By default a requested link comes about at once, with the played computer at its other
        // end. Tests replace this handler to have a link that never comes, one with another name
        // or a report without a link.
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, _computer);
    }

    public void Dispose() => _diver.Dispose();

    [Fact]
    public void A_dive_computer_is_identified_and_stays_listed_until_it_hangs_up()
    {
        Connect();
        // The event comes before the caller's own callback. The 2 is ConnectionKinds.LowEnergy,
        // which the helper passes.
        Assert.Equal(["start AA 2", "connected AA", "success"], _told);
        var computer = Assert.Single(_connections.ConnectedDevices);
        // These are the answers the played computer gives unless told otherwise. The attempt must
        // be over by the time the device is listed.
        Assert.Equal((0x1A2B3C4Du, "02-0A", false), (computer.SerialNumber, computer.FirmwareId, _connections.IsAttemptingConnection));

        _computer.HangUp();
        _diver.Loop.PumpAll();
        Assert.Equal((false, "disconnected AA"), (_connections.IsADeviceConnected, _told[^1]));
    }

    /// <summary>
    /// The answer is read as hexadecimal: "0000002A" is 42. Text that is no number gives 0 after a
    /// single read, since asking again would bring the same text. A refusal, here null, is asked
    /// five times in all, and then the computer is connected with 0.
    /// </summary>
    [Theory]
    [InlineData("0000002A", 42, 1)]
    [InlineData("none", 0, 1)]
    [InlineData(null, 0, 5)]
    public void An_unknown_serial_number_keeps_nobody_from_connecting(string? answer, uint serialNumber, int reads)
    {
        if (answer is null) _computer.Refuse("GetSerialNumberAsync", 10);
        else _computer.Answer("GetSerialNumberAsync", answer);
        Connect();
        Assert.Equal(serialNumber, Assert.Single(_connections.ConnectedDevices).SerialNumber);
        Assert.Equal(reads, _computer.Received.Count(command => command == "GetSerialNumberAsync"));
    }

    /// <summary>Each question takes its whole time.</summary>
    [Fact]
    public void One_that_answers_nothing_is_asked_for_its_number_and_its_firmware_once()
    {
        _computer.Refuse("GetSerialNumberAsync", 10);
        _computer.Refuse("GetFWIDCodeAsync", 10);
        Connect();
        // The second question is about the firmware, although the serial number was refused. The
        // further reads of the number therefore belong after an answer about the firmware; a
        // computer silent on both would otherwise cost the diver several full waiting times.
        Assert.Equal(["GetSerialNumberAsync", "GetFWIDCodeAsync", "SendGracefulDisconnectAsync"], _computer.Received);
        Assert.Equal("failed 10", _told[^1]);
    }

    /// <summary>For a connection, 4 is "Bluetooth is off".</summary>
    [Theory]
    [InlineData("GetFWIDCodeAsync")]
    [InlineData("GetCurrentFirmwareVersionStringAsync")]
    public void An_unusable_answer_has_nothing_to_do_with_Bluetooth(string command)
    {
        // The same number means different things in a command's answer and in a connection result.
        // Passed on unchanged, the 4 would send the diver to the Bluetooth switch, so the attempt
        // has to end with 160.
        _computer.Refuse(command, 4);
        Connect();
        Assert.Equal("failed 160", _told[^1]);
        Assert.StartsWith("Could not connect", _result!.ErrorMessage, StringComparison.Ordinal);
    }

    /// <summary>
    /// A computer without this command gets "02-02" under any of these names only where the cases
    /// say so: Lorrin when no answer is set up at all, and "my BRENNIC 2" even when the question is
    /// refused with 34. The same refusal from a Lorrin ends the attempt.
    /// </summary>
    [Theory]
    [InlineData("Lorrin", false, "02-02")]
    [InlineData("my BRENNIC 2", true, "02-02")]
    [InlineData("Lorrin", true, null)]
    public void Only_the_oldest_need_not_tell_their_firmware(string name, bool isSupported, string? firmwareId)
    {
        if (isSupported) _computer.Refuse("GetFWIDCodeAsync", 34);
        else _computer.Answers.Remove("GetFWIDCodeAsync");
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, _computer, name);
        Connect();
        Assert.Equal(firmwareId, _connections.ConnectedDevices.SingleOrDefault()?.FirmwareId);
        // What follows holds for the refused case alone, where no device is listed.
        if (firmwareId is not null) return;
        // It is not left connected behind everybody's back.
        Assert.Contains("SendGracefulDisconnectAsync", _computer.Received);
        Assert.Equal(["start AA 2", "fail", "failed 34"], _told);
    }

    [Fact]
    public void A_link_that_drops_while_the_computer_is_asked_is_a_failure()
    {
        // The computer hangs up first and its valid answer arrives a frame later. The controller
        // must notice the lost link despite that successful answer. No "disconnected" is told,
        // because "connected" never was.
        _computer.Answers["GetFWIDCodeAsync"] = () =>
        {
            _computer.HangUp();
            return Later(new DeviceResponse<string> { Success = true, Data = "02-0A" });
        };
        Connect();
        Assert.Equal(["start AA 2", "fail", "failed 99"], _told);
        Assert.Equal((false, false), (_connections.IsADeviceConnected, _connections.IsAttemptingConnection));
    }

    [Fact]
    public void Whatever_goes_wrong_ends_the_attempt_once_and_the_next_one_works()
    {
        using var log = new CapturedLog();
        _computer.Answers["GetSerialNumberAsync"] = () => throw new InvalidDataException();
        Connect();
        // Reports success without handing over a communicator, so there is nobody to question.
        // This has to end like the exception before it, with one failure and code 160.
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Report(new ConnectToDiveComputerResult { DeviceId = id, Success = true });
        Connect();
        Assert.False(_result!.Success);
        Assert.Equal(["start AA 2", "fail", "failed 160", "start AA 2", "fail", "failed 160"], _told);

        // Both faults are taken away again. A success now shows that neither failed attempt left
        // anything behind that blocks the next one.
        _computer.Answer("GetSerialNumberAsync", "1");
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, _computer);
        Connect();
        Assert.Equal("success", _told[^1]);
    }

    /// <summary>
    /// With false the link never comes about, so the cancellation meets a mere request. With true
    /// the link stands and the firmware question is still open when the diver cancels.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void After_a_cancelled_attempt_nothing_stays_connected(bool comesAboutAllTheSame)
    {
        var answer = new TaskCompletionSource<DeviceResponse<string>>();
        _computer.Answers["GetFWIDCodeAsync"] = () => answer.Task;
        if (!comesAboutAllTheSame) _diver.Bluetooth.OnConnect = _ => { };
        // The attempt cannot end by itself here, so waiting for its end would never return.
        Connect(isToComeAbout: false);
        // Fetched before the cancellation, while the attempt can still be found under its id.
        var ended = _connections.FindAttempt("AA")!.Failed;
        // The farewell fails and the computer does not hang up, which leaves dropping the link as
        // the way to end it.
        if (comesAboutAllTheSame) _computer.Answers["SendGracefulDisconnectAsync"] = () => Task.FromResult(new DeviceResponse<bool>());

        _connections.CancelConnection();
        // A good answer that comes too late: it must not turn the cancelled attempt into a
        // connection.
        answer.SetResult(new() { Success = true, Data = "02-0A" });
        _diver.Loop.Advance(TimeSpan.FromSeconds(3));

        Assert.True(ended.IsCancellationRequested);
        Assert.IsType<OperationCanceledException>(_result!.Exception);
        Assert.Equal((false, false), (_connections.IsADeviceConnected, _connections.IsAttemptingConnection));
        Assert.Contains("drop AA", _diver.Bluetooth.Requests);
        Assert.Equal(1, _told.Count(told => told == "fail"));
    }

    [Fact]
    public void A_computer_that_does_not_hang_up_on_a_farewell_loses_its_link()
    {
        Connect();
        // Replaces the usual reaction to the farewell: the computer agrees but keeps the link.
        _computer.Answers["SendGracefulDisconnectAsync"] = () => Task.FromResult(new DeviceResponse<bool> { Success = true });
        // Not waited for here, because it can only finish while the test advances the clock. The
        // checks at 1.9 and 2.1 seconds enclose the time a computer has to hang up.
        var disconnected = _connections.DisconnectAllKnownDevicesAsync();
        _diver.Loop.Advance(TimeSpan.FromSeconds(1.9));
        Assert.DoesNotContain("drop AA", _diver.Bluetooth.Requests);
        _diver.Loop.Advance(TimeSpan.FromSeconds(0.2));
        Assert.Contains("drop AA", _diver.Bluetooth.Requests);
        Assert.True(disconnected.IsCompleted);
    }

    /// <summary>That one takes its time, in which the diver may press "Connect" again.</summary>
    [Fact]
    public void A_known_computer_takes_the_place_of_the_one_on_the_line()
    {
        var agent = _diver.Connect(_computer);
        _computer.HangUp();
        _diver.Loop.PumpAll();
        var other = PlayedCommunicator.Create("2");
        _diver.Connect(other, "BB");
        // The computer on the line refuses the farewell, so its link has to be dropped before the
        // known one can be called.
        other.Answers["SendGracefulDisconnectAsync"] = () => Task.FromResult(new DeviceResponse<bool>());
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, _computer);
        _diver.Bluetooth.Requests.Clear();

        var connection = _connections.ConnectByDeviceFallbackWithModel(agent);
        // The diver already counts as waiting although Bluetooth has been asked for nothing yet.
        // That covers the time in which the button could be pressed again.
        Assert.Equal((true, 0), (_connections.IsDiverWaiting, _diver.Bluetooth.Requests.Count));
        _diver.Loop.Advance(TimeSpan.FromSeconds(3));
        Assert.True(_diver.Loop.PumpUntil(connection).Success);
        // The order matters: the old link goes before the new one is requested.
        Assert.Equal(["drop BB", "connect AA"], _diver.Bluetooth.Requests);
    }

    /// <summary>One of them has no firmware id to tell.</summary>
    [Fact]
    public void The_scripted_dive_computers_are_found_and_all_but_Dunnel_identified()
    {
        var noDaemon = new BTDesktopDaemon(_ => { });
        using var diver = new DiverWithComputers(
            ConnectorFactory.GetDeviceConnector(noDaemon, requestMock: true, _ => { }),
            DiscovererFactory.GetDeviceDiscoverer(noDaemon, requestMock: true, _ => { }),
            _ => { });
        var module = diver.Module;
        _ = module.Search.Start();
        diver.Loop.PumpAll();
        module.Search.ShowsOtherDevices = true;
        var refused = new List<string>();
        // Goes through a copy, so changes to the rows during an attempt cannot disturb the loop.
        // Each attempt ends before the next begins, because the inner loop advances the clock
        // until then.
        foreach (var row in module.Search.Rows.ToList())
        {
            module.Connections.Connect(row.DeviceId, row.Name, row.ConnectionType, null, _ => refused.Add(row.Name));
            while (module.Connections.IsAttemptingConnection) diver.Loop.Advance(TimeSpan.FromSeconds(1));
        }

        Assert.Equal(["Dunnel"], refused);
        Assert.Equal(11, module.Connections.ConnectedDevices.Count(computer => computer.SerialNumber != 0 && computer.FirmwareId.Length > 0));
    }

    /// <summary>
    /// Only 221 together with the exact spelling "Varrow" becomes 192 in these cases. A small first
    /// letter, another model or another number leaves the value as told.
    /// </summary>
    [Theory]
    [InlineData(221, "Varrow", 192)]
    [InlineData(221, "varrow", 221)]
    [InlineData(221, "Talvin", 221)]
    [InlineData(128, "Varrow", 128)]
    public void Some_models_keep_their_dives_otherwise_than_they_say(uint told, string model, uint meant)
        => Assert.Equal(meant, BluetoothBrennicFWSupportFunctions.ReturnValidUploadType(told, model));

    /// <summary>
    /// Gives the answer one frame later, so the caller really has to wait and the loop has to be
    /// pumped before it goes on.
    /// </summary>
    private static async Task<T> Later<T>(T answer)
    {
        await MachinePorts.MainLoop.NextFrame();
        return answer;
    }

    /// <summary>
    /// Starts an attempt with "AA" and records which callback ran. Pass false when the attempt
    /// cannot end without a further step of the test. The last pumping lets through whatever was
    /// still queued when the attempt ended.
    /// </summary>
    private void Connect(bool isToComeAbout = true)
    {
        _connections.Connect("AA", "Lorrin", ConnectionKinds.LowEnergy, result => Note("success", result), result => Note("fail", result));
        if (isToComeAbout) _diver.Loop.PumpUntil(() => !_connections.IsAttemptingConnection);
        _diver.Loop.PumpAll();

        void Note(string told, ConnectToDiveComputerResult result)
        {
            _told.Add(told);
            _result = result;
        }
    }
}
