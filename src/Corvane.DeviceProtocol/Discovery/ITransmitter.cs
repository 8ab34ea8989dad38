/*
 * Gives the state of the machine's radios, asked for singly or as a list, or followed through an
 * event.
 */
namespace Corvane.DeviceProtocol;

public enum TransmitterType
{
    Bluetooth = 0,
    Irda = 1,
}

public enum TransmitterStatus
{
    Missing = 0,
    On = 1,
    TurningOn = 2,
    TurningOff = 3,
    Off = 4,
    Error = 255,
}

public sealed record TransmitterState(TransmitterType TransmitterType, TransmitterStatus TransmitterStatus);

/// <summary>The machine's own radios by which dive computers can be reached.</summary>
public interface ITransmitter
{
    /// <summary>
    /// May never be raised: AssumedTransmitter drops its subscribers, so ask for the state as well.
    /// </summary>
    event EventHandler<TransmitterState>? TransmitterStateChanged;

    Task<TransmitterState> GetTransmitterState(TransmitterType transmitterType);

    Task<IReadOnlyList<TransmitterState>> EnumerateTransmitters();
}
