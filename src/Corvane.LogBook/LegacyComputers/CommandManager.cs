using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// Speaks with one older dive computer: finds out who it is, sets its clock, and fetches its dives into the log book. What
/// is asked of it waits until it has answered what was asked before.
/// </summary>
/// <remarks>For the main thread. There is one, which works with the connector of the window that was opened last.</remarks>
public sealed partial class CommandManager : ICommandManager, IAsyncDisposable
{
    private static readonly TimeSpan DISCONNECT_DELAY = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan TimeForError = TimeSpan.FromSeconds(0.5);
    private static readonly TimeSpan KEEP_ALIVE_TIME = TimeSpan.FromSeconds(4);

    private readonly ILocalCache _localCache;
    private readonly ProfileController _profileController;
    private readonly SelectionState _selection;
    private readonly Turns _turns = new();

    private ITransferStateMachine? _connector;

    /// <summary>None while no dive computer is connected.</summary>
    private OlderConnection? _connection;

    /// <summary>The command whose answer is awaited.</summary>
    private ConnectorCommand? _asked;
    private TaskCompletionSource<CommandCompleteEventArgs> _answer = new();

    /// <summary>The number of commands that the diver waits for.</summary>
    private int _running;

    /// <summary>When the diver was last told of an error.</summary>
    private long _lastError;

    /// <summary>Ends when the last farewell has been said. Nothing is connected before.</summary>
    private Task _farewell = Task.CompletedTask;

    /// <summary>What the diver wants to be connected, until they disconnect.</summary>
    private Action<IDiveComputerConnector>? _wish;

    public CommandManager(ILocalCache localCache, ProfileController profileController, SelectionState selection)
    {
        (_localCache, _profileController, _selection) = (localCache, profileController, selection);
        profileController.SessionChanged += FollowSession;
    }

    /// <summary>Bluetooth could not be started.</summary>
    public event Action? OnFailedInitialization;

    /// <summary>The dive computer is known and its clock set: now it can be asked for more.</summary>
    public event Action<DiveComputer>? OnConnectionFinalized;

    /// <summary>
    /// Its list of dives, in its order. Dives or diagnostics can be chosen from it for <see cref="DownloadAllDiveLogs"/>. A whole
    /// list is kept already, from which the next one goes on.
    /// </summary>
    public event Action<IReadOnlyList<ManifestRecord>>? OnManifestDownloadComplete;

    /// <summary>Comes once for each download, however it ends, and for a list of dives that could not be read.</summary>
    public event Action<DownloadEnd>? OnDivesDownloaded;

    /// <summary>The dive computer has taken its firmware or start-up picture, and is disconnected.</summary>
    public event Action? OnFirmwareUpdated;

    /// <summary>Comes once for each connection, whoever ended it.</summary>
    public event Action? OnDisconnect;

    /// <summary>The one that is connected, or was last. Before the first it is a blank record.</summary>
    public DiveComputer CurrentDiveComputer { get; private set; } = new();

    public PairedDiveComputers PairedDiveComputers { get; } = new();

    public bool IsConnected => _connection is not null;

    /// <summary>Firmware or a picture is on its way to the dive computer, which needs all of it: ask before anything ends the connection.</summary>
    public bool IsSendingFile => _asked is DownloadCommand;

    /// <summary>For a window that opens. The former connector is disconnected and heard no more.</summary>
    public void UseConnector(ITransferStateMachine connector)
    {
        if (connector == _connector) return;
        if (_connector is not null) Detach(_connector);
        _connector = connector;
        connector.OnBluetoothFailedInitialization += TellNoBluetooth;
        connector.DeviceConnected += BeginConnection;
        connector.DeviceDisconnected += EndConnection;
        connector.Info += NoteStatus;
        connector.Error += NoteError;
        connector.CommandComplete += HearEnd;
        connector.OnDeviceListReceived += Identify;
        connector.OnBuildingManifest += TakePage;
        connector.OnDiveLogDownloadComplete += TakeLog;
        connector.OnDiveLogsDownloadComplete += EndQueue;
        connector.OnFirmwareUploadComplete += LetRestart;
    }

    /// <summary>Connects a dive computer that is known, or looks for any and connects it.</summary>
    public void InitializeBluetooth(DiveComputer? device)
    {
        if (!BluetoothPermissionPlatformRequest.RequestPermissions() || !BluetoothPermissionPlatformRequest.RequestBluetoothService()) return;
        if (device is null) _ = Begin(connector => connector.ScanAndConnect());
        else ConnectTo(device.BluetoothID, IsClassic(device) ? CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC : CONNECTION_PROTOCOL.BLUETOOTH_LOW_ENERGY);
    }

    public void ConnectTo(string deviceId, CONNECTION_PROTOCOL protocol) => _ = Begin(connector => connector.ConnectTo(deviceId, protocol));

    /// <summary>Bids the dive computer farewell, closes the link, and ends a search.</summary>
    public Task Disconnect()
    {
        _wish = null;
        _connection?.IsLeft = true;
        if (_connector is { } connector) _farewell = Task.WhenAll(_farewell, LetGo(connector, IsConnected));
        return _farewell;
    }

    /// <summary>Sends a command when its turn comes. Ends with its completion, which has failed when the connection goes before.</summary>
    public Task<CommandCompleteEventArgs> SendCommand(ConnectorCommand command)
    {
        var connection = _connection;
        return InTurn(() => Ask(connection, command));
    }

