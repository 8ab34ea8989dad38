namespace Corvane.Connector;

/// <summary>What a Bluetooth device tells everybody, and what is remembered of it.</summary>
public sealed record BluetoothDevice(string Address)
{
    /// <summary>None when it has told none.</summary>
    public string? Name { get; init; }

    /// <summary>It speaks classic Bluetooth. It may speak Low Energy as well.</summary>
    public bool IsClassic { get; init; }

    public bool IsPaired { get; init; }

    public bool IsConnected { get; init; }

    /// <summary>In dBm; 0 when it isn't heard now.</summary>
    public int SignalStrength { get; init; }

    /// <summary>The UUIDs, in small letters, of those that it broadcasts. Once it has been connected, of all.</summary>
    public IReadOnlyList<string> Services { get; init; } = [];

    /// <summary>The first two bytes are the maker's number.</summary>
    public byte[]? ManufacturerData { get; init; }
}

/// <summary>A service of a connected Low Energy device. The UUIDs are in small letters.</summary>
public sealed record BluetoothService(string Uuid, IReadOnlyList<string> Characteristics)
{
    /// <summary>What classic devices with a serial port have.</summary>
    public const string SerialPort = "00001101-0000-1000-8000-00805f9b34fb";
}
