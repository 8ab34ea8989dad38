namespace Corvane.LogBook.DiveComputers;

/// <summary>One line of a list of dive computers.</summary>
/// <param name="DeviceId">Its connection id; empty when another computer goes by that now.</param>
/// <param name="Name">The diver's name for it, else what it calls itself.</param>
/// <param name="Text">What else there is to say of it, in the diver's language.</param>
/// <param name="ModelName">Tells its picture.</param>
/// <param name="ConnectionType">One of <see cref="DeviceProtocol.ConnectionKinds"/>.</param>
/// <param name="SignalStrength">In dBm; 0 when it isn't known.</param>
public sealed record DiscoveredDeviceModel(string DeviceId, string Name, string Text, string ModelName, int ConnectionType, int SignalStrength)
{
    /// <summary>0 as long as it isn't known.</summary>
    public uint SerialNumber { get; init; }

    public DiveComputerState State { get; init; } = DiveComputerState.Detected;

    /// <summary><see cref="Text"/> tells of an error.</summary>
    public bool HasFailed { get; init; }
}
