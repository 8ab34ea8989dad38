using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveComputerSearchTests : IDisposable
{
    private readonly PumpedMainLoop _loop = new();
    private readonly ScriptedPorts _diver = new();
    private readonly PlayedBluetooth _bluetooth = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();
    private readonly DiveComputerModule _module;

    public DiveComputerSearchTests()
    {
        _module = new DiveComputerModule(_bluetooth, _bluetooth, _bluetooth.DropLink);
        _ = Search.Start();
    }

    private DiveComputerSearch Search => _module.Search;

    private string Names => string.Join(',', Search.Rows.Select(row => row.Name + (row.IsConnected ? "*" : "")));

    public void Dispose()
    {
        _diver.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void The_list_shows_dive_computers_in_reach_or_all_that_have_a_name()
    {
        Find("1", "Phone", -40);
        Find("2", "Hessik", -60);
        Find("3", null, -50);
        Assert.Equal("Hessik", Names);
        Search.ShowsOtherDevices = true;
        Assert.Equal("Hessik,Phone", Names);
    }

    [Fact]
    public void A_line_follows_the_signal_where_it_stands_and_a_name_that_comes_late_makes_one()
    {
        Find("1", "Hessik", -60);
        Find("2", null, -50);
        Find("3", "Lorrin", -70);
        Search.ShowsOtherDevices = true;
        Search.ShowsOtherDevices = false;
        _bluetooth.Update(new DiscoveredDevice { Id = "1", Name = "Hessik", SignalStrength = -90 });
        _loop.PumpAll();
        Assert.Equal(("Hessik,Lorrin", -90), (Names, Search.Rows[0].SignalStrength));

        _bluetooth.Update(new DiscoveredDevice { Id = "2", Name = "Talvin", SignalStrength = -50 });
        _loop.PumpAll();
        Assert.Equal("Hessik,Talvin,Lorrin", Names);
    }

    [Fact]
    public void A_chosen_dive_computer_is_connected_and_stands_first()
    {
        Find("1", "Hessik", -60);
        Find("2", "Lorrin", -60);
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer);
        var computer = _loop.PumpUntil(Search.Connect(Search.Rows[1]));
        Assert.Equal((0x1A2B3C4Du, "Lorrin*,Hessik"), (computer!.SerialNumber, Names));
        Assert.Empty(_diver.Alerts);
        _computer.HangUp();
        _loop.PumpAll();
        Assert.Equal("Hessik,Lorrin", Names);
    }

    /// <summary>The diver's own Cancel needs no explanation.</summary>
    [Theory]
    [InlineData(134, "[134] The dive computer was not found")]
    [InlineData(151, "[151] No.")]
    [InlineData(4, "dc_bt/turn_bluetooth_on_mobile")]
    [InlineData(404, "dc_bt/restart_phone_trouble_shoot")]
    [InlineData(0, null)]
    public void A_failure_says_what_happened_and_the_search_goes_on(int errorCode, string? text)
    {
        Find("1", "Lorrin", -60);
        if (errorCode > 0) _bluetooth.OnConnect = id => _bluetooth.Refuse(id, errorCode);
        var connection = Search.Connect(Search.Rows[0]);
        if (errorCode == 0) _module.Connections.CancelConnection();
        Assert.Null(_loop.PumpUntil(connection));
        if (text is null) Assert.Empty(_diver.Alerts);
        else Assert.StartsWith(text, Assert.Single(_diver.Alerts).Text);
        Assert.Equal("scan 4", _bluetooth.Requests[^1]);
    }

    [Fact]
    public void A_search_that_ends_by_itself_goes_on_unless_it_ended_at_once()
    {
        _loop.Advance(TimeSpan.FromSeconds(10));
        _bluetooth.FinishScan();
        _loop.PumpAll();
        Assert.Equal(["scan 4", "scan 4"], _bluetooth.Requests);

        _bluetooth.FinishScan();
        _loop.PumpAll();
        Assert.Equal(2, _bluetooth.Requests.Count);
        Assert.NotNull(Search.Refusal);

        _loop.PumpUntil(Search.Start());
        Assert.Null(Search.Refusal);
        _loop.PumpUntil(Search.Stop());
        _bluetooth.FinishScan();
        _loop.PumpAll();
        Assert.Equal("stop", _bluetooth.Requests[^1]);
    }

    [Fact]
    public void A_refused_search_says_why()
    {
        _bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = 151, ErrorMessage = "There is no Bluetooth here." };
        _loop.PumpUntil(Search.Start());
        Assert.Equal(151, Search.Refusal!.ErrorCode);
    }

    [Fact]
    public void At_the_end_connected_computers_are_told_and_an_attempt_is_given_up()
    {
        Find("1", "Lorrin", -60);
        Find("2", "Hessik", -60);
        _bluetooth.OnConnect = id => _bluetooth.Connect(id, _computer);
        _loop.PumpUntil(Search.Connect(Search.Rows[0]));
        _bluetooth.OnConnect = _ => { };
        _ = Search.Connect(Search.Rows[1]);

        var end = _module.DisposeAsync().AsTask();
        _loop.PumpUntil(end);
        Assert.Equal("SendGracefulDisconnectAsync", _computer.Received[^1]);
        Assert.Contains("drop 2", _bluetooth.Requests);
    }

    private void Find(string id, string? name, int signal)
    {
        _bluetooth.Find(new DiscoveredDevice { Id = id, Name = name, SignalStrength = signal, ConnectionKind = ConnectionKinds.LowEnergy });
        _loop.PumpAll();
    }
}
