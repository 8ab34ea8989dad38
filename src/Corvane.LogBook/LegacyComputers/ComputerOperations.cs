using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// What the diver can do with the older dive computer that is connected, a method for each button. They ask and tell the
/// diver whatever there is.
/// </summary>
/// <remarks>For the main thread, and for one window, which disposes of it.</remarks>
public sealed partial class ComputerOperations : IDisposable
{
    private readonly CommandManager _manager;
    private readonly ITransferStateMachine _connector;
    private readonly LegacyWindowServices _services;
    private readonly ManifestRowStyle _rows;
    private readonly LoadingDialog _loading;
    private CancellationTokenSource _connection = new();

    /// <param name="connector">The window's, which the command manager uses.</param>
    /// <param name="rows">How the window writes dives.</param>
    public ComputerOperations(LegacyWindowServices services, ITransferStateMachine connector, ManifestRowStyle rows)
    {
        (_manager, _connector, _services, _rows) = (services.Manager, connector, services, rows);
        _loading = new LoadingDialog(TryDisconnect);
        connector.TransferProgress += _loading.ShowProgress;
        connector.OnDiveLogDownloadComplete += CountLog;
        connector.CommandComplete += EndFailedTransfer;
        _manager.OnManifestDownloadComplete += ChooseDives;
        _manager.OnDivesDownloaded += EndDownload;
        _manager.OnFirmwareUpdated += TellInstalled;
        _manager.OnDisconnect += EndConnection;
    }

    private DiveComputer Computer => _manager.CurrentDiveComputer;

    /// <summary>For whoever wants to end the connection. Answers false when the diver lets the dive computer have all of its firmware first.</summary>
    public async Task<bool> TryDisconnect()
    {
        if (_manager.IsSendingFile && !await ConfirmCut()) return false;
        await _manager.Disconnect();
        return true;
    }

    public void Dispose()
    {
        _loading.Hide();
        _connection.Cancel();
        _connection.Dispose();
        _connector.TransferProgress -= _loading.ShowProgress;
        _connector.OnDiveLogDownloadComplete -= CountLog;
        _connector.CommandComplete -= EndFailedTransfer;
        _manager.OnManifestDownloadComplete -= ChooseDives;
        _manager.OnDivesDownloaded -= EndDownload;
        _manager.OnFirmwareUpdated -= TellInstalled;
        _manager.OnDisconnect -= EndConnection;
    }

    private static Task<AlertAnswer> Tell(string text, string title, AlertIcon icon = AlertIcon.Info) => MachinePorts.Dialogs.Show(new Alert(text, title, icon));

    /// <summary>The question goes when the transfer ends before the answer.</summary>
    private async Task<bool> ConfirmCut()
    {
        var alert = new Alert("dc_bt/disconnect_in_transfer", "common/transfer_in_progress_string", AlertIcon.Error, "dc_bt/disconnect", "common/cancel");
        return await MachinePorts.Dialogs.Show(alert, _connection.Token) == AlertAnswer.Affirmed;
    }

    private void EndConnection()
    {
        _loading.Hide();
        _isInstalling = false;
        // Whatever the diver is asked now concerns this connection.
        _connection.Cancel();
        _connection.Dispose();
        _connection = new();
    }

    private void CountLog(DiveLogDownloadedEventArgs log) => _loading.CountItem();

    /// <summary>A dive computer that hasn't taken a file may stay connected. Why it hasn't, an error says.</summary>
    private void EndFailedTransfer(CommandCompleteEventArgs end)
    {
        if (end is { CommandLine: DownloadCommand, Succeeded: false }) _loading.Hide();
    }

    /// <summary>Bluetooth Low Energy begins at a leisurely pace.</summary>
    private Task SpeedUp() => Computer.BluetoothProtocol == DiveComputer.BTLE_PROTOCOL_NAME ? _manager.CheckIfSpeedBoostIsSupported() : Task.CompletedTask;
}
