/*
 * Tests BluetoothConnection and the MobileConnector on top of it over simulated Bluetooth. The
 * constructor stacks the layers and notes each event of the connector as a short text in _told.
 * Nothing is awaited: Expect pumps the main loop and moves its time until a text appears. Connect
 * clears _told first, so that a text from an earlier link cannot pass for a new one.
 */
using Corvane.DeviceProtocol;
using Corvane.TestKit;

namespace Corvane.Connector.Tests;

/// <summary>The link to older dive computers, with a clock that the test moves.</summary>
public sealed class BluetoothConnectionTests : IDisposable
{
    private const string Varrow2 = "c8:0e:1c:8e:5d:04";

    private readonly PumpedMainLoop _loop = new();
    private readonly SimulatedFolder _folder = SimulatedFolder.OfSamples();
    private readonly SimulatedComputers _computers;
    private readonly BtleHardwareInterface _hardware;
    private readonly BluetoothConnection _connection;
    private readonly MobileConnector _connector;
    private readonly List<string> _told = [];

    public BluetoothConnectionTests()
    {
        _computers = new(_folder.Path);
        _hardware = new(new SimulatedBluetooth(_computers), ConnectionKinds.LowEnergy);
        _connection = new(_hardware);
        _connector = new(new DeviceProtocol.Mobile.LegacyTransport(_connection), _connection);
        _connector.DeviceConnected += () => _told.Add("connected");
        _connector.DeviceDisconnected += () => _told.Add("disconnected");
        _connector.CommandComplete += end => _told.Add(end.Succeeded ? end.Response : "failed");
        _connector.Error += error => _told.Add($"error {error.Code}");
    }

    public void Dispose()
    {
        // The hardware goes first, while the loop and the folder are still there for it.
        _hardware.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    /// <summary>
    /// The matrix pairs each service with each size, which makes nine cases.
    /// </summary>
    public static MatrixTheoryData<string, int> ServicesAndMtus { get; } = new(["DCCP1", "AOBT", "AOBT alone"], [23, 80, 247]);

    [Theory, MemberData(nameof(ServicesAndMtus))]
    public void Messages_travel_whole_over_each_service_whatever_a_frame_can_carry(string service, int mtu)
    {
        (_computers.Mtu, _computers.Services) = (mtu, service switch { "AOBT" => SimulatedServices.Aobt, "AOBT alone" => SimulatedServices.AobtAlone, _ => SimulatedServices.Dccp1 });
        Connect();
        var text = ConnectorCommand.UpdateStartupText("Zoë Marchand", "+33 6 12 34 56 78", 1);
        _connector.SendCommand(text);
        // Sent without waiting for the first command to end, so the two must neither mix nor
        // overtake each other.
        _connector.SendCommand(ConnectorCommand.ReadSerialNumber(1));
        // The answer is the serial number as ASCII letters in hex: 31 is 1, 43 is C, 38 is 8, and
        // so on to 1C8E5D04.
        Expect("31-43-38-45-35-44-30-34");
        Assert.EndsWith("start-up text: Zoë Marchand / +33 6 12 34 56 78", Assert.Single(_folder.Received(0x1C8E5D04)), StringComparison.Ordinal);
    }

    [Fact]
    public void A_frame_that_is_not_taken_costs_its_message_alone()
    {
        _computers.Mtu = 23;
        Connect();
        // Set after Connect, so that the refusal hits the message and not the making of the link.
        _folder.SetFaults(0x1C8E5D04, new { RefusesPiece = true });
        _connector.SendCommand(ConnectorCommand.UpdateStartupText("Zoë", "", 1));
        _connector.SendCommand(ConnectorCommand.ReadSerialNumber(1));
        Expect("31-43-38-45-35-44-30-34");
        // The whole list is compared: the refused message gives an error and a failure, the next
        // one is answered, and no "disconnected" comes between.
        Assert.Equal(["connected", "error 515", "failed", "31-43-38-45-35-44-30-34"], _told);
    }

    [Fact]
    public void The_end_of_a_link_is_told_once_whoever_ends_it()
    {
        Connect();
        _connector.SendCommand(ConnectorCommand.GracefulExit(1));
        Expect("disconnected");
        var isFree = false;
        // The computer has already ended the link. Disconnect must still call back, but without
        // telling of the end again.
        _connection.Disconnect(() => isFree = true);
        _loop.PumpUntil(() => isFree);
        Assert.Single(_told, "disconnected");

        Connect();
        _connection.Disconnect();
        Expect("disconnected");
        // The event alone does not show that the computer is free, so its own state is awaited
        // too.
        _loop.PumpUntil(() => !_computers.Find(Varrow2)!.IsConnected);
    }

    [Fact]
    public void A_search_that_is_given_up_tells_nothing_more()
    {
        _connector.DeviceDiscovered += device => _told.Add(device.Name);
        _connector.ScanAndConnect();
        Expect("Varrow 2");
        _connection.ConnectTo(Varrow2);
        _connector.Disconnect();
        // Cleared after the disconnect, so whatever is told from here on counts as too much. The
        // 40 seconds give timers left over from the search or the attempt time to run out.
        _told.Clear();
        _loop.Advance(TimeSpan.FromSeconds(40));
        Assert.Empty(_told);
        Assert.False(_computers.Find(Varrow2)!.IsConnected);
    }

    private void Connect()
    {
        _told.Clear();
        _connection.Initialize(new DeviceProtocol.DiveComputer { BluetoothID = Varrow2 });
        Expect("connected");
    }

    /// <summary>Seconds pass meanwhile.</summary>
    private void Expect(string told)
    {
        // At most 500 steps of 100 milliseconds, which is 50 seconds of the loop's time. After
        // that the test fails and lists what was told instead.
        for (var steps = 0; !_told.Contains(told); steps++)
        {
            Assert.True(steps < 500, string.Join('\n', _told));
            _loop.PumpNext(patience: 10);
            _loop.Advance(TimeSpan.FromMilliseconds(100));
        }
    }
}
