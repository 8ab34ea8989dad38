using Corvane.DeviceProtocol;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Which dialog tells of a failure.</summary>
public static class ResponseHandler
{
    /// <summary>None when nothing failed, or when the diver gave it up themselves.</summary>
    public static Func<Task>? GetErrorPopup(IDeviceResponse response) => response switch
    {
        { Success: true } or { Exception: OperationCanceledException } => null,
        ConnectDeviceResult or ScanForDevicesResult => response.ErrorCode switch
        {
            ConnectDeviceResult.BLUETOOTH_NOT_ENABLED => DiveComputerDialogues.ShowTurnOnBluetooth,
            404 when response is ConnectDeviceResult => DiveComputerDialogues.RestartPhoneTroubleShoot,
            _ => () => DiveComputerDialogues.ShowErrorDialogueWithCodeMessageTroubleShootDismissAction(response.ErrorCode, response.ErrorMessage, null),
        },
        DownloadResponse { ExplainsItself: true } => () => DiveComputerDialogues.ShowErrorDialogue(response.ErrorMessage ?? ""),
        DownloadResponse { DownloadType: DownloadResponse.Diagnostics } => DiveComputerDialogues.ShowDiagnosticDownloadError,
        UploadFirmwareResult => () => DiveComputerDialogues.ShowFirmwareTransferFail(response.ErrorCode, response.ErrorMessage),
        StoredDCResponse => () => DiveComputerDialogues.ShowErrorDialogue(response.ErrorMessage ?? ""),
        _ => () => DiveComputerDialogues.ShowErrorDialogue(response.ErrorCode, response.ErrorMessage),
    };

    /// <summary>For a notice or a line, which have less room than a dialog.</summary>
    public static string GetShortMessage(IDeviceResponse response) => response switch
    {
        DownloadResponse { ExplainsItself: true } => response.ErrorMessage ?? "",
        UploadFirmwareResult { ErrorCode: >= 0 } => LocalizeHelper.Get("dc_bt/firmware_transfer_fail"),
        _ => LanguageBTErrorMessageFriendly.GetShortErrorMessage(response.ErrorCode, response.ErrorMessage, isConnecting: response is ConnectDeviceResult or ScanForDevicesResult),
    };
}
