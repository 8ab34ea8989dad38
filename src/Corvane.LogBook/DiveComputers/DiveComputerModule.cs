using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Everything about dive computers that lives as long as the application, made in the order in which one needs the other.</summary>
/// <remarks>The connector program is started by the first search or connection.</remarks>
public sealed class DiveComputerModule : IAsyncDisposable
{
    private readonly ILocalCache _localCache;
    private readonly ProfileController _profileController;
    private readonly KnownDiveComputers _known;
    private readonly SelectionState _selection;
    private readonly DiveComputerSetup _setup;
    private BackgroundBluetoothLEScanner? _scanner;
    private Dictionary<uint, DiveLog[]>? _divesBySerialNumber;
    private BTDesktopDaemon? _btDesktopDaemon;
    private bool _hasFocus = true;

    internal DiveComputerModule(
        IDeviceConnector connector,
        IDeviceDiscoverer discoverer,
        Action<string> dropLink,
        ILocalCache localCache,
        ProfileController profileController,
        KnownDiveComputers known,
        SelectionState selection)
    {
        (_localCache, _profileController, _known, _selection) = (localCache, profileController, known, selection);
        Computers = new StoredDiveComputerController(known.Computers, known.Settings);
        Discovered = new BluetoothPersistentDeviceDiscover(discoverer);
        Agents = new DCAgentController(Computers, known.Settings, GetDiveLogs);
        Downloads = new DiveComputerDownloadHandlerFactory(localCache);
        _setup = new DiveComputerSetup(Computers, known.Settings, Agents)
        {
            AutoDownload = agent => DiveLogDownloadUtil.AutoDownloadCommandInitialize(agent, Downloads),
            WaitForKnown = () => known.AllRead,
            FirmwareUpdateCheck = agent => FirmwareSupportUtil.FirmwareUpdateCheckOnConnect(agent, Firmware),
        };
        Connections = new DeviceConnectionController(connector, dropLink, Discovered, _setup);
        WatchDog = new AgentWatchDog(Discovered, Connections, Agents);
        Search = new DiveComputerSearch(Discovered, Connections, () => _setup.KnownIds);
        Connections.onConnected += _ => SetObstacle(null);
        Connections.onFailedConnection += LearnObstacle;

        Computers.OnStoredDiveComputerAdded += _ => FollowKnownComputers();
        Computers.OnStoredDiveComputerUpdated += _ => FollowKnownComputers();
        Computers.OnStoredDiveComputerRemoved += _ => FollowKnownComputers();
        known.Imported += TakeInImported;
        profileController.SessionChanged += FollowAccount;
        localCache.Invalidated += OnDivesAdded;
        localCache.OnLoadingProgressFinished += _ => OnDatabaseLoaded();
        FollowAccount(profileController.Session);
        if (!localCache.IsLoading) OnDatabaseLoaded();
    }

    /// <summary><see cref="Obstacle"/> is another one.</summary>
    public event Action? ObstacleChanged;

    /// <summary>Why this machine reaches no dive computer at all, such as Bluetooth that is off; none while it does, as far as is known.</summary>
    public IDeviceResponse? Obstacle { get; private set; }

    /// <summary>Which dive computers the open log book knows.</summary>
    public StoredDiveComputerController Computers { get; }

    /// <summary>The agents of the known dive computers.</summary>
    public DCAgentController Agents { get; }

    /// <summary>The diver's own settings for each dive computer.</summary>
    public CustomDiveComputerService Settings => _known.Settings;

    /// <summary>The firmware that the maker offers for dive computers.</summary>
    public FirmwareCache Firmware { get; init; } = new();

    /// <summary>Pictures of the dive computers.</summary>
    public ImageLibrarySo Pictures { get; } = ImageLibrarySo.LoadShipped();

    /// <summary>What support can have written down.</summary>
    public DiveComputerLogs? Logs { get; private init; }

    /// <summary>The link to an older dive computer.</summary>
    public IBluetoothConnection? OlderLink { get; private init; }

    /// <summary>Makes a new handler for each download.</summary>
    public DiveComputerDownloadHandlerFactory Downloads { get; }

