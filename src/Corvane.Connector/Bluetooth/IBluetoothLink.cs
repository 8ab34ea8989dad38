using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>A connected Bluetooth device.</summary>
public interface IBluetoothLink
{
    string Address { get; }

    /// <summary>Ends with the link, whoever ends it.</summary>
    Task Ended { get; }

    /// <summary>Ends when the device is free again.</summary>
    Task Disconnect();
}

/// <summary>A connected Low Energy device. Its characteristics are read by notifications and written in pieces.</summary>
public interface IGattLink : IBluetoothLink
{
    /// <summary>The MTU of every link until a larger one has been asked for.</summary>
    const int SmallestMtu = 23;

    /// <summary>A characteristic that was subscribed to, its UUID in small letters, has a new value. One comes after the other.</summary>
    event Action<string, byte[]>? Notified;

    /// <summary>Length of the longest piece that can be written, plus three bytes that each write needs for itself.</summary>
    int Mtu { get; }

    /// <summary>Whether a larger MTU has to be asked for. Otherwise the system has done so already.</summary>
    bool NegotiatesMtu { get; }

    /// <summary>Ends with the MTU that holds from now on.</summary>
    Task<int> RequestMtu(int mtu);

    /// <summary>False when the system decides by itself.</summary>
    Task<bool> RequestPriority(LEPriority priority);

    /// <summary>The services may change when the device is paired.</summary>
    Task<IReadOnlyList<BluetoothService>> DiscoverServices(CancellationToken cancellation);

    /// <summary>False when the device wants to be paired first.</summary>
    Task<bool> Subscribe(string service, string characteristic, CancellationToken cancellation);

    /// <summary>Ends when the device has taken the piece, with 0, or with another status when it has not.</summary>
    Task<int> Write(string service, string characteristic, byte[] piece);
}

/// <summary>The serial port of a connected classic device.</summary>
public interface ISerialLine : IBluetoothLink
{
    /// <summary>What has come, as soon as there is something; nothing when the line has ended.</summary>
    Task<byte[]> Read();

    /// <summary>False when the line has ended.</summary>
    Task<bool> Write(byte[] bytes);
}
