namespace Corvane.DeviceProtocol;

/// <summary>Chooses who knows of the machine's radios: a script, or nobody.</summary>
public static class TransmitterFactory
{
    public static ITransmitter GetTransmitter(bool useMock) => useMock ? new MockTransmitter() : new AssumedTransmitter();
}

/// <summary>Takes every radio to be on. A search or a connection tells when it is not.</summary>
internal sealed class AssumedTransmitter : ITransmitter
{
    event EventHandler<TransmitterState>? ITransmitter.TransmitterStateChanged
    {
        add { }
        remove { }
    }

    public Task<TransmitterState> GetTransmitterState(TransmitterType transmitterType) => Task.FromResult(new TransmitterState(transmitterType, TransmitterStatus.On));

    public async Task<IReadOnlyList<TransmitterState>> EnumerateTransmitters() => [await GetTransmitterState(TransmitterType.Bluetooth)];
}