    public DeviceConnectionController Connections { get; }

    public DiveComputerSearch Search { get; }

    public BluetoothPersistentDeviceDiscover Discovered { get; }

    /// <summary>Firmware or a picture is on its way to a dive computer, which needs all of it. The account for which it was sent may be closed by now.</summary>
    public bool IsSendingFile => Connections.ConnectedDevices.Any(computer => computer.Agent?.DCCommandQ.WillCurrentCommandDisconnect() == true);

    /// <summary>Connects known dive computers by itself when they come into reach.</summary>
    public AgentWatchDog WatchDog { get; }

    /// <summary>Through the connector program, which starts with the first search or connection.</summary>
    internal static DiveComputerModule Initialize(
        ILocalCache localCache,
        ProfileController profileController,
        KnownDiveComputers known,
        SelectionState selection,
        Action<string> sessionLog,
        ConfigDataSetFetcher? cloud)
    {
        PlatformIntegration.MacModifyToEditorExecutable(BTDesktopDaemon.CVC_ConsolePath);
        var daemon = new BTDesktopDaemon(message => LogManager.Trace("DaemonError: " + message, LogManager.LOGLEVEL.ERROR));
        var logs = new DiveComputerLogs(daemon, sessionLog);
        var module = new DiveComputerModule(
            ConnectorFactory.GetDeviceConnector(daemon, requestMock: false, logs.Log),
            DiscovererFactory.GetDeviceDiscoverer(daemon, requestMock: false, logs.Log),
            daemon.DropLink,
            localCache,
            profileController,
            known,
            selection)
        {
            _btDesktopDaemon = daemon,
            Logs = logs,
            OlderLink = new DaemonBluetoothConnection(daemon, logs.Log),
            Firmware = cloud is null ? new() : new() { AskCloud = cloud.FetchFirmwareDataFromCloud },
        };
        module.Connections.Logger = logs.LogConnection;
        module.Discovered.Logger = logs.LogSearch;
        var pins = new PairingPins(module.Connections, module.FindName, answer => daemon.SendCommand(answer));
        daemon.PairingPinRequested += (_, request) => _ = pins.PinCommandRequest(request);
        daemon.PairingPinSettled += (_, deviceId) => pins.Settle(deviceId);
        SettingBluetoothAlertPromptObserver.Init();
        return module;
    }

    /// <summary>Fetches what the diver has chosen, who sees the newest dive then. Others use <see cref="DiveLogDownloadUtil"/>.</summary>
    public async Task Download(DCDeviceAgent agent, IEnumerable<ManifestRecord> records, DiveComputerDownloadHandler handler)
    {
        using var dives = new AwaitedDives(_selection, _localCache);
        await DiveLogDownloadUtil.DownloadSelectedDives(agent, records, handler);
    }

    /// <summary>Looks for news of models and firmware: when a log book has been read, and when the diver opens the window.</summary>
    public Task UpdateFWSetWithData() => CoreFirmwareHelper.UpdateFirmwareDataSets(Firmware, Computers, Pictures);

    /// <summary>Looks for known dive computers from now on, and when the diver opens the window.</summary>
    public void FollowWindow(IDiveComputerWindow window)
    {
        _scanner = new BackgroundBluetoothLEScanner(
            Discovered,
            Connections,
            window,
            () => _hasFocus && !Search.IsWatched && Agents.GetAgentList().Exists(agent => agent.CachedLinkedDevice.ConnectionType == ConnectionKinds.LowEnergy),
            TellOfRefusal);
        window.OnPanelOpen += () => _ = UpdateFWSetWithData();
    }

    /// <summary>The application got or lost the keyboard. Without it, it doesn't look for dive computers.</summary>
    public void OnFocusChanged(bool hasFocus)
    {
        _hasFocus = hasFocus;
        if (!hasFocus)
        {
            if (Discovered.IsScanning) _ = Discovered.StopScan();
            PlatformIntegration.LostFocus(WatchDog);
        }
        else if (Search.IsWatched)
        {
            _ = Search.Start();
        }
        else
        {
            _scanner?.StartBackgroundScan();
        }
    }

