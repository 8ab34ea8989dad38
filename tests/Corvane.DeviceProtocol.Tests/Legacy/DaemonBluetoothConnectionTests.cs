/*
 * Runs a DaemonBluetoothConnection on a real BTDesktopDaemon whose connector is played by the
 * test. Commands go down to the played connector, which answers with JSON lines, and whatever the
 * connection raises is written to one list in order. Nothing moves on until the main loop is
 * pumped, so a test acts, pumps through Expect and compares the whole list. Expect also empties
 * the list, which lets the next step start fresh.
 */
using Corvane.TestKit;

namespace Corvane.DeviceProtocol.Tests;

public sealed class DaemonBluetoothConnectionTests : IDisposable
{
    /// <summary>
    /// The # keeps the place of the receipt number, by which an answer finds its command. Events
    /// carry none.
    /// </summary>
    private const string Done = """{"ReceiptNumber":#,"Payload":{"Success":true}}""";
    private const string Found = """{"EventName":"devicediscovered","Payload":{"Id":"A1","Name":"Brennic","ConnectionKind":1}}""";
    /// <summary>
    /// The data is Base64 for C0 01 C0, which the test expects back as "C001C0".
    /// </summary>
    private const string Packet = """{"ReceiptNumber":#,"Payload":{"Success":true,"Data":"wAHA"}}""";
    private const string Dropped = """{"EventName":"devicedisconnected","Payload":"A1"}""";

    private readonly PumpedMainLoop _loop = new();
    private readonly PlayedConnector _connector = new();
    private readonly BTDesktopDaemon _daemon;
    private readonly DaemonBluetoothConnection _connection;

    /// <summary>What the connection told, in order.</summary>
    private readonly List<string> _told = [];

    public DaemonBluetoothConnectionTests()
    {
        _daemon = new(_ => { }, () => _connector);
        _connection = new(_daemon, _ => { });
        _connection.DeviceDiscovered += device => _told.Add($"found {device.Address} {device.Name}");
        _connection.LinkStatusInfo += status => _told.Add($"{status.Code}");
        _connection.LinkStatusError += status => _told.Add($"error {status.Code}");
        _connection.DeviceConnected += () => _told.Add("connected");
        _connection.DeviceDisconnected += () => _told.Add("disconnected");
        _connection.DataReceived += bytes => _told.Add(Convert.ToHexString(bytes));
        _connection.OnBluetoothFailedInitialization += () => _told.Add("no Bluetooth");
        // A default script in which connecting succeeds. A test that needs another calls Answer
        // again, which replaces the whole script.
        Answer(Connected(ConnectionProtocols.DCCP1));
    }

    public void Dispose()
    {
        // The daemon's asynchronous end needs the loop to run, so the loop is disposed last. The
        // flag is static and would outlast this test, hence it is cleared once the daemon is gone.
        _loop.PumpUntil(_daemon.DisposeAsync().AsTask());
        BTDesktopDaemon.AppIsClosingDoNotReopen = false;
        _loop.Dispose();
    }

    [Fact]
    public void A_dive_computer_is_found_connected_heard_and_lost()
    {
        _connection.Initialize(null);
        Expect("110", "found A1 Brennic");
        _connection.ConnectTo("A1");
        // The search takes its time to stop.
        _loop.Advance(TimeSpan.FromSeconds(0.5));
        Expect("115", "106", "connected");
        // The kind reported with the discovery has to travel on into the connect command.
        Assert.Contains(_connector.Heard, line => line.Contains("\"ConnectionKind\":1", StringComparison.Ordinal));
        Assert.Equal(ConnectionState.ConnectedClassic, _connection.BluetoothState);
        // This makes the connection fetch the block with READBLOCK. The link is reported lost
        // before the loop has been pumped, yet the bytes must still be told ahead of
        // "disconnected".
        _connector.Say("""{"EventName":"blockready","Payload":"A1"}""");
        // It hangs up right behind its last word.
        _connector.Say(Dropped);
        Expect("C001C0", "disconnected");
        _connection.Disconnect();
        // Expect without arguments has nothing to wait for and returns at once, so everything
        // pending is run first. Only then does an empty list show that hanging up a lost link
        // tells nothing.
        _loop.PumpAll();
        Expect();
    }

    [Fact]
    public void One_of_the_newer_generation_is_refused()
    {
        Answer(Connected(ConnectionProtocols.DCCP2));
        _connection.ConnectTo("A1");
        Expect("115", "error 161");
        // The daemon did open the link before its protocol was known, so a refusal must also close
        // it.
        _loop.PumpUntil(() => _connector.Commands().Contains(Command.DISCONNECT));
    }

    /// <summary>The diver need not be told twice, nor of what they have given up themselves.</summary>
    [Fact]
    public void An_attempt_that_was_given_up_fails_in_silence()
    {
        // With no lines given, CONNECT stays unanswered and the attempt hangs.
        Answer();
        _connection.ConnectTo("A1");
        Expect("115");
        _connection.Disconnect();
        _loop.PumpUntil(() => _connector.Commands().Contains(Command.DISCONNECT));
        // The failure of the first attempt arrives only now, under the receipt number of the first
        // command heard. If it were told, or taken for the second attempt's answer, an error would
        // stand in the list that the last Expect compares.
        _connector.Say("""{"ReceiptNumber":#,"Payload":{"Success":false,"ErrorCode":160}}""".Replace("#", $"{_connector.Heard[0].FromJson<Command>()!.ReceiptNumber}", StringComparison.Ordinal));
        Answer(Connected(ConnectionProtocols.DCCP1));
        _connection.ConnectTo("A1");
        Expect("115", "106", "connected");
    }

    [Theory]
    [InlineData(LinkStatusCode.NO_BLUETOOTH_RADIO, "no Bluetooth")]
    [InlineData(ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, "no Bluetooth")]
    [InlineData(LinkStatusCode.SCAN_ERROR, "error 190")]
    public void A_search_that_cannot_begin_is_told_once(int code, string told)
    {
        // Whatever the command, it fails with this code. Two of the codes end in the event for
        // missing Bluetooth instead of an error line, the third in an error line with its number.
        _connector.Answer = _ => ["""{"ReceiptNumber":#,"Payload":{"Success":false,"ErrorCode":""" + code + "}}"];
        _connection.Initialize(null);
        Expect("110", told);
    }

    private static string Connected(int protocol) => """{"ReceiptNumber":#,"Payload":{"Success":true,"ConnectionKind":1,"DeviceId":"A1","ConnectionProtocol":""" + protocol + "}}";

    /// <summary>
    /// Starting a search is confirmed first and then finds a device, and a disconnect is confirmed
    /// and then followed by the lost link. Commands not named here get no answer.
    /// </summary>
    private void Answer(params string[] connect) => _connector.Answer = command => command.CommandName switch
    {
        Command.CONNECT => connect,
        Command.SCAN => [Done, Found],
        Command.READBLOCK => [Packet],
        Command.SENDBLOCK or Command.STOPSCAN => [Done],
        Command.DISCONNECT => [Done, Dropped],
        _ => [],
    };

    /// <summary>Nothing else was told since the last time.</summary>
    private void Expect(params string[] told)
    {
        // Waiting for the count alone would let a wrong entry pass, so the list is then compared
        // as a whole, which also catches surplus entries already told.
        _loop.PumpUntil(() => _told.Count >= told.Length);
        Assert.Equal(told, _told);
        _told.Clear();
    }
}
