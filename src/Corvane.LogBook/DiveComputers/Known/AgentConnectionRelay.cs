using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Carries to the screens what a dive computer answers, how far a transfer is, and what went wrong.</summary>
public sealed class AgentConnectionRelay
{
    /// <summary>What the diver asks for or a new connection brings. The other commands only end one of these.</summary>
    private static readonly string[] TriesAgain =
        [CommandEvent.DC_CONFIG, CommandEvent.DOWNLOAD_DIVE_COMPUTER_MANIFEST, CommandEvent.DOWNLOAD_LOG, CommandEvent.DOWNLOAD_DIAG_LOG];

    /// <summary>The last command that has begun.</summary>
    private string _commandId = "";
    private IDeviceResponse? _failure;
    private string _failedCommandId = "";
    private IDeviceResponse? _firmwareFailure;

    /// <summary><see cref="LastFailure"/> is another one.</summary>
    public event Action? FailureChanged;

    public event Action<IDeviceResponse>? OnReportDiveComputerResponse;

    /// <summary>Bytes so far, all bytes, and the fraction; all 0 when nothing is being transferred.</summary>
    public event Action<int, int, float>? OnDCTransferProgress;

    /// <summary>Gets the version of a newer firmware than the dive computer has.</summary>
    public event Action<int>? OnNewFirmware;

    /// <summary>
    /// What the diver has to know, whenever they look: it stays until they try again. That firmware was not sent stays
    /// over all else that is done with the dive computer.
    /// </summary>
    public IDeviceResponse? LastFailure => _failure ?? _firmwareFailure;

    /// <summary>For a response that the relay hasn't reported. What succeeded, or was cancelled, is no failure.</summary>
    public void KeepFailure(IDeviceResponse response)
    {
        if (ResponseHandler.GetErrorPopup(response) is null) return;
        if (response is UploadFirmwareResult) _firmwareFailure = response;
        else (_failure, _failedCommandId) = (response, _commandId);
        FailureChanged.Raise();
    }

    /// <param name="commandId">Begins now.</param>
    public void ForgetFailure(string commandId)
    {
        _commandId = commandId;
        if (commandId == CommandEvent.UPLOAD_FIRMWARE) _firmwareFailure = null;
        else if (commandId != _failedCommandId && !TriesAgain.Contains(commandId)) return;
        _failure = null;
        FailureChanged.Raise();
    }

    /// <summary>Whatever was being transferred has ended with this.</summary>
    public void ReportDiveComputerResponse(IDeviceResponse response)
    {
        KeepFailure(response);
        OnReportDiveComputerResponse.Raise(response);
        SetTransferProgress(0, 0);
    }

    public void TellOfFirmware(int version) => OnNewFirmware.Raise(version);

    public void SetTransferProgress(int current, int total) => OnDCTransferProgress.Raise(current, total, total == 0 ? 0 : (float)current / total);
}
