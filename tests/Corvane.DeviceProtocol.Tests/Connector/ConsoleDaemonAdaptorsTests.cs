using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class ConsoleDaemonAdaptorsTests : IDisposable
{
    private const string Connected = """{"ReceiptNumber":#,"Payload":{"Success":true,"ConnectionKind":2,"ConnectionProtocol":2,"DeviceId":"A1"}}""";
    private const string Dropped = """{"EventName":"devicedisconnected","Payload":"A1"}""";
    private const string Done = """{"ReceiptNumber":#,"Payload":{"Success":true}}""";
    private const string NoPacket = """{"ReceiptNumber":#,"Payload":{"Success":false,"ErrorCode":10}}""";

    private readonly PumpedMainLoop _loop = new();
    private readonly PlayedConnector _connector = new();
    private readonly BTDesktopDaemon _daemon;
    private readonly ConsoleDaemonDeviceConnectorAdaptor _adaptor;

    public ConsoleDaemonAdaptorsTests()
    {
        _daemon = new(_ => { }, () => _connector);
        _adaptor = new(_daemon, _ => { });
    }

    public void Dispose()
    {
        _loop.PumpUntil(_daemon.DisposeAsync().AsTask());
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        _loop.Dispose();
    }

    [Fact]
    public void A_connected_computer_comes_with_its_communicator()
    {
        var result = Connect("Lorrin", [Connected]);
        Assert.True(result.Success);
        Assert.Equal(("A1", 2, "Lorrin", 2),
            (result.ConnectedDevice!.DeviceId, result.ConnectedDevice.ConnectionType, result.ConnectedDevice.BroadcastName, result.ConnectedDevice.ConnectionProtocol));

        var ends = new List<object?>();
        result.ConnectedDevice.Communicator.OnDisconnected += (_, end) => ends.Add(end);
        _connector.Say("""{"EventName":"devicedisconnected","Payload":"B2"}""");
        _connector.Say(Dropped);
        _connector.Say(Dropped);
        _connector.Say("""{"EventName":"devicediscovered","Payload":{"Id":"C3"}}""");
        var isLastHeard = false;
        _daemon.OnDeviceDiscovered += (_, _) => isLastHeard = true;
        _loop.PumpUntil(() => isLastHeard);
        Assert.Single(ends);
    }

    /// <summary>How the connector answers "connect", and what becomes of it. Nothing stays connected that nobody knows of.</summary>
    [Theory]
    [InlineData("Lorrin", 134, 0, """{"ReceiptNumber":#,"Payload":{"Success":false,"ErrorCode":134}}""")]
    [InlineData("Lorrin", -1, 0, Connected, Dropped)]
    [InlineData("Varrow", -1, 1, Connected)]
    [InlineData("Lorrin", 10, 1)]
    public void A_failed_attempt_is_reported_once(string name, int errorCode, int disconnects, params string[] answers)
    {
        var result = Connect(name, answers);
        Assert.Equal((false, errorCode, "A1", null), (result.Success, result.ErrorCode, result.DeviceId, result.ConnectedDevice));
        _loop.PumpUntil(() => Disconnects() == disconnects);
    }

    [Fact]
    public void A_connection_that_comes_about_too_late_is_ended()
    {
        Connect("Lorrin", []);
        _loop.PumpUntil(() => Disconnects() == 1);
        _connector.Say(Connected.Replace("#", _connector.Heard[0].FromJson<Command>()!.ReceiptNumber.ToString(), StringComparison.Ordinal));
        _loop.PumpUntil(() => Disconnects() == 2);
    }

    /// <summary>A diver may connect anew before the first attempt has found out which model it is.</summary>
    [Fact]
    public void An_attempt_whose_link_has_gone_leaves_the_next_one_alone()
    {
        Answer([Connected]);
        var first = _adaptor.ConnectToDevice("A1", 2, "Varrow");
        _loop.PumpUntil(() => _daemon.IsConnected("A1"));
        _loop.PumpAll();
        _connector.Say(Dropped);
        _loop.PumpUntil(() => !_daemon.IsConnected("A1"));

        Assert.True(_loop.PumpUntil(_adaptor.ConnectToDevice("A1", 2, "Lorrin")).Success);
        Assert.False(first.IsCompleted);
        var said = _connector.Commands().Length;
        _loop.Advance(TimeSpan.FromSeconds(10));
        Assert.False(_loop.PumpUntil(first).Success);
        Assert.Equal(said, _connector.Commands().Length);
        Assert.True(_daemon.IsConnected("A1"));
    }

    private int Disconnects() => _connector.Commands().Count(command => command == Command.DISCONNECT);

    private void Answer(string[] connect) => _connector.Answer = command => command.CommandName switch
    {
        Command.CONNECT => connect,
        Command.SENDBLOCK => [Done],
        Command.READBLOCK => [NoPacket],
        _ => [],
    };

    private ConnectToDiveComputerResult Connect(string name, string[] answers)
    {
        Answer(answers);
        var connection = _adaptor.ConnectToDevice("A1", 2, name);
        if (answers.Length == 0)
        {
            _loop.PumpUntil(() => _connector.Commands().Length == 1);
            _loop.Advance(TimeSpan.FromSeconds(35));
        }

        return _loop.PumpUntil(connection, longestPause: TimeSpan.FromSeconds(1));
    }
}
