using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// Bluetooth, the machine's or a simulated one: devices in reach, and links that carry bytes. What dive computers make of
/// them it doesn't know. Its events come in the order in which things happened, from any thread.
/// </summary>
/// <remarks>
/// Addresses and UUIDs are taken in capitals as in small letters. What can't be done fails with a <see cref="RadioException"/>.
/// </remarks>
public interface IBluetooth : IAsyncDisposable
{
    event Action<BluetoothDevice>? Discovered;
    event Action<BluetoothDevice>? Updated;
    event Action<BluetoothDevice>? Removed;

    /// <summary>The search has ended by itself: Bluetooth was switched off or taken away.</summary>
    event Action? ScanFinished;

    /// <summary>
    /// A device wants to be paired and has a PIN, now or whenever it is connected, or one that is being connected has forgotten its
    /// pairing. When nobody listens here, the system asks the diver itself for the PIN.
    /// </summary>
    event Action<PinCommand>? PinRequested;

    /// <summary>With the device's id. What the diver was asked has been answered, or needs no answer any more.</summary>
    event Action<string>? PinSettled;

    /// <summary>
    /// Tells of devices until it is stopped, each once in ten seconds or more often, and of paired ones even if they aren't heard.
    /// Takes the place of the search before it.
    /// </summary>
    /// <param name="kind">One of <see cref="ConnectionKinds"/>; dual mode finds both others.</param>
    Task Scan(int kind);

    Task StopScan();

    Task<IReadOnlyList<BluetoothDevice>> GetBondedDevices();

    /// <summary>The device with the address. It is searched for when nothing has been heard of it.</summary>
    Task<BluetoothDevice> Find(string address, CancellationToken cancellation);

    /// <summary>Connects a Low Energy device. Nothing stays connected when that fails or is cancelled.</summary>
    Task<IGattLink> Connect(string address, CancellationToken cancellation);

    /// <summary>Connects the serial port of a classic device. Nothing stays connected when that fails or is cancelled.</summary>
    Task<ISerialLine> ConnectSerialLine(string address, CancellationToken cancellation);

    /// <summary>Ends when the device is paired, and at once when it is already.</summary>
    Task Pair(string address, CancellationToken cancellation);

    /// <summary>The diver's answer to <see cref="PinRequested"/>. Without a PIN it is a refusal.</summary>
    void AnswerPin(PinCommand answer);
}
