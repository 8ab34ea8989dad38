namespace Corvane.LogBook.DiveComputers;

/// <summary>One line of the list of dive computers.</summary>
/// <param name="DeviceId">Its connection id.</param>
/// <param name="Name">What it calls itself.</param>
/// <param name="ConnectionType">One of <see cref="DeviceProtocol.ConnectionKinds"/>.</param>
/// <param name="SignalStrength">In dBm; 0 when it isn't known.</param>
/// <param name="IsConnected">It is on the line.</param>
public sealed record DiscoveredDeviceModel(string DeviceId, string Name, int ConnectionType, int SignalStrength, bool IsConnected);
