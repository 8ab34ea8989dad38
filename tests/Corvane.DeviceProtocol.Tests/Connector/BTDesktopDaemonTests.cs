using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class BTDesktopDaemonTests : IDisposable
{
    private const string Connected = """{"ReceiptNumber":#,"Payload":{"Success":true,"ConnectionKind":2,"ConnectionProtocol":2,"DeviceId":"A1"}}""";

    private readonly PumpedMainLoop _loop = new();
    private readonly List<string> _errors = [];
    private readonly BTDesktopDaemon _daemon;
    private Func<Command, string[]> _answer = _ => [];
    private volatile PlayedConnector[] _connectors = [];

    public BTDesktopDaemonTests() => _daemon = new(_errors.Add, () =>
    {
        _connectors = [.. _connectors, new() { Answer = command => _answer(command) }];
        return _connectors[^1];
    });

    public void Dispose()
    {
        _loop.PumpUntil(_daemon.DisposeAsync().AsTask());
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        _loop.Dispose();
    }

    [Fact]
    public void Answers_and_events_come_in_the_order_of_their_lines()
    {
        var heard = new List<string>();
        _daemon.OnDeviceDiscovered += (_, device) => heard.Add("discovered " + device.Name);
        _daemon.DeviceDisconnected += (_, id) => heard.Add("disconnected " + id);
        _answer = _ =>
        [
            """{"EventName":"devicediscovered","Payload":{"Id":"B2","Name":"Zoë's watch"}}""",
            Connected,
            """{"EventName":"devicedisconnected","Payload":"A1"}""",
        ];
        _loop.PumpUntil(Connect());
        _loop.PumpUntil(() => heard.Count == 3);
        Assert.Equal(["discovered Zoë's watch", "connected", "disconnected A1"], heard);

        async Task Connect()
        {
            if ((await Ask("A1")).Success) heard.Add("connected");
        }
    }

    /// <summary>Lines of a connector that is broken or lies, and the code that its command then ends with.</summary>
    [Theory]
    [InlineData(10)]
    [InlineData(10, """ {"ReceiptNumber":#,"Payload":{"Success":true}}""")]
    [InlineData(10, """{"ReceiptNumber":#,"ErrorCode":3,"Payload":{"Success":true}}""")]
    [InlineData(10, """{"ReceiptNumber":7,"Payload":{"Success":true}}""")]
    [InlineData(-99, """{"ReceiptNumber":#}""")]
    [InlineData(-99, """{"ReceiptNumber":#,"Payload":{"Success":"perhaps"}}""")]
    [InlineData(-99, """{"ReceiptNumber":#,"Payload":[1,2]}""")]
    [InlineData(-99, """{"ReceiptNumber":#,"Payload":{"Success":true,"Exception":{"Message":"no"}}}""")]
    [InlineData(0, "", "rubbish", "{", """{"ReceiptNumber":{}}""", """{"EventName":"pinrequest"}""", """{"EventName":"devicediscovered","Payload":3}""", Connected)]
    [InlineData(0, Connected, """{"ReceiptNumber":#,"Payload":{"Success":false,"ErrorCode":5}}""")]
    public void A_wrong_line_does_no_harm(int errorCode, params string[] lines)
    {
        _answer = _ => lines;
        var answer = Ask("A1");
        PumpUntilHeard(1);
        if (errorCode == 10)
        {
            _loop.Advance(TimeSpan.FromSeconds(34));
            Assert.False(answer.IsCompleted);
            _loop.Advance(TimeSpan.FromSeconds(1));
        }

        var result = _loop.PumpUntil(answer);
        Assert.Equal((errorCode == 0, errorCode), (result.Success, result.ErrorCode));
    }

    [Fact]
    public void A_connector_that_dies_keeps_nobody_waiting_and_the_next_command_starts_another()
    {
        var gone = new List<string>();
        _daemon.DeviceDisconnected += (_, id) => gone.Add(id);
        _daemon.OnScanFinished += (_, _) => gone.Add("scan");
        _answer = command => command.CommandName == Command.READBLOCK ? [] : [Connected];
        _loop.PumpUntil(_daemon.Ask<ScanForDevicesResult>(new ScanCommand { CommandName = Command.SCAN }, 2000));
        _loop.PumpUntil(Ask("A1"));
        _loop.PumpUntil(Ask("B2"));
        var link = new ConsoleDaemonDiveComputerDataLinkAdaptor("A1", ConnectionKinds.LowEnergy, 2, _daemon);
        var read = link.ReadFrameAsync(25_000);
        PumpUntilHeard(4);

        _connectors[0].Die();
        Assert.Equal(10, _loop.PumpUntil(read).ErrorCode);
        _loop.PumpUntil(() => gone.Count == 3);
        // The scan for the dive computers that are missed now must not seem to run.
        Assert.Equal("scan", gone[0]);
        Assert.False(_daemon.IsConnected("A1"));
        Assert.False(_daemon.ProcessIsRunning);

        Assert.True(_loop.PumpUntil(Ask("A1")).Success);
        Assert.Equal(2, _connectors.Length);
    }

    /// <summary>A dive computer that is silent for long is no reason to take the connector from the others.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_a_connector_that_answers_nothing_at_all_makes_room_for_another(bool hangs)
    {
        var gone = new List<string>();
        _daemon.DeviceDisconnected += (_, id) => gone.Add(id);
        _answer = _ => [Connected];
        _loop.PumpUntil(Ask("A1"));
        _answer = command => hangs || command.CommandName == Command.CONNECT ? [] : [Connected];
        var connection = Ask("B2");
        PumpUntilHeard(2);
        _loop.Advance(TimeSpan.FromSeconds(35));
        Assert.Equal(10, _loop.PumpUntil(connection).ErrorCode);
        PumpUntilHeard(3);
        if (!hangs) _loop.PumpUntil(_daemon.Ask<ScanForDevicesResult>(new ScanCommand { CommandName = Command.SCAN }, 2000));
        _loop.Advance(TimeSpan.FromSeconds(5));
        _loop.PumpUntil(() => gone.Count == (hangs ? 1 : 0));

        _answer = _ => [Connected];
        Assert.True(_loop.PumpUntil(Ask("B2")).Success);
        Assert.Equal(hangs ? 2 : 1, _connectors.Length);
    }

    [Fact]
    public void A_connector_that_starts_slowly_gets_the_time()
    {
        var scan = _daemon.Ask<ScanForDevicesResult>(new ScanCommand { CommandName = Command.SCAN }, 2000);
        PumpUntilHeard(1);
        _loop.Advance(TimeSpan.FromSeconds(9));
        Assert.False(scan.IsCompleted);
        _connectors[0].Say(Connected.Replace("#", $"{_connectors[0].Heard[0].FromJson<Command>()!.ReceiptNumber}", StringComparison.Ordinal));
        Assert.True(_loop.PumpUntil(scan).Success);
    }

    [Fact]
    public void Who_cannot_start_a_connector_hears_so_at_once()
    {
        var daemon = new BTDesktopDaemon(_errors.Add, () => throw new FileNotFoundException("no such program"));
        var result = _loop.PumpUntil(daemon.Ask<ScanForDevicesResult>(new ScanCommand { CommandName = Command.SCAN }, 2000));
        Assert.Equal((false, LinkStatusCode.CONNECTOR_UNABLE_TO_LAUNCH), (result.Success, result.ErrorCode));
        Assert.Equal(["no such program"], _errors);
    }

    [Fact]
    public void Of_a_long_command_that_can_not_be_given_the_log_has_only_the_ends()
    {
        using var log = new CapturedLog();
        var daemon = new BTDesktopDaemon(_errors.Add, () => throw new FileNotFoundException("no such program"));
        _loop.PumpUntil(daemon.Ask<DataLinkSendResult>(new SendBlockCommand { CommandName = Command.SENDBLOCK, DeviceID = "A1", Data = new byte[50_000] }, 2000));
        Assert.Matches("""^.{0,600}….{0,500}"DeviceID":"A1".{0,200}no such program$""", Assert.Single(log.Lines, line => line.Contains("no such program", StringComparison.Ordinal)));
    }

    [Fact]
    public void An_answer_waits_a_minute_for_whoever_wants_it()
    {
        var answered = 0;
        _daemon.OnScanFinished += (_, _) => answered++;
        _answer = _ => [Connected, """{"EventName":"scanfinished"}"""];
        int[] receipts = [Send(), Send()];
        _loop.PumpUntil(() => answered == 2);
        _loop.Advance(TimeSpan.FromSeconds(59));
        Assert.True(_loop.PumpUntil(_daemon.ExpectResponse<ConnectionResult>(2000, receipts[0])).Success);
        _loop.Advance(TimeSpan.FromSeconds(2));
        var late = _daemon.ExpectResponse<ConnectionResult>(2000, receipts[1]);
        _loop.Advance(TimeSpan.FromSeconds(2));
        Assert.Equal(10, _loop.PumpUntil(late).ErrorCode);

        int Send() => _daemon.SendCommand(new ConnectCommand { CommandName = Command.CONNECT, DeviceID = "A1" });
    }

    [Theory]
    [InlineData(Command.CONNECT, 35)]
    [InlineData(Command.SENDBLOCK, 10)]
    public void No_time_runs_out_while_the_diver_looks_for_the_PIN_which_nobody_else_reads(string command, int seconds)
    {
        var log = new List<string>();
        _daemon.SetLogAction(log.Add);
        PinCommand? question = null;
        _daemon.PairingPinRequested += (_, pin) => question = pin;
        _answer = _ =>
        {
            _answer = _ => [];
            return ["""{"EventName":"pinrequest","Payload":{"DeviceID":"A1","PairingKind":"ConfirmPinMatch","Pin":"ot\"ter"}}"""];
        };
        var first = Ask();
        _loop.Advance(TimeSpan.FromSeconds(seconds - 5));
        _loop.PumpUntil(() => question is not null);
        Assert.Equal("ot\"ter", question!.Pin);
        var second = Ask();
        _loop.Advance(TimeSpan.FromMinutes(10));
        _daemon.SendCommand(new PinCommand { CommandName = Command.PROVIDE_PIN, DeviceID = "A1", Pin = question.Pin });
        PumpUntilHeard(3);
        Assert.Equal(question.Pin, _connectors[0].Heard[2].FromJson<PinCommand>()!.Pin);
        Assert.DoesNotContain(log, line => line.Contains("ot", StringComparison.Ordinal) || line.Contains("ter", StringComparison.Ordinal));

        _loop.Advance(TimeSpan.FromSeconds(seconds - 1));
        Assert.False(first.IsCompleted || second.IsCompleted);
        _loop.Advance(TimeSpan.FromSeconds(1));
        Assert.Equal([10, 10], _loop.PumpUntil(Task.WhenAll(first, second)).Select(result => result.ErrorCode));

        Task<ConnectionResult> Ask() => _daemon.Ask<ConnectionResult>(
            command == Command.CONNECT ? new ConnectCommand { CommandName = command, DeviceID = "A1" } : new SendBlockCommand { CommandName = command, DeviceID = "A1" }, seconds * 1000);
    }

    [Theory]
    [InlineData("""{"EventName":"pinsettled","Payload":"A1"}""")]
    [InlineData("""{"EventName":"devicedisconnected","Payload":"A1"}""")]
    public void The_diver_hears_when_the_PIN_is_no_longer_needed(string line)
    {
        var heard = new List<string>();
        _daemon.PairingPinRequested += (_, _) => heard.Add("asked");
        _daemon.PairingPinSettled += (_, id) => heard.Add("settled " + id);
        _answer = _ => ["""{"EventName":"pinrequest","Payload":{"DeviceID":"A1","PairingKind":"ProvidePin"}}""", line];
        _daemon.SetLogLevel(0);
        _loop.PumpUntil(() => heard.Count == 2);
        Assert.Equal(["asked", "settled A1"], heard);
    }

    [Fact]
    public void At_the_end_the_connector_still_gets_what_was_said_and_none_is_started_any_more()
    {
        _daemon.SetLogLevel(1);
        _loop.PumpUntil(() => _connectors.Length == 1);
        _daemon.DropLink("A1");
        _loop.PumpUntil(_daemon.DisposeAsync().AsTask());
        Assert.Equal(Command.DISCONNECT, _connectors[0].Commands()[^1]);
        Assert.True(_connectors[0].WasToldToEnd);

        var other = new BTDesktopDaemon(_errors.Add, () => throw new InvalidOperationException("started"));
        _loop.PumpUntil(other.Ask<ScanForDevicesResult>(new ScanCommand(), 2000));
        Assert.DoesNotContain("started", _errors);
    }

    private void PumpUntilHeard(int commands) => _loop.PumpUntil(() => _connectors.Length > 0 && _connectors[0].Commands().Length == commands);

    private Task<ConnectionResult> Ask(string deviceId)
        => _daemon.Ask<ConnectionResult>(new ConnectCommand { CommandName = Command.CONNECT, DeviceID = deviceId, ConnectionKind = 2 }, 35_000);
}
