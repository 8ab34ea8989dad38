namespace Corvane.DeviceProtocol;

/// <summary>A machine with Bluetooth and no other radio, whose state is what it is told.</summary>
public sealed class MockTransmitter : ITransmitter
{
    private TransmitterState _state = new(TransmitterType.Bluetooth, TransmitterStatus.On);

    public event EventHandler<TransmitterState>? TransmitterStateChanged;

    public Task<TransmitterState> GetTransmitterState(TransmitterType transmitterType)
        => Task.FromResult(transmitterType == TransmitterType.Bluetooth ? _state : new(transmitterType, TransmitterStatus.Missing));

    public async Task<IReadOnlyList<TransmitterState>> EnumerateTransmitters() => [await GetTransmitterState(TransmitterType.Bluetooth)];

    /// <summary>Ignores the state of any radio but Bluetooth.</summary>
    public void ChangeTransmitterState(TransmitterState newState)
    {
        if (newState.TransmitterType != TransmitterType.Bluetooth) return;
        _state = newState;
        TransmitterStateChanged.Raise(this, newState);
    }
}
