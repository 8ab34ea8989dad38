using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveComputers;

public sealed class AgentWatchDogTests : IDiveComputerWindow, IIntents, IDisposable
{
    private readonly DiverWithComputers _diver = new();
    private readonly PlayedCommunicator _computer = PlayedCommunicator.Create("1");
    private readonly DCDeviceAgent _agent;
    private readonly List<string> _background = [];

    /// <summary>A known dive computer that went away a while ago, and a search for it.</summary>
    public AgentWatchDogTests()
    {
        _diver.Module.FollowWindow(this);
        _agent = _diver.Connect(_computer);
        _computer.HangUp();
        _diver.Loop.Advance(TimeSpan.FromSeconds(6));
        _diver.Bluetooth.Requests.Clear();
    }

    event Action? IDiveComputerWindow.OnPanelOpen { add { } remove { } }

    event Action? IDiveComputerWindow.OnAddDiveComputerCancelled { add { } remove { } }

    event Action? IDiveComputerWindow.OnConnectionWindowDismissed { add { } remove { } }

    private int Connections => _diver.Bluetooth.Requests.Count(request => request == "connect AA");

    Intent? IIntents.Starting => null;

    Stream IIntents.Open(Uri data) => Stream.Null;

    void IIntents.Broadcast(Intent intent) => _background.Add($"{intent.Component!.Value.Class.Split('.')[^1]}: {intent.Extras["data"]}");

    public void Dispose()
    {
        MachinePorts.Intents = new NoIntents();
        _diver.Dispose();
    }

    [Fact]
    public void A_known_computer_in_reach_is_connected_by_itself_once()
    {
        See();
        Assert.Equal(DiveComputerState.Detected, _agent.BluetoothObserver.GetDetectionState());
        _diver.Loop.Advance(TimeSpan.FromSeconds(2));
        See();
        Assert.Equal(0, Connections);
        _diver.Loop.Advance(TimeSpan.FromSeconds(1.5));
        _diver.Loop.PumpUntil(() => _agent.IsConnected);
        See();
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal((1, DiveComputerState.Connected), (Connections, _agent.BluetoothObserver.GetDetectionState()));

        // It is left alone for a while after it has gone.
        _computer.HangUp();
        _diver.Loop.PumpAll();
        See();
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal(1, Connections);
        _diver.Loop.Advance(TimeSpan.FromSeconds(1.5));
        See();
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal(2, Connections);
    }

    /// <summary>Its dives may have been on the line.</summary>
    [Fact]
    public void One_whose_link_broke_comes_back_before_another_one_takes_its_place()
    {
        var other = PlayedCommunicator.Create("2");
        _diver.Connect(other, "BB");
        other.HangUp();
        _diver.Connect(_computer);
        _computer.HangUp();
        _diver.Bluetooth.Requests.Clear();
        for (var second = 0; second < 10; second++)
        {
            See(id: "BB");
            _diver.Loop.Advance(TimeSpan.FromSeconds(1));
        }

        Assert.DoesNotContain("connect BB", _diver.Bluetooth.Requests);
        See();
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.True(_agent.IsConnected);
        _computer.HangUp();
        _diver.Loop.Advance(TimeSpan.FromSeconds(26));
        See(id: "BB");
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Contains("connect BB", _diver.Bluetooth.Requests);
    }

