namespace Corvane.DeviceProtocol;

/// <summary>A dive computer that answers from a script, as its file has it.</summary>
public sealed class MockDiveComputer
{
    /// <summary>One of <see cref="ConnectionProtocols"/>.</summary>
    public int ConnectionProtocol { get; set; } = ConnectionProtocols.DCCP1;

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionType { get; set; }

    public string ConnectionId { get; set; } = "";

    /// <summary>What it calls itself.</summary>
    public string Description { get; set; } = "";

    public string? ModelName { get; set; }

    public List<MockDataLinkLine> DataLinkScript { get; set; } = [];

    internal DiscoveredDevice ToDevice(int signalStrength, bool isBonded = false) => new()
    {
        Id = ConnectionId,
        Name = Description,
        Bonded = isBonded,
        Connected = !isBonded,
        ConnectionKind = ConnectionType,
        SignalStrength = signalStrength,
    };
}
