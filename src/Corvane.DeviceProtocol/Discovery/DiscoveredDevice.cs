namespace Corvane.DeviceProtocol;

/// <summary>A Bluetooth device in reach.</summary>
public sealed class DiscoveredDevice
{
    /// <summary>Names the device when it is to be connected; mostly its address.</summary>
    public string Id { get; set; } = "";

    /// <summary>What it calls itself.</summary>
    public string? Name { get; set; }

    public bool Bonded { get; set; }

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionKind { get; set; }

    public bool Connected { get; set; }

    /// <summary>In dBm: the nearer to 0, the stronger.</summary>
    public int SignalStrength { get; set; }

    public string? ServiceUUID { get; set; }
    public byte[]? ManufacturerData { get; set; }

    public override string ToString()
        => $"{(string.IsNullOrEmpty(Name) ? "No Name" : Name)} ({Id}) Bonded? {Bonded} Rssi: {SignalStrength} Type: {(ConnectionKind == ConnectionKinds.Classic ? "Classic" : "LE")} ";
}