    /// <summary>Lets the dive computer go when the application ends.</summary>
    public async ValueTask DisposeAsync()
    {
        await Disconnect();
        if (_connector is IAsyncDisposable program) await program.DisposeAsync();
    }

    /// <summary>The windows show all errors but those that belong to a single value, or to a search that goes on.</summary>
    internal static bool IsForDiver(LinkStatusErrorEventArgs error) => error.Code
        is not (LinkStatusCode.CONNECT_TIMEOUT_ERROR or LinkStatusCode.WDBI_ERROR or LinkStatusCode.RDBI_ERROR or LinkStatusCode.RDBI_NEG_RES_ERROR);

    private static bool IsClassic(DiveComputer device) => device.BluetoothProtocol.Equals(DiveComputer.CLASSIC_PROTOCOL_NAME, StringComparison.OrdinalIgnoreCase);

    private void Detach(ITransferStateMachine connector)
    {
        _ = Disconnect();
        EndConnection();
        connector.OnBluetoothFailedInitialization -= TellNoBluetooth;
        connector.DeviceConnected -= BeginConnection;
        connector.DeviceDisconnected -= EndConnection;
        connector.Info -= NoteStatus;
        connector.Error -= NoteError;
        connector.CommandComplete -= HearEnd;
        connector.OnDeviceListReceived -= Identify;
        connector.OnBuildingManifest -= TakePage;
        connector.OnDiveLogDownloadComplete -= TakeLog;
        connector.OnDiveLogsDownloadComplete -= EndQueue;
        connector.OnFirmwareUploadComplete -= LetRestart;
    }

    private async Task Begin(Action<IDiveComputerConnector> wish)
    {
        _wish = wish;
        await _farewell;
        if (_wish == wish && _connector is { } connector) wish(connector);
    }

    private static async Task LetGo(IDiveComputerConnector connector, bool isConnected)
    {
        if (isConnected)
        {
            var isGone = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            connector.DeviceDisconnected += HearGone;
            connector.SendCommand(ConnectorCommand.GracefulExit(ConnectorCommand.GATEWAY_DEVICE_ID));
            await Task.WhenAny(isGone.Task, MachinePorts.MainLoop.Delay(DISCONNECT_DELAY));
            connector.DeviceDisconnected -= HearGone;

            void HearGone() => isGone.TrySetResult();
        }

        connector.Disconnect();
    }

    /// <summary>When the same account is only opened anew, nothing is broken off: with half of its firmware a dive computer has none.</summary>
    private void FollowSession(AccountSession? session)
    {
        if (_connection is null) return;
        if (session?.Account == _connection.Session.Account) _connection.Session = session;
        else _ = Disconnect();
    }

    private void TellNoBluetooth() => OnFailedInitialization.Raise();

    private void BeginConnection()
    {
        if (_profileController.Session is not { } session)
        {
            _connector!.Disconnect();
            return;
        }

        _connection = new(session);
        Settings.RestrictScreenDim(this);
        _ = SetUp(_connection);
    }

    private void EndConnection()
    {
        if (_connection is not { } connection) return;
        _connection = null;
        Settings.AllowScreenDim(this);
        connection.Dispose();
        if (_running > 0 && !connection.IsLeft) _ = TellOfLoss(isDownload: _download is not null);
        OnDisconnect.Raise();
    }

    /// <summary>Unless an error has told it. That may come before or behind the end of the connection.</summary>
    private async Task TellOfLoss(bool isDownload)
    {
        await MachinePorts.MainLoop.Delay(TimeForError);
        if (_lastError != 0 && MachinePorts.Clock.GetElapsedTime(_lastError) <= 2 * TimeForError) return;
        await DiveComputerDialogues.ShowErrorDialogueWithTroubleshooting(LocalizeHelper.Get(isDownload ? "dc_bt/error_trouble_downloading" : "dc_bt/connection_interrupted"));
    }

    private void NoteError(LinkStatusErrorEventArgs error)
    {
        if (IsForDiver(error)) _lastError = MachinePorts.Clock.GetTimestamp();
    }

    private async Task<T> InTurn<T>(Func<Task<T>> work)
    {
        _running++;
        try
        {
            return await _turns.Take(work);
        }
        finally
        {
            _running--;
        }
    }

    /// <summary>Sends the command and waits for its end. To be called only when its turn has come.</summary>
    private async Task<CommandCompleteEventArgs> Ask(OlderConnection? connection, ConnectorCommand command)
    {
        var failure = new CommandCompleteEventArgs(command, false, "");
        if (connection is null || connection != _connection) return failure;
        var answer = new TaskCompletionSource<CommandCompleteEventArgs>(TaskCreationOptions.RunContinuationsAsynchronously);
        using var end = connection.End.Register(() => answer.TrySetResult(failure));
        (_asked, _answer) = (command, answer);
        _connector!.SendCommand(command);
        var completion = await answer.Task;
        _asked = null;
        return completion;
    }

    /// <summary>Of the farewell, and of the logs that are fetched in a row, nobody waits for the single end.</summary>
    private void HearEnd(CommandCompleteEventArgs end)
    {
        if (ReferenceEquals(end.CommandLine, _asked)) _answer.TrySetResult(end);
    }

    /// <summary>Disconnects the dive computer, which restarts with its new firmware.</summary>
    private void LetRestart()
    {
        if (_asked is DownloadCommand) _answer.TrySetResult(new(_asked, true, ""));
        _connection?.IsLeft = true;
        OnFirmwareUpdated.Raise();
        _connector!.Disconnect();
    }
}
