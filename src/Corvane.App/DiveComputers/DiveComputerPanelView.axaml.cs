/*
 * Shows one dive computer, lets the diver connect, disconnect and download, and opens the other
 * pages through Panels. SetAgent in the base class calls Follow and then draws the page for the
 * first time; after that, events only call Update, which gathers many changes into one later
 * Refresh. Refresh makes a single DiveComputerOffer and hands it to ShowConnection, ShowDownload
 * and ShowPages, so that their buttons judge by the same state. ShowConnection has to run before
 * ShowDownload, which reads whether the connect button is visible.
 */
using Avalonia;
using Avalonia.Controls;
using Corvane.App.Shell;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Material.Icons;
using static Corvane.LogBook.DiveComputers.DiveComputerDownloadHandlerFactory;

namespace Corvane.App.DiveComputers;

/// <summary>The page of one dive computer: whether it is connected, its new dives, and the buttons that lead to its other pages.</summary>
public sealed partial class DiveComputerPanelView : DiveComputerPage
{
    /// <summary>
    /// The handlers are attached once but read Agent at the moment of the click, so they also serve
    /// a dive computer that SetAgent brings later.
    /// </summary>
    public DiveComputerPanelView()
    {
        InitializeComponent();
        CommandStatusTweeter.FifoCopyPrefix = $"SystemInfo:\n{EmailUtil.GetSystemInfoPropertiesJson()}\n";
        Help.Click += (_, _) => _ = DiveComputerDialogues.ShowAboutBluetoothPanelView();
        ConnectButton.Click += (_, _) => _ = Connect();
        CancelButton.Click += (_, _) => _ = Module.WatchDog.SendAway(Agent);
        DisconnectButton.Click += (_, _) => _ = Disconnect();
        DownloadButton.Click += (_, _) => Download();
        DivesButton.Click += (_, _) => Panels.ShowDiveLogManifest(Agent);
        FirmwareButton.Click += (_, _) => Panels.ShowFirmwareUpdate(Agent);
        QueueButton.Click += (_, _) => Panels.ShowQueue(Agent);
        MoreButton.Click += (_, _) => Panels.ShowMore(Agent);
    }

    /// <summary>
    /// The base class calls this once the new agent is set. An event added here has to be removed
    /// in Unfollow as well, or the connections and the module would go on calling a closed page.
    /// </summary>
    protected override void Follow()
    {
        base.Follow();
        Running.Follow(Agent);
        Module.Connections.onStartConnection += FollowStart;
        Module.Connections.onConnected += FollowEnd;
        Module.Connections.onFailedConnection += FollowEnd;
        Module.Connections.onDisconnected += FollowOthers;
        Module.ObstacleChanged += Update;
    }

    protected override void Unfollow()
    {
        base.Unfollow();
        Module.Connections.onStartConnection -= FollowStart;
        Module.Connections.onConnected -= FollowEnd;
        Module.Connections.onFailedConnection -= FollowEnd;
        Module.Connections.onDisconnected -= FollowOthers;
        Module.ObstacleChanged -= Update;
    }

    protected override void Refresh()
    {
        SidePanel.SetTitle(this, Agent.CustomOrDefaultName);
        Picture.Source = CVDiveComputerImageHelper.GetImageData(Agent.CachedLinkedDevice.DeviceName ?? "");
        // While another dive computer is connected, or Bluetooth has an obstacle, this one can't
        // be expected to connect without the diver's help.
        var offer = new DiveComputerOffer(Agent, canComeByItself: !Module.Connections.IsADeviceConnected && Module.Obstacle is null);
        ShowConnection(offer);
        ShowDownload(offer);
        ShowPages(offer);
        var tasks = DiveComputerTask.GetAll(Agent.DCCommandQ);
        Running.IsVisible = Agent.IsConnected && tasks.Count > 0;
        // Only the first task is shown, and the visibility check above guarantees that there is
        // one.
        if (Running.IsVisible) Running.Show(tasks[0]);
        ShowFailure(CommandStatusTweeter);
    }

    private void ShowConnection(DiveComputerOffer offer)
    {
        // Connected wins if both are true: the text then says so, and Cancel stays hidden.
        var (isConnected, isConnecting) = (Agent.IsConnected, Module.Connections.IsConnecting(Agent));
        State.Text = LocalizeHelper.Get(isConnected ? "dc_bt/connected" : isConnecting ? "dc_bt/connecting" : "profile/not_connected");
        Symbol.Kind = isConnected ? MaterialIconKind.BluetoothConnect : MaterialIconKind.Bluetooth;
        Symbol[!ForegroundProperty] = this.GetResourceObservable(isConnected ? "AccentBrush" : "QuietTextBrush").ToBinding();
        // Until the attempt has ended the button stays, but is disabled. Otherwise the second press of a double click would hit Cancel.
        (ConnectButton.IsVisible, ConnectButton.IsEnabled) = (!isConnected && (isConnecting || offer.CanConnect), !isConnecting);
        CancelButton.IsVisible = isConnecting && !isConnected;
        DisconnectButton.IsVisible = isConnected;
        Hint.IsVisible = !isConnected && !isConnecting;
        if (Hint.IsVisible) Hint.Text = string.Join('\n', Hints());
    }