    /// <summary>Takes a dive computer off the line and out of the list. Its dives stay in the log book.</summary>
    public async Task Forget(DCDeviceAgent agent)
    {
        await WatchDog.SendAway(agent);
        await Computers.RemoveDiveComputer(agent.Session, agent.SerialNumber);
    }

    /// <summary>The log book's dives of one dive computer; none while it is being read.</summary>
    public IReadOnlyList<DiveLog>? GetDiveLogs(long serialNumber)
    {
        if (_localCache.IsLoading) return null;
        _divesBySerialNumber ??= _localCache.GetDiveLogList().GroupBy(DiveLogSerialNumberUtil.GetSerialNumber).ToDictionary(dives => dives.Key, dives => dives.ToArray());
        return _divesBySerialNumber.GetValueOrDefault((uint)serialNumber) ?? [];
    }

    /// <summary>Dive computers are told when the application goes: some would keep the line for it. They get two seconds, the connector one more.</summary>
    public async ValueTask DisposeAsync()
    {
        SettingBluetoothAlertPromptObserver.End();
        WatchDog.Stop();
        if (Discovered.IsScanning) _ = Discovered.StopScan();
        Connections.CancelConnection();
        await Connections.DisconnectAllKnownDevicesAsync();
        Connections.Dispose();
        if (_btDesktopDaemon is not null) await _btDesktopDaemon.DisposeAsync();
    }

    private void FollowAccount(AccountSession? session)
    {
        if (Agents.FollowSession(session)) return;
        Connections.LetGoOfAll();
        FollowKnownComputers();
    }

    /// <summary>
    /// Nobody asked for this search: its failure is told once, until one works again. That the machine has no Bluetooth at
    /// all stands in the list of dive computers, for whoever opens it.
    /// </summary>
    private void TellOfRefusal(ScanForDevicesResult result)
    {
        var wasTold = result.ErrorCode == Obstacle?.ErrorCode;
        SetObstacle(result.Success ? null : result);
        if (wasTold || result.ErrorCode == LinkStatusCode.NO_BLUETOOTH_RADIO || ResponseHandler.GetErrorPopup(result) is not { } popup) return;
        var text = result.ErrorCode == ConnectDeviceResult.BLUETOOTH_NOT_ENABLED ? LocalizeHelper.Get("dc_bt/bluetooth_is_turned_off") : ResponseHandler.GetShortMessage(result);
        MachinePorts.Toasts.Show(DisplayText.Escape(text), ToastKind.Error, onClick: () => _ = popup());
    }

    /// <summary>There may be no search that would tell it: only dive computers with Bluetooth Low Energy are looked for.</summary>
    private void LearnObstacle(ConnectToDiveComputerResult result)
    {
        if (result.HasNoBluetooth) SetObstacle(result);
        else if (result.Exception is not OperationCanceledException) SetObstacle(null);
    }

    private void SetObstacle(IDeviceResponse? obstacle)
    {
        Obstacle = obstacle;
        ObstacleChanged.Raise();
    }

    private string FindName(string deviceId) => Agents.GetModelByDeviceId(deviceId)?.CustomOrDefaultName ?? Discovered.GetDevice(deviceId)?.Name ?? "";

    private void FollowKnownComputers()
    {
        WatchDog.UpdateDeviceList();
        _scanner?.RefreshScan();
    }

    private void TakeInImported()
    {
        Agents.PreloadDCAgents();
        FollowKnownComputers();
    }

    /// <summary>The cache tells this, too, when there is no log book any more.</summary>
    private async void OnDatabaseLoaded()
    {
        if (_profileController.Session is not { Cancellation.IsCancellationRequested: false } session) return;
        _ = CustomDiveComputerService.DBRecordUpdates(session, Computers, _known.Settings);
        Agents.PreloadDCAgents();
        // The diver sees the log book first.
        await MachinePorts.MainLoop.EndOfFrame();
        FollowKnownComputers();
        await UpdateFWSetWithData();
    }

    private void OnDivesAdded(object? sender, InvalidateEvent e)
    {
        _divesBySerialNumber = null;
        foreach (var agent in Agents.GetAgentList()) agent.CacheInterface.TellOfNewDives();
    }
}
