using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// The desktop's window for older dive computers, without its controls: the diver looks for a dive computer or chooses one
/// that is known, waits for the connection, and has it then.
/// </summary>
/// <remarks>For the main thread. Its end ends the connection.</remarks>
public sealed class ImportDesktopWindow : IDisposable
{
    private readonly CommandManager _manager;
    private readonly ITransferStateMachine _connector;

    /// <param name="connector">The command manager uses it from now on.</param>
    public ImportDesktopWindow(LegacyWindowServices services, ITransferStateMachine connector)
    {
        (_manager, _connector) = (services.Manager, connector);
        _manager.UseConnector(connector);
        Operations = new ComputerOperations(services, connector, ManifestRowStyle.Desktop);
        connector.Info += ShowStatus;
        connector.Error += ConnectorError;
        _manager.OnConnectionFinalized += OnConnectionFinalized;
        _manager.OnDisconnect += Return;
        _manager.OnFailedInitialization += Return;
        _manager.PairedDiveComputers.OnListChanged += ShowList;
    }

    public event Action? Changed;

    /// <summary>What goes on, as a term or as the connector says it.</summary>
    public event Action<string>? StatusChanged;

    public ComputerOperations Operations { get; }

    public ImportPanel Panel { get; private set; }

    /// <summary>The known dive computer that the diver looks at; none for one who looks for another.</summary>
    public DiveComputer? Selected { get; private set; }

    public IReadOnlyList<DiveComputer> Known => _manager.PairedDiveComputers.List();

    /// <summary>Nobody turns to another dive computer while one is connected.</summary>
    public bool CanChoose => Panel is ImportPanel.Add or ImportPanel.Selected;

    public void AddNewDiveComputer()
    {
        Selected = null;
        Show(ImportPanel.Add);
    }

    public void Select(DiveComputer computer)
    {
        Selected = computer;
        Show(ImportPanel.Selected);
    }

    /// <summary>Connects the dive computer that the diver looks at, or looks for any.</summary>
    public void Connect()
    {
        Show(ImportPanel.Scanning);
        _manager.InitializeBluetooth(Selected);
    }

    public async Task StopScan()
    {
        await _manager.Disconnect();
        Return();
    }

    /// <summary>The name that the diver gives it.</summary>
    public void Rename(string name)
    {
        Selected!.FriendlyName = name.Trim();
        _manager.PairedDiveComputers.AddOrUpdate(Selected);
    }

    public async Task Remove()
    {
        var computer = Selected!;
        if (!await DiveComputerDialogues.ConfirmForget(computer.FriendlyNameOrModelName())) return;
        _manager.PairedDiveComputers.Remove(computer);
        AddNewDiveComputer();
    }

    /// <summary>One that is of no use to the diver once it is done: the dive computer has to be connected anew.</summary>
    public async Task EnableAi()
    {
        if (await Operations.EnableAi()) await Operations.TryDisconnect();
    }

    public void Dispose()
    {
        _connector.Info -= ShowStatus;
        _connector.Error -= ConnectorError;
        _manager.OnConnectionFinalized -= OnConnectionFinalized;
        _manager.OnDisconnect -= Return;
        _manager.OnFailedInitialization -= Return;
        _manager.PairedDiveComputers.OnListChanged -= ShowList;
        Operations.Dispose();
        _ = _manager.Disconnect();
    }

    private void Show(ImportPanel panel)
    {
        Panel = panel;
        Changed.Raise();
    }

    private void Return() => Show(Selected is null ? ImportPanel.Add : ImportPanel.Selected);

    private void ShowList() => Changed.Raise();

    private void ShowStatus(LinkStatusInfoEventArgs status) => StatusChanged.Raise(status.Text);

    private void OnConnectionFinalized(DiveComputer computer)
    {
        Selected = computer;
        Show(ImportPanel.Connected);
        StatusChanged.Raise("dc_bt/connected");
    }

    private void ConnectorError(LinkStatusErrorEventArgs error)
    {
        // A search that finds nothing tries the other kind of Bluetooth next.
        if (!CommandManager.IsForDiver(error) || (error.Code == LinkStatusCode.SCAN_FOUND_NO_DEVICES_ERROR && Selected is null)) return;
        if (!_manager.IsConnected) Return();
        _ = DiveComputerDialogues.ShowErrorDialogueWithCodeMessageTroubleShootDismissAction(error.Code, error.Text, null);
    }
}
