using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveComputers;
using Corvane.App.Start;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveComputers;

/// <summary>The pages about one dive computer, which is simulated.</summary>
public sealed class DiveComputerPagesTests : IDisposable
{
    private const uint Talvin = 0x31F4A82C;

    private readonly DiverAtWindow _diver = new(SampleDives.Daily(30).Select(LogFile.Of));

    private DCDeviceAgent Agent => _diver.Connections.Diver.Module.Agents.GetBySerialNumber(Talvin)!;

    public void Dispose() => _diver.Dispose();

    [AvaloniaFact]
    public void One_button_fetches_all_new_dives_and_counts_them_down()
    {
        _diver.Panels.Open();
        _diver.Connections.Connect(Talvin);
        // It shows itself.
        Assert.Equal(("Talvin", "Download dives (30)"), (_diver.Page, _diver.Find<Button>("DownloadButton").Content));
        _diver.Click("DownloadButton");
        Assert.Contains("Remaining dives: ", _diver.Find<SelectViewLabelValue>("Queue").Row!.Label);
        _diver.WaitUntil(() => _diver.Connections.Diver.Cache.GetDiveLogList().Count == 30 && !Agent.DCCommandQ.IsOngoing());
        Assert.Equal("Download dives (0)", _diver.Find<Button>("DownloadButton").Content);
        Assert.False(_diver.Find<Button>("DownloadButton").IsEnabled);
    }

    [AvaloniaFact]
    public void Chosen_dives_are_fetched_from_the_list_by_keyboard()
    {
        Open("DivesButton");
        _diver.Find<TextBox>("FilterBox").Focus();
        _diver.Window.KeyTextInput("#2");
        _diver.Window.Press(Key.Down, Key.Down, Key.Space, Key.Down, Key.Space);
        Assert.Equal("Download dives (2)", _diver.Find<Button>("DownloadButton").Content);
        _diver.Click("DownloadButton");
        _diver.WaitUntil(() => !Agent.DCCommandQ.IsOngoing());
        Assert.Equal([28, 29], _diver.Connections.Diver.Cache.GetDiveLogList().Select(dive => dive.DiveLogHeader.DiveNumber).Order());
    }