    [Theory]
    [InlineData(134, AutoConnectionState.Refuses)]
    [InlineData(LinkStatusCode.PAIR_LOST, AutoConnectionState.Forgotten)]
    public void One_that_refuses_is_tried_ever_less_often_until_it_works(int code, AutoConnectionState state)
    {
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, code);
        Assert.Equal([3, 16, 39, 82], ConnectionsSeenFor(seconds: 100));
        Assert.True(new DiveComputerOffer(_agent).CanConnect);
        // The diver turns it off and on. What it has forgotten it doesn't know after that.
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, 134);
        _diver.Loop.Advance(TimeSpan.FromSeconds(26));
        Assert.Equal([3], ConnectionsSeenFor(seconds: 60));
        Assert.Equal(state, _agent.AutoConnection.State);

        _diver.Connect(_computer);
        _computer.HangUp();
        _diver.Loop.Advance(TimeSpan.FromSeconds(6));
        Assert.Equal([3], ConnectionsSeenFor(seconds: 8));
    }

    [Theory]
    [InlineData(ConnectDeviceResult.BLUETOOTH_NOT_ENABLED)]
    [InlineData(LinkStatusCode.NO_BLUETOOTH_RADIO)]
    [InlineData(LinkStatusCode.CONNECTOR_UNABLE_TO_LAUNCH)]
    public void That_this_machine_has_no_Bluetooth_is_not_held_against_the_dive_computer(int code)
    {
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, code);
        _diver.Loop.PumpUntil(_diver.Module.Connections.ConnectByDeviceFallbackWithModel(_agent));
        Assert.Equal((code, AutoConnectionState.Welcome), (_diver.Module.Obstacle?.ErrorCode, _agent.AutoConnection.State));
        _diver.Connect(_computer);
        Assert.Null(_diver.Module.Obstacle);
    }

    /// <summary>Each attempt would make it show a PIN.</summary>
    [Theory]
    [InlineData(null)]
    [InlineData("1111")]
    public void One_whose_PIN_the_diver_has_not_given_is_left_alone_until_they_connect_it(string? typed)
    {
        _diver.Ports.Type = _ => Task.FromResult(typed);
        _diver.Bluetooth.OnConnect = _ => { };
        _ = _diver.Module.Connections.ConnectByDeviceFallbackWithModel(_agent);
        _diver.Loop.PumpUntil(new PairingPins(_diver.Module.Connections, _ => "", _ => _diver.Bluetooth.Refuse("AA", 160)).PinCommandRequest(new PinCommand { DeviceID = "AA" }));
        _diver.Loop.PumpUntil(() => !_diver.Module.Connections.IsAttemptingConnection);
        Assert.Empty(ConnectionsSeenFor(seconds: 60));

        // Whatever else fails, it still has to be paired.
        _diver.Bluetooth.OnConnect = id => _diver.Bluetooth.Refuse(id, 134);
        _diver.Loop.PumpUntil(_diver.Module.Connections.ConnectByDeviceFallbackWithModel(_agent));
        Assert.Empty(ConnectionsSeenFor(seconds: 60));
        Assert.Equal(AutoConnectionState.NeedsPin, _agent.AutoConnection.State);
    }

    /// <summary>It goes on telling that it is there, or it may just have been out of the application's hearing.</summary>
    [Fact]
    public void One_that_the_diver_has_disconnected_is_left_alone_until_it_has_been_out_of_reach()
    {
        _diver.Connect(_computer);
        _diver.Loop.PumpUntil(_diver.Module.WatchDog.SendAway(_agent));
        Assert.Equal((false, true), (_agent.IsConnected, new DiveComputerOffer(_agent).CanConnect));
        Assert.Empty(ConnectionsSeenFor(seconds: 60));
        _diver.Module.OnFocusChanged(false);
        _diver.Loop.Advance(TimeSpan.FromMinutes(10));
        _diver.Module.OnFocusChanged(true);
        Assert.Empty(ConnectionsSeenFor(seconds: 8));

        _diver.Loop.Advance(TimeSpan.FromSeconds(25));
        Assert.Equal([3], ConnectionsSeenFor(seconds: 8));
    }

    [Fact]
    public void One_that_the_diver_removes_while_it_is_being_connected_leaves_nothing_behind()
    {
        var answer = new TaskCompletionSource<DeviceResponse<string>>();
        _computer.Answers["GetFWIDCodeAsync"] = () => answer.Task;
        See();
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.True(_diver.Module.Connections.IsAttemptingConnection);
        var forgotten = _diver.Module.Forget(_agent);
        answer.SetResult(new() { Success = true, Data = "02-0A" });
        _diver.Loop.PumpUntil(forgotten);
        _diver.Loop.PumpUntil(() => !_diver.Module.Connections.IsAttemptingConnection);
        Assert.False(_diver.Module.Connections.IsADeviceConnected);
        Assert.Empty(_diver.Module.Computers.GetCachedLinkedDevices());
    }

    [Theory]
    [InlineData("the diver doesn't want it")]
    [InlineData("no signal")]
    [InlineData("another connection is coming about")]
    [InlineData("the diver looks for another one")]
    [InlineData("the diver begins to look for another one")]
    [InlineData("the older windows")]
    [InlineData("it was forgotten")]
    [InlineData("the account was closed")]
    public void It_stays_alone_when(string reason)
    {
        switch (reason)
        {
            case "the diver doesn't want it":
                _agent.CustomDiveComputer.AutoConnect = 0;
                break;
            case "the diver looks for another one":
                _diver.Loop.PumpUntil(_diver.Module.Search.Start());
                break;
            case "the older windows":
                Settings.BluetoothUiMode = 1;
                break;
        }

        See(signal: reason == "no signal" ? 0 : -60);
        switch (reason)
        {
            case "another connection is coming about":
                _diver.Bluetooth.OnConnect = _ => { };
                _diver.Module.Connections.Connect("BB", "Talvin", ConnectionKinds.LowEnergy);
                break;
            case "the diver begins to look for another one":
                _diver.Loop.PumpUntil(_diver.Module.Search.Start());
                break;
            case "it was forgotten":
                _diver.Loop.PumpUntil(_diver.Module.Computers.RemoveDiveComputer(_diver.Session, 1));
                break;
            case "the account was closed":
                _diver.Loop.PumpUntil(_diver.Profile.CloseAsync());
                break;
        }

        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal(0, Connections);
    }

    [Fact]
    public void The_divers_own_request_goes_before_an_automatic_one()
    {
        _diver.Bluetooth.OnConnect = _ => { };
        See();
        _diver.Loop.Advance(TimeSpan.FromSeconds(4));
        Assert.Equal((1, false), (Connections, _diver.Module.Connections.IsDiverWaiting));
        var other = _diver.Connect(PlayedCommunicator.Create("2"), "BB");
        Assert.True(other.IsConnected);
        Assert.Contains("drop AA", _diver.Bluetooth.Requests);
        Assert.False(_diver.Module.Connections.IsAttemptingConnection);
        // It has not refused.
        Assert.Equal(AutoConnectionState.Welcome, _agent.AutoConnection.State);
    }

    /// <summary>The search is tried again and again.</summary>
    [Fact]
    public void That_Bluetooth_is_off_is_told_once_until_it_has_been_on()
    {
        foreach (var isOn in new[] { false, true, false })
        {
            _diver.Bluetooth.Scan = () => isOn ? new() { Success = true } : new() { ErrorCode = ConnectDeviceResult.BLUETOOTH_NOT_ENABLED };
            _diver.Bluetooth.FinishScan();
            _diver.Loop.Advance(TimeSpan.FromMinutes(2));
        }

        var text = LocalizeHelper.Get("dc_bt/bluetooth_is_turned_off");
        Assert.Equal([text, text], _diver.Ports.Notices.Select(notice => notice.Text));
    }

    [Fact]
    public void Without_the_keyboard_there_is_no_search_and_with_it_the_divers_own_goes_on()
    {
        _diver.Module.OnFocusChanged(false);
        _diver.Module.OnFocusChanged(true);
        _diver.Loop.PumpAll();
        Assert.Equal(["stop", "scan 5"], _diver.Bluetooth.Requests);
        _diver.Loop.PumpUntil(_diver.Module.Search.Start());
        _diver.Module.OnFocusChanged(false);
        _diver.Module.OnFocusChanged(true);
        _diver.Loop.PumpAll();
        Assert.Equal(["scan 4", "stop", "scan 4"], _diver.Bluetooth.Requests[^3..]);
    }

    [Fact]
    public void Where_dives_come_in_the_background_it_is_told_from_which_one_on()
    {
        MachinePorts.Intents = this;
        _diver.Module.OnFocusChanged(false);
        Assert.Equal(["BackgroundReceiver: start"], _background);

        _background.Clear();
        _diver.Loop.PumpUntil(DiveComputerCustomize.BackgroundDownloadStatusChange(1, _agent, _diver.Module.Settings));
        _diver.Module.OnFocusChanged(false);
        _diver.Loop.PumpUntil(DiveComputerCustomize.BackgroundDownloadStatusChange(0, _agent, _diver.Module.Settings));
        _diver.Module.OnFocusChanged(false);
        Assert.Equal(["BackgroundReceiver: set|AA|0", "BackgroundReceiver: start", "BackgroundReceiver: remove|AA", "BackgroundReceiver: start"], _background);
    }

    /// <summary>The seconds at which the dive computer, which is in reach all the time, is being connected.</summary>
    private List<int> ConnectionsSeenFor(int seconds)
    {
        List<int> times = [];
        for (var second = 1; second <= seconds; second++)
        {
            var before = Connections;
            See();
            _diver.Loop.Advance(TimeSpan.FromSeconds(1));
            if (Connections > before) times.Add(second);
        }

        return times;
    }

    private void See(int signal = -60, string id = "AA")
    {
        _diver.Bluetooth.Find(new DiscoveredDevice { Id = id, Name = "Lorrin", SignalStrength = signal, ConnectionKind = ConnectionKinds.LowEnergy });
        _diver.Loop.PumpAll();
    }
}
