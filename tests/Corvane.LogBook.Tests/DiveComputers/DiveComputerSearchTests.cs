using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class DiveComputerSearchTests : IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create();

    public DiveComputerSearchTests() => _ = Search.Start();

    private DiveComputerSearch Search => _diver.Module.Search;

    private string Names => string.Join(',', Search.Rows.Select(row => row.Name));

    public void Dispose() => _diver.Dispose();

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
        _diver.Bluetooth.Update(new DiscoveredDevice { Id = "1", Name = "Hessik", SignalStrength = -90 });
        PassMoment();
        Assert.Equal(("Hessik,Lorrin", -90), (Names, Search.Rows[0].SignalStrength));

        _diver.Bluetooth.Update(new DiscoveredDevice { Id = "2", Name = "Talvin", SignalStrength = -50 });
        PassMoment();
        Assert.Equal("Hessik,Lorrin,Talvin", Names);

        Search.ShowsOtherDevices = true;
        Find("4", "Headphones", -70);
        Find("5", "Phone", -40);
        Assert.Equal("Hessik,Lorrin,Talvin,Headphones,Phone", Names);
    }

    [Fact]
    public void Hundreds_of_devices_leave_the_window_its_time_and_the_diver_a_list_to_click()
    {
        Search.ShowsOtherDevices = true;
        for (var id = 100; id < 150; id++) Find($"{id}", $"Phone {id}", -id);
        var changes = 0;
        Search.Changed += () => changes++;
        for (var id = 150; id < 350; id++)
        {
            _diver.Bluetooth.Find(new DiscoveredDevice { Id = $"{id}", Name = $"Phone {id}", SignalStrength = -id });
            _diver.Loop.Advance(TimeSpan.FromMilliseconds(5));
        }

        PassMoment();
        Assert.InRange(changes, 1, 5);
        string[] expected = [.. Enumerable.Range(100, 50).Select(id => $"Phone {id}")];
        Assert.Equal(expected, Search.Rows.Select(row => row.Name));

        Find("strong", "Headphones", -20);
        expected[^1] = "Headphones";
        Assert.Equal(expected, Search.Rows.Select(row => row.Name));
        Find("1", "Lorrin", -400);
        Assert.Equal(["Lorrin", .. expected.Where(name => name != "Phone 148")], Search.Rows.Select(row => row.Name));
    }

    [Fact]
    public void A_dive_computer_that_was_added_is_no_longer_offered()
    {
        Find("1", "Hessik", -60);
        Find("2", "Lorrin", -60);
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, _computer);
        var computer = _diver.Loop.PumpUntil(Search.Connect(Search.Rows[1]));
        Assert.Equal(0x1A2B3C4Du, computer!.SerialNumber);
        Assert.Empty(_diver.Ports.Alerts);
        _computer.HangUp();
        Find("2", "Lorrin", -60);
        Assert.Equal("Hessik", Names);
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
        if (errorCode > 0) _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, errorCode);
        var connection = Search.Connect(Search.Rows[0]);
        if (errorCode == 0) _diver.Module.Connections.CancelConnection();
        Assert.Null(_diver.Loop.PumpUntil(connection));
        if (text is null) Assert.Empty(_diver.Ports.Alerts);
        else Assert.StartsWith(text, Assert.Single(_diver.Ports.Alerts).Text);
        Assert.Equal("scan 4", _diver.Bluetooth.Requests[^1]);
    }

    [Fact]
    public void A_search_that_ends_by_itself_goes_on_unless_it_ends_at_once_again_and_again()
    {
        for (var i = 0; i < 10; i++)
        {
            _diver.Loop.Advance(TimeSpan.FromSeconds(10));
            _diver.Bluetooth.FinishScan();
        }

        Assert.Null(Search.Refusal);
        for (var i = 0; i < 10; i++)
        {
            _diver.Bluetooth.FinishScan();
            _diver.Loop.PumpAll();
        }

        Assert.InRange(_diver.Bluetooth.Requests.Count, 11, 16);
        Assert.NotNull(Search.Refusal);

        // Begun again, it may end at once as often as before.
        _diver.Loop.PumpUntil(Search.Start());
        _diver.Bluetooth.FinishScan();
        _diver.Loop.PumpAll();
        Assert.Null(Search.Refusal);
        _diver.Loop.PumpUntil(Search.Stop());
        _diver.Bluetooth.FinishScan();
        _diver.Loop.PumpAll();
        Assert.Equal("stop", _diver.Bluetooth.Requests[^1]);
    }

    /// <summary>What the system only remembers is not in reach.</summary>
    [Fact]
    public void A_diver_who_finds_nothing_at_all_gets_a_tip_after_a_while()
    {
        _diver.Bluetooth.Find(new DiscoveredDevice { Id = "1", Name = "Lorrin", SignalStrength = -60, Bonded = true });
        _diver.Loop.Advance(TimeSpan.FromSeconds(9));
        Assert.False(Search.FindsNothing);
        _diver.Loop.Advance(TimeSpan.FromSeconds(1));
        Assert.True(Search.FindsNothing);
        Find("2", "Phone", -299);
        Assert.False(Search.FindsNothing);
    }

    [Fact]
    public void A_refused_search_says_why()
    {
        _diver.Bluetooth.Scan = () => new ScanForDevicesResult { ErrorCode = 151, ErrorMessage = "There is no Bluetooth here." };
        _diver.Loop.PumpUntil(Search.Start());
        Assert.Equal(151, Search.Refusal!.ErrorCode);
    }

    [Fact]
    public void At_the_end_connected_computers_are_told_and_an_attempt_is_given_up()
    {
        Find("1", "Lorrin", -60);
        Find("2", "Hessik", -60);
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Connect(id, _computer);
        _diver.Loop.PumpUntil(Search.Connect(Search.Rows[0]));
        _diver.Bluetooth.OnConnect = _ => { };
        _ = Search.Connect(Search.Rows[1]);

        var end = _diver.Module.DisposeAsync().AsTask();
        _diver.Loop.PumpUntil(end);
        Assert.Equal("SendGracefulDisconnectAsync", _computer.Received[^1]);
        Assert.Contains("drop 2", _diver.Bluetooth.Requests);
    }

    private void Find(string id, string? name, int signal)
    {
        _diver.Bluetooth.Find(new DiscoveredDevice { Id = id, Name = name, SignalStrength = signal, ConnectionKind = ConnectionKinds.LowEnergy });
        PassMoment();
    }

    private void PassMoment() => _diver.Loop.Advance(TimeSpan.FromSeconds(0.25));
}