    /// <summary>
    /// Goes from the strongest reason to the weakest. An obstacle, a refused automatic connection
    /// or an occupied one is told alone; otherwise up to three lines follow. A dive computer that
    /// connects by itself but is out of reach gets all three: switch on its Bluetooth, automatic
    /// connection is on, and what to do if that fails.
    /// </summary>
    private IEnumerable<string> Hints()
    {
        if (Module.Obstacle is { } obstacle)
        {
            yield return ResponseHandler.GetShortMessage(obstacle);
            yield break;
        }

        var connectsByItself = DCAgentUtil.ConnectsByItself(Agent);
        // The state is captured only when it is something other than Welcome; with Welcome the
        // checks below go on.
        if (connectsByItself && Agent.AutoConnection.State is not AutoConnectionState.Welcome and var state)
        {
            yield return LocalizeHelper.Get(state switch
            {
                AutoConnectionState.SentAway => "dc_bt/auto_connect_sent_away",
                AutoConnectionState.NeedsPin => "dc_bt/auto_connect_needs_pin",
                AutoConnectionState.Forgotten => "dc_bt/auto_connect_forgotten",
                _ => "dc_bt/auto_connect_refused",
            });
            yield break;
        }

        // The hints are read only while this dive computer is not connected, so the connected one
        // is another.
        if (connectsByItself && Module.Connections.IsADeviceConnected)
        {
            yield return LocalizeHelper.Get("dc_bt/auto_connect_waits");
            yield break;
        }

        var isInReach = Agent.BluetoothObserver.IsAgentInGivenState(DiveComputerState.Detected);
        if (!isInReach) yield return LocalizeHelper.Format("dc_bt/f_enable_dc_bluetooth_0", Agent.CustomOrDefaultName);
        if (connectsByItself) yield return LocalizeHelper.Get("dc_bt/auto_connect_is_on");
        // The dive computer may have changed its Bluetooth address, and then has to be added again.
        if (connectsByItself && !isInReach) yield return LocalizeHelper.Get("dc_bt/auto_connect_fails");
    }

    /// <summary>
    /// Takes the place of the connect button, so one of the two is always visible. With three known
    /// new dives the label ends in "(3)".
    /// </summary>
    private void ShowDownload(DiveComputerOffer offer)
    {
        var text = LocalizeHelper.Get("dc_bt/download_dives");
        DownloadButton.Content = offer.KnowsNewDives ? $"{text} ({offer.NewDives.Count})" : text;
        DownloadButton.IsVisible = !ConnectButton.IsVisible;
        DownloadButton.IsEnabled = offer.CanDownload;
    }

    private void ShowPages(DiveComputerOffer offer)
    {
        DivesButton.IsVisible = offer.Download == DownloadKind.NewDives;
        DivesButton.IsEnabled = FirmwareButton.IsEnabled = Agent.IsConnected;
        Dives.Row = Page("format_list_bulleted", "dive_list/dives");
        // An update that waits or runs is already named in the row of the queue.
        var offersUpdate = !Agent.DCCommandQ.IsUpdatingFirmware && FirmwareSupportUtil.FindUpdate(Agent, Module.Firmware) is not null;
        Firmware.Row = Page("memory", offersUpdate ? "update_firmware" : "dc_bt/firmware");
        var summary = DiveComputerTask.Summarize(Agent.DCCommandQ);
        // The summary is null when there is nothing to name, and the row then gets an empty label
        // behind a hidden button.
        QueueButton.IsVisible = Agent.IsConnected && summary is not null;
        Queue.Row = Page("tray_full", summary ?? "");
        More.Row = Page("cog_outline", "dc_bt/more");
    }

    private static SelectViewContent Page(string icon, string label) => new() { Icon = icon, Label = label, SubIcon = "chevron_right" };

    private async Task Disconnect()
    {
        // A busy dive computer keeps its connection, and the diver is told why. Otherwise the text
        // set next lasts until the following Refresh writes the real state.
        if (DiveComputerDialogues.IsDiveComputerBusy(Agent)) return;
        State.Text = LocalizeHelper.Get("common/disconnecting");
        await Module.WatchDog.SendAway(Agent);
    }

    private void Download()
    {
        // Made anew, because the state may have changed since the page was last drawn. A needed
        // connection comes first and ends this click without a download; where dives have to be
        // chosen, their list opens instead.
        var offer = new DiveComputerOffer(Agent);
        if (offer.NeedsNewConnection) _ = Connect();
        else if (offer.Download == DownloadKind.ChosenDives) Panels.ShowDiveLogManifest(Agent);
        else if (offer.CanDownload) _ = Module.Download(Agent, offer.NewDives, Module.Downloads.GetHandler(Agent, TypeOfHandler.QNF));
    }

    /// <summary>
    /// These three ignore which dive computer the event is about, since the connection of another
    /// one also changes the hints and the offer here.
    /// </summary>
    private void FollowStart(string deviceId, int connectionType) => Update();

    private void FollowEnd(ConnectToDiveComputerResult result) => Update();

    private void FollowOthers(ConnectedOneTimeDevice device, DisconnectResult reason) => Update();
}