    [AvaloniaTheory]
    [InlineData(null, "CommandStatusTweeter")]
    [InlineData("DivesButton", "Failure")]
    public void What_a_download_left_out_is_forgotten_when_the_next_one_begins(string? page, string line)
    {
        Open(page);
        Agent.ConnectionRelay.ReportDiveComputerResponse(new DownloadResponse { ErrorCode = 49, ExplainsItself = true, ErrorMessage = "#63 is missing." });
        var status = _diver.Find<SimpleTweet>(line);
        Dispatcher.UIThread.RunJobs();
        Assert.True(status.IsVisible);
        // From the list of the dives, which is another page.
        _ = Agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => { });
        Dispatcher.UIThread.RunJobs();
        Assert.False(status.IsVisible);
    }

    [AvaloniaFact]
    public void How_far_a_dive_is_can_be_read_in_the_list()
    {
        Open("DivesButton");
        var running = new TaskCompletionSource();
        Agent.DownloadsManagement.Add($"{Agent.ManifestCache[0].StartTime}", isDiagnostic: false);
        _ = Agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => running.Task);
        Agent.ConnectionRelay.SetTransferProgress(60, 90);
        _diver.Settle();
        var state = _diver.Window.GetVisualDescendants().OfType<TextBlock>().Single(text => text.Text == "Downloading 100%");
        Assert.DoesNotContain(state.TextLayout.TextLines, line => line.HasCollapsed);
        running.SetResult();
    }

    [AvaloniaFact]
    public void What_waits_can_be_cancelled_and_the_page_closes_when_all_is_done()
    {
        Open(null);
        var running = new TaskCompletionSource();
        _ = Agent.DCCommandQ.AddToQueue(CommandEvent.UPLOAD_STARTUP_TEXT, () => running.Task);
        var waiting = Agent.DCCommandQ.AddToQueue(CommandEvent.ENABLE_AI, () => { });
        _diver.Click("QueueButton");
        Assert.Equal("Queue", _diver.Page);
        _diver.Window.Click(_diver.Find<StackPanel>("Waiting").GetVisualDescendants().OfType<Button>().Single());
        Assert.Equal(CommandEnd.Dropped, _diver.Connections.Diver.Loop.PumpUntil(waiting));
        running.SetResult();
        Assert.Equal("Talvin", _diver.Page);
    }

    [AvaloniaFact]
    public void A_dive_computer_that_is_busy_is_not_cut_off()
    {
        Open(null);
        var running = new TaskCompletionSource();
        _ = Agent.DCCommandQ.AddToQueue(CommandEvent.UPLOAD_FIRMWARE, () => running.Task);
        _diver.Click("DisconnectButton");
        _diver.Panels.ShowAddDiveComputer();
        Settings.BluetoothUiMode = 1;
        Assert.Equal(("Talvin", true), (_diver.Page, Agent.IsConnected));
        Assert.Equal(3, _diver.Connections.Diver.Ports.Alerts.Count(alert => alert.Text == "dc_bt/dc_busy"));
        running.SetResult();
        _diver.Click("DisconnectButton");
        _diver.WaitUntil(() => !Agent.IsConnected);
    }

    /// <summary>It connects by itself, but not now.</summary>
    [AvaloniaFact]
    public void A_dive_computer_that_was_disconnected_comes_back_when_the_diver_says_so()
    {
        Open(null);
        _diver.Click("DisconnectButton");
        _diver.WaitUntil(() => !Agent.IsConnected);
        Assert.StartsWith("You have disconnected it.", _diver.Find<TextBlock>("Hint").Text, StringComparison.Ordinal);
        _diver.Click("ConnectButton");
        _diver.WaitUntil(() => Agent.IsConnected);
    }

    /// <summary>The other one hangs up first. Then this one could be connected by itself.</summary>
    [AvaloniaFact]
    public void A_double_click_on_Connect_does_not_cancel_when_another_dive_computer_is_connected()
    {
        Open(null);
        var (diver, connections) = (_diver.Connections.Diver, _diver.Connections.Diver.Module.Connections);
        diver.Loop.PumpUntil(connections.Disconnect(Agent));
        diver.Connect(PlayedCommunicator.Create());
        _diver.Panels.ShowDiveComputerPanel(Agent);
        diver.Bluetooth.OnConnect = _ => { };
        var button = _diver.Find<Button>("ConnectButton");
        var place = button.TranslatePoint(new Rect(button.Bounds.Size).Center, _diver.Window)!.Value;
        for (var i = 0; i < 2; i++)
        {
            _diver.Window.MouseDown(place, MouseButton.Left);
            _diver.Window.MouseUp(place, MouseButton.Left);
            _diver.WaitUntil(() => !connections.IsADeviceConnected);
        }

        Assert.True(connections.IsDiverWaiting);
        Assert.Equal("Connecting", _diver.Find<TextBlock>("State").Text);
        _diver.Click("CancelButton");
        _diver.WaitUntil(() => !connections.IsAttemptingConnection);
        Assert.True(_diver.Find<Button>("ConnectButton").IsEnabled);
    }

    [AvaloniaFact]
    public void While_this_machines_Bluetooth_is_off_the_page_says_that_and_Connect_tries_again()
    {
        Open(null);
        var (diver, bluetooth) = (_diver.Connections.Diver, _diver.Connections.Diver.Bluetooth);
        diver.Loop.PumpUntil(diver.Module.Connections.Disconnect(Agent));
        var connect = bluetooth.OnConnect;
        bluetooth.Scan = () => new() { ErrorCode = ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, ErrorMessage = "It is off." };
        bluetooth.OnConnect = id => bluetooth.Refuse(id, ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, "It is off.");
        diver.Module.FollowWindow(_diver.Panels);
        diver.Module.OnFocusChanged(true);
        Assert.Equal("It is off.", _diver.Find<TextBlock>("Hint").Text);
        _diver.Click("ConnectButton");
        Assert.Equal("dc_bt/bluetooth_is_turned_off", Assert.Single(diver.Ports.Alerts).Title);
        Assert.DoesNotContain(_diver.Window.GetVisualDescendants().OfType<SimpleTweet>(), line => line.IsEffectivelyVisible);

        (bluetooth.Scan, bluetooth.OnConnect) = (() => new() { Success = true }, connect);
        _diver.Click("ConnectButton");
        _diver.WaitUntil(() => Agent.IsConnected);
        diver.Loop.PumpUntil(diver.Module.Connections.Disconnect(Agent));
        Assert.DoesNotContain("It is off.", _diver.Find<TextBlock>("Hint").Text, StringComparison.Ordinal);
    }

    [AvaloniaFact]
    public void A_list_of_dives_that_could_not_be_read_is_read_on_a_new_connection()
    {
        var computer = PlayedCommunicator.Create();
        computer.Refuse<byte[]>(nameof(IDeviceCommunicator.GetManifestAsync), 10);
        _diver.Panels.Open();
        _diver.Connections.Diver.Connect(computer);
        Assert.Equal("Download dives", _diver.Find<Button>("DownloadButton").Content);
        Assert.True(_diver.Find<SimpleTweet>("CommandStatusTweeter").IsVisible);

        computer.Answer(nameof(IDeviceCommunicator.GetManifestAsync), Array.Empty<byte>());
        _diver.Click("DownloadButton");
        _diver.WaitUntil(() => _diver.Find<Button>("DownloadButton").Content is "Download dives (0)");
        Assert.Contains(nameof(IDeviceCommunicator.SendGracefulDisconnectAsync), computer.Received);
    }

    [AvaloniaFact]
    public void A_dive_computer_is_renamed_and_forgotten()
    {
        Open("MoreButton");
        _diver.Connections.Diver.Ports.Type = _ => Task.FromResult<string?>("Old faithful");
        _diver.Click("ChangeDiveComputerNameButton");
        Assert.Equal("Old faithful", Agent.CustomOrDefaultName);
        _diver.Connections.Diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Click("Forget");
        _diver.WaitUntil(() => _diver.Page == "Dive computers");
        Assert.Empty(_diver.Connections.Diver.Module.Agents.GetAgentList());
        Assert.False(_diver.Connections.Diver.Module.Connections.IsADeviceConnected);
    }

    [AvaloniaFact]
    public void It_can_bring_its_new_dives_by_itself_or_be_left_alone()
    {
        Open("MoreButton");
        _diver.Click("AutoDownload");
        Assert.Equal((1, 1), (Agent.CustomDiveComputer.AutoConnect, Agent.CustomDiveComputer.AutoDownload));
        _diver.Click("AutoDownload");
        Assert.Equal((1, 0), (Agent.CustomDiveComputer.AutoConnect, Agent.CustomDiveComputer.AutoDownload));
        _diver.Click("AutoConnect");
        Assert.Equal(0, Agent.CustomDiveComputer.AutoConnect);
    }

    /// <summary>Whose dive computer it is decides who sees it, also while it is still being sent its firmware.</summary>
    [AvaloniaTheory]
    [InlineData(false)]
    [InlineData(true)]
    public void Another_account_sees_nothing_of_it(bool isSending)
    {
        Open("MoreButton");
        var (agent, running) = (Agent, new TaskCompletionSource());
        if (isSending) _ = agent.DCCommandQ.QueueFinalAction(CommandEvent.UPLOAD_FIRMWARE, () => running.Task);
        _diver.Connections.Diver.OpenAccount("bruno");
        Assert.Equal(("Dive computers", isSending), (_diver.Page, agent.IsConnected));
        _diver.Panels.Close();
        _diver.Panels.Open();
        Assert.Equal("Dive computers", _diver.Page);
        Assert.True(_diver.Find<TextBlock>("Invitation").IsVisible);
        running.SetResult();
    }

    [AvaloniaFact]
    public void Dives_that_are_taken_off_the_list_go_at_once()
    {
        Open("DivesButton");
        _diver.Click("AdvancedOptionsButton");
        _diver.Click("SelectAllButton");
        Assert.Equal("Download dives (30)", _diver.Find<Button>("DownloadButton").Content);
        _diver.Click("DeleteFromManifest");
        Assert.Equal(2, _diver.Find<ListBox>("List").ItemCount);
    }

    [AvaloniaFact]
    public void What_comes_and_goes_moves_no_line()
    {
        Open(null);
        var more = _diver.Find<Button>("MoreButton").Bounds;
        var running = new TaskCompletionSource();
        _ = Agent.DCCommandQ.AddToQueue(CommandEvent.DOWNLOAD_LOG, () => running.Task);
        Agent.ConnectionRelay.ReportDiveComputerResponse(new DownloadResponse { ErrorCode = 49, ExplainsItself = true, ErrorMessage = "#63 is missing." });
        Assert.True(_diver.Find<SimpleTweet>("CommandStatusTweeter").IsVisible && _diver.Find<RunningTaskBar>("Running").IsVisible);
        Assert.Equal(more, _diver.Find<Button>("MoreButton").Bounds);
        running.SetResult();
    }

    [AvaloniaFact]
    public void A_page_that_opens_by_itself_leaves_the_keyboard_to_who_types()
    {
        _diver.Panels.Open();
        var note = new TextBox();
        _diver.Window.FindControl<Panel>("Frames")!.Children.Add(note);
        _diver.Settle();
        note.Focus();
        _diver.Connections.Connect(Talvin);
        Assert.Equal(("Talvin", true), (_diver.Page, note.IsFocused));
    }

    [AvaloniaTheory]
    [InlineData("FirmwareUpdateButton")]
    [InlineData("SetFirmwareLanguageButton")]
    public void Without_a_network_nobody_says_that_there_is_no_firmware(string button)
    {
        Open("FirmwareButton");
        _diver.Click(button);
        _diver.WaitUntil(() => _diver.Connections.Diver.Ports.Alerts.Count > 0);
        Assert.Equal("dc_bt/could_not_fetch_updates", Assert.Single(_diver.Connections.Diver.Ports.Alerts).Text);
        Assert.Equal(LocalizeHelper.Get("dc_bt/could_not_fetch_updates"), _diver.Find<TextBlock>("Offer").Text);
        Assert.True(_diver.Find<Button>(button).IsEffectivelyEnabled);
    }

    /// <summary>For people to look at.</summary>
    [AvaloniaTheory]
    [InlineData(1280, 720, 0.65f)]
    [InlineData(640, 400, 0.65f)]
    [InlineData(1024, 600, 0.4f)]
    [InlineData(1920, 1080, 5f)]
    public void Pictures_of_all_pages(double width, double height, float textSize)
    {
        (_diver.Window.Width, _diver.Window.Height) = (width, height);
        using var watchDog = new ApplicationWatchDog(_diver.Window, _diver.Window.FindControl<LayoutTransformControl>("ScaledContent")!, () => _diver.Window.LeastSize);
        DPISettings.SetPreNormalizedScreenDPI(textSize);
        _diver.Panels.Open();
        Save("none");
        _diver.Connections.Connect(Talvin);
        Save("one");
        foreach (var page in new[] { "DivesButton", "FirmwareButton", "MoreButton" })
        {
            _diver.Click(page);
            Save(page);
            _diver.Window.Press(Key.Escape);
        }

        var running = new TaskCompletionSource();
        foreach (var id in new[] { CommandEvent.DOWNLOAD_LOG, CommandEvent.DOWNLOAD_LOG, CommandEvent.UPLOAD_STARTUP_TEXT, CommandEvent.ENABLE_AI })
            _ = Agent.DCCommandQ.AddToQueue(id, () => running.Task);
        Agent.ConnectionRelay.SetTransferProgress(30, 120);
        Save("busy");
        _diver.Click("QueueButton");
        Save("queue");
        running.SetResult();
        _diver.Settle();

        _diver.Connections.Diver.Loop.PumpUntil(_diver.Connections.Diver.Module.Connections.Disconnect(Agent));
        Save("not-connected");
        _diver.Window.Press(Key.Escape);
        Save("list");

        void Save(string page)
        {
            _diver.Settle();
            Picture.Save(_diver.Window, FormattableString.Invariant($"dive-computer-{page}-{width}-{textSize}"));
        }
    }

    private void Open(string? page)
    {
        _diver.Panels.Open();
        _diver.Connections.Connect(Talvin);
        if (page is not null) _diver.Click(page);
    }
}
