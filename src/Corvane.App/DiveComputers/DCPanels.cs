using Corvane.App.LegacyComputers;
using Corvane.App.Start;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Start;

namespace Corvane.App.DiveComputers;

/// <summary>
/// Opens the pages about dive computers in the side panel, one over the other: the list, one dive computer, and whatever
/// can be done with that.
/// </summary>
public sealed class DCPanels : IMenuView, IDiveComputerWindow
{
    private readonly FrameController _frameController;
    private readonly Action _import;
    private Frame? _list;
    private Frame? _addition;
    private Frame? _panel;
    private DCDeviceAgent? _agent;
    private int _currentBluetoothMode;

    /// <param name="module">The dive computers.</param>
    /// <param name="frameController">The frames of the window.</param>
    /// <param name="import">Lets the diver import dives from files, which is what remains where there is no Bluetooth.</param>
    public DCPanels(DiveComputerModule module, FrameController frameController, Action import)
    {
        (Module, _frameController, _import) = (module, frameController, import);
        module.Connections.onConnected += OpenConnectedDevicePanel;
        module.Agents.Changed += CloseForgottenPanel;
        Settings.blueToothModeChange += OnBluetoothModeChangeCallback;
    }

    public event Action? OnPanelOpen;

    public event Action? OnAddDiveComputerCancelled;

    public event Action? OnConnectionWindowDismissed
    {
        add => DiveComputerDialogues.onConnectionWindowDismissed += value;
        remove => DiveComputerDialogues.onConnectionWindowDismissed -= value;
    }

    public DiveComputerModule Module { get; }

    /// <summary>
    /// The window for older dive computers. It opens instead of these pages when the diver has chosen their Bluetooth mode.
    /// </summary>
    public IMenuView? Older { get; init; }

    /// <summary>Called before the pages open, to close whatever would cover them.</summary>
    public Action OnOpenViewsForDC { get; set; } = () => { };

    /// <summary>Makes the dive computers, and joins them to the window.</summary>
    public static DCPanels Make(MainWindow window, LogBookRooms rooms)
    {
        var (module, older) = (rooms.DiveComputers, rooms.OlderDiveComputers);
        CVDiveComputerImageHelper.Library = new ProductPictures(module.Pictures).Get;
        var panels = new DCPanels(module, window.FrameController!, () => _ = rooms.Files.BrowseForFiles())
        {
            OnOpenViewsForDC = () => window.Header.CloseMenu(),
            Older = new LegacyPanels(new(older.Manager, rooms.Profile, module.GetDiveLogs, DiveChoice.Show), () => window.HasPhoneLayout, older.Program, older.Link),
        };
        module.FollowWindow(panels);
        _ = new DCNotifier(new DiveComputerNotices(window.Toasts), module.Agents, module.Connections, module.Computers, panels.OpenPage);
        window.Activated += (_, _) => module.OnFocusChanged(true);
        window.Deactivated += (_, _) => module.OnFocusChanged(false);
        return panels;
    }

    public void Open()
    {
        OnOpenViewsForDC();
        if (IsOpen()) return;
        if (Settings.UsesOlderBluetoothWindows && Older is not null)
        {
            Older.Open();
            return;
        }

        ShowDiveComputerList();
        if (ConnectedAgents.LastOrDefault() is { } agent) ShowDiveComputerPanel(agent);
        OnPanelOpen.Raise();
    }

    /// <summary>
    /// Opens the page of the dive computer that a notice is about. If the open log book doesn't know it any more, only the list
    /// opens.
    /// </summary>
    public void OpenPage(DCDeviceAgent agent)
    {
        Open();
        if (IsListOpen && Module.Agents.GetAgentList().Contains(agent)) ShowDiveComputerPanel(agent);
    }

    /// <summary>Closes the pages. A transfer that is under way goes on.</summary>
    public void Close()
    {
        Older?.Close();
        _list?.Close();
    }

    public bool IsOpen() => IsListOpen || Older?.IsOpen() == true;

    public void ShowDiveComputerPanel(DCDeviceAgent agent)
    {
        _panel?.Close();
        _agent = agent;
        _panel = Open<DiveComputerPanelView>("FAB_Frame_Mobile_Root_DCPanel", agent);
    }

    public void ShowDiveLogManifest(DCDeviceAgent agent) => Open<DiveLogManifestPanel>("FAB_Frame_Mobile_Root_DC_ManifestList", agent);

