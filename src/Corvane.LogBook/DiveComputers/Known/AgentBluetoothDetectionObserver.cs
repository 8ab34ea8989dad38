namespace Corvane.LogBook.DiveComputers;

/// <summary>Whether a known dive computer is in reach or connected.</summary>
public sealed class AgentBluetoothDetectionObserver(Func<bool> getAgentConnectivity, Func<string> agentId)
{
    private DiveComputerState _currentState;

    /// <summary>Gets the dive computer's connection id, at every report.</summary>
    public event Action<string>? BluetoothDetectionResponse;

    public void SetDetectionState(DiveComputerState state)
    {
        _currentState = state;
        BluetoothDetectionResponse.Raise(agentId());
    }

    public DiveComputerState GetDetectionState() => _currentState;

    public bool IsAgentInGivenState(DiveComputerState state) => _currentState == state;

    /// <summary>Some go on telling that they are there while they are connected.</summary>
    public void DetermineDetectionState(DeviceAlertType alertType)
    {
        if (alertType == DeviceAlertType.None || getAgentConnectivity()) return;
        SetDetectionState(alertType == DeviceAlertType.Removed ? DiveComputerState.NotDetected : DiveComputerState.Detected);
    }
}
