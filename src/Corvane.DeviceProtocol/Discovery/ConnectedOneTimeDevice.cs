namespace Corvane.DeviceProtocol;

/// <summary>A dive computer from its connection to its disconnection.</summary>
public sealed class ConnectedOneTimeDevice
{
    public required string DeviceId { get; init; }

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionType { get; init; }

    /// <summary>What it calls itself.</summary>
    public string? BroadcastName { get; init; }

    /// <summary>1 for DCCP1, 2 for DCCP2.</summary>
    public int ConnectionProtocol { get; init; }

    public required IDeviceCommunicator Communicator { get; init; }
}
