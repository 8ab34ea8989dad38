using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Carries to the screens what a dive computer answers, how far a transfer is, and what happens now.</summary>
public sealed class AgentConnectionRelay
{
    public event Action<string>? UpdateDisplayedMessage;

    public event Action<IDeviceResponse>? OnReportDiveComputerResponse;

    /// <summary>Bytes so far, all bytes, and the fraction; all 0 when nothing is being transferred.</summary>
    public event Action<int, int, float>? OnDCTransferProgress;

    /// <summary>The text that was shown last.</summary>
    public string? LastSeenMessage
    {
        get;
        set
        {
            field = value;
            UpdateDisplayedMessage.Raise(value ?? "");
        }
    }

    public void SetLastSeenFromString(string text) => LastSeenMessage = text;

    /// <summary>Whatever was being transferred has ended with this.</summary>
    public void ReportDiveComputerResponse(IDeviceResponse response)
    {
        OnReportDiveComputerResponse.Raise(response);
        SetTransferProgress(0, 0);
    }

    public void SetTransferProgress(int current, int total) => OnDCTransferProgress.Raise(current, total, total == 0 ? 0 : (float)current / total);
}
