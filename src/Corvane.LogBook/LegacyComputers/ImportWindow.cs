using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// The phone's window for older dive computers, without its controls: it looks for dive computers, the diver picks one from
/// the list, and has it then.
/// </summary>
/// <remarks>For the main thread. Its end ends the connection.</remarks>
public sealed class ImportWindow : IDisposable
{
    private readonly CommandManager _manager;
    private readonly ITransferStateMachine _connector;

    /// <param name="connector">The command manager uses it from now on.</param>
    public ImportWindow(LegacyWindowServices services, ITransferStateMachine connector)
    {
        (_manager, _connector) = (services.Manager, connector);
        _manager.UseConnector(connector);
        Operations = new ComputerOperations(services, connector, ManifestRowStyle.Phone);
        connector.Info += ShowStatus;
        connector.Error += OnError;
        connector.DeviceDiscovered += Found.UpdateItem;
        _manager.OnConnectionFinalized += OnConnectionFinalized;
        _manager.OnDisconnect += OnDisconnect;
        _manager.OnFailedInitialization += OnFailedInitialization;
        ToggleScan(true);
    }

    public event Action? Changed;

    public ComputerOperations Operations { get; }

    public BTDeviceSimpleList Found { get; } = new();

    public bool IsScanning { get; private set; }

    /// <summary>What goes on, as the connector says it.</summary>
    public string Status { get; private set; } = "";

    /// <summary>None as long as none is connected.</summary>
    public DiveComputer? Connected { get; private set; }

    public void ToggleScan(bool isOn)
    {
        Stop();
        IsScanning = isOn;
        if (isOn) _manager.InitializeBluetooth(null);
        else _ = _manager.Disconnect();
        Changed.Raise();
    }

    public void ConnectTo(string deviceId)
    {
        if (Found.Select(deviceId)) _manager.ConnectTo(deviceId, CONNECTION_PROTOCOL.DONT_CARE);
    }

    public async Task EnableAi()
    {
        if (!await Operations.EnableAi() || Connected is null) return;
        Connected.AINeedsToBeEnabled = false;
        Changed.Raise();
    }

    public void Dispose()
    {
        _connector.Info -= ShowStatus;
        _connector.Error -= OnError;
        _connector.DeviceDiscovered -= Found.UpdateItem;
        _manager.OnConnectionFinalized -= OnConnectionFinalized;
        _manager.OnDisconnect -= OnDisconnect;
        _manager.OnFailedInitialization -= OnFailedInitialization;
        Operations.Dispose();
        _ = _manager.Disconnect();
    }

    private void ShowStatus(LinkStatusInfoEventArgs status)
    {
        Status = status.Text;
        if (Connected is null) Changed.Raise();
    }

    private void OnConnectionFinalized(DiveComputer computer)
    {
        (Connected, IsScanning) = (computer, false);
        Changed.Raise();
    }

    private void OnDisconnect()
    {
        Connected = null;
        Stop();
    }

    private void Stop()
    {
        (IsScanning, Status) = (false, "");
        Found.Clear();
        Changed.Raise();
    }

    private void OnFailedInitialization()
    {
        Stop();
        _ = MachinePorts.Dialogs.Show(new Alert("dc_bt/turn_bluetooth_on_mobile", "common/error", AlertIcon.Error));
    }

    private void OnError(LinkStatusErrorEventArgs error)
    {
        // Which of its values a dive computer doesn't tell is no matter of the list.
        if (!_manager.IsConnected)
        {
            // The search had to stop for the connection. When it is the search itself that fails, the next would fail, too.
            if (Found.OnItemError()) _manager.InitializeBluetooth(null);
            else Stop();
        }

        if (!CommandManager.IsForDiver(error)) return;
        var message = DisplayText.Escape(LanguageBTErrorMessageFriendly.GetErrorMessage(error.Code, error.Text));
        _ = MachinePorts.Dialogs.Show(new Alert(LocalizeHelper.Format("common/f_error_code_0_1", error.Code, message)));
    }
}