    public void ShowQueue(DCDeviceAgent agent) => Open<DiveComputerUpcomingQueueDisplay>("FAB_Frame_Mobile_Root_DCQueue", agent);

    public void ShowFirmwareUpdate(DCDeviceAgent agent) => Open<FirmwareUpdatePanel>("FAB_Frame_Mobile_Root_DCFirmwareUpdate", agent);

    public void ShowMore(DCDeviceAgent agent) => Open<DCMorePanel>("FAB_Frame_Mobile_Root_DCMore", agent);

    /// <summary>
    /// Opens the search for another dive computer. All others are disconnected, since it needs the connection for itself.
    /// </summary>
    public void ShowAddDiveComputer()
    {
        if (Module.Connections.IsDiverWaiting || IsAnyBusy()) return;
        if (!FrameInstantiator.TryLoad<DiveComputerAddWizard>("FAB_Frame_Mobile_Root_AddComputer", out _addition, out var page)) return;
        page.Init(Module.Search, device => _ = Add(device), _import);
        _addition.OnShow += () => _ = Module.Search.Start();
        _addition.OnHide += () => _ = Module.Search.Stop();
        _addition.OnClosed += () =>
        {
            if (_addition is not null) OnAddDiveComputerCancelled.Raise();
        };
        _addition.Open();
        Module.Connections.CancelConnection();
        Module.Connections.DisconnectAllKnownDevices();
    }

    /// <summary>Lets the diver choose a picture and cut out a part of it. The answer is a PNG, or none when the diver cancels.</summary>
    public Task<byte[]?> ShowImageCapture(int width, int height) => ImageCropperTextureView.Show(_frameController, width, height);

    private bool IsListOpen => _list?.IsOpen() ?? false;

    /// <summary>
    /// The connected dive computers of the open log book. One that is receiving firmware stays connected when its log book is closed.
    /// </summary>
    private IEnumerable<DCDeviceAgent> ConnectedAgents
        => Module.Connections.ConnectedDevices.Select(computer => computer.Agent).OfType<DCDeviceAgent>().Intersect(Module.Agents.GetAgentList());

    private Frame? Open<T>(string template, DCDeviceAgent agent) where T : DiveComputerPage
    {
        if (!FrameInstantiator.TryLoad<T>(template, out var frame, out var page)) return null;
        frame.Open();
        page.SetAgent(this, agent, frame.Close);
        return frame;
    }

    private void ShowDiveComputerList()
    {
        if (!FrameInstantiator.TryLoad<DiveComputerScreenViewController>("FAB_Frame_Mobile_Root_DCList", out _list, out var page)) return;
        page.Init(this);
        _list.Open();
    }

    private async Task Add(DiscoveredDeviceModel device)
    {
        if (await Module.Search.Connect(device) is not { Agent: { } agent } || _addition is not { } addition || !addition.IsOpen()) return;
        _addition = null;
        addition.Close();
        ShowDiveComputerPanel(agent);
    }

    /// <summary>
    /// Opens the page of a dive computer that has just been connected, unless the diver is in a page opened from that of another one.
    /// </summary>
    private void OpenConnectedDevicePanel(ConnectToDiveComputerResult result)
    {
        if (!IsListOpen || _addition?.IsOpen() == true) return;
        if (ConnectedAgents.FirstOrDefault(agent => agent.ConnectedDevice == result.ConnectedDevice) is not { } agent) return;
        if (_panel?.IsOpen() != true || (_panel.IsVisible() && _agent != agent)) ShowDiveComputerPanel(agent);
    }

    /// <summary>Closes the page of a dive computer that the diver has removed, or that belongs to another account.</summary>
    private void CloseForgottenPanel()
    {
        if (_agent is not null && !Module.Agents.GetAgentList().Contains(_agent)) _panel?.Close();
    }

    private void OnBluetoothModeChangeCallback(int mode)
    {
        if (mode == _currentBluetoothMode) return;
        _currentBluetoothMode = mode;
        Older?.Close();
        if (!IsAnyBusy()) Module.Connections.DisconnectAllKnownDevices();
    }

    /// <summary>Whether disconnecting all dive computers would cut off a transfer. If so, the diver is told.</summary>
    public bool IsAnyBusy() => Module.Connections.ConnectedDevices.Any(computer => computer.Agent is { } agent && DiveComputerDialogues.IsDiveComputerBusy(agent));
}
