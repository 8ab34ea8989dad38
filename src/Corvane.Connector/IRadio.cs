using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// What finds dive computers and holds the links to them: the machine's Bluetooth, or simulated computers. Its events
/// come in the order in which things happened, from any thread; it is never called for the same device by two at once.
/// </summary>
/// <remarks>A failure is a result with a code of <see cref="LinkStatusCode"/> and a sentence that helps a diver.</remarks>
public interface IRadio : IAsyncDisposable
{
    event Action<DiscoveredDevice>? Discovered;
    event Action<DiscoveredDevice>? Updated;
    event Action<DiscoveredDevice>? Removed;
    event Action? ScanFinished;

    /// <summary>With the device's id. Comes once for every link that had come about.</summary>
    event Action<string>? Disconnected;

    event Action<PinCommand>? PinRequested;

    /// <summary>With the device's id. What the diver was asked has been answered, or needs no answer any more.</summary>
    event Action<string>? PinSettled;

    RequestAvailableScanTypesResult GetScanTypes();

    Task<ScanForDevicesResult> Scan(int kind);

    Task<StopScanForDevicesResult> StopScan();

    Task<GetBondedDevicesResult> GetBondedDevices();

    /// <summary>Connects a device, or says why it could not.</summary>
    /// <param name="cancellation">The attempt is given up, and nothing stays connected.</param>
    Task<RadioConnection> Connect(string deviceId, int kind, CancellationToken cancellation);

    Task<QueryConnectionProtocolResult> GetProtocols(string deviceId, int kind);

    Task<PairingResult> Pair(string deviceId, int kind);

    /// <summary>The diver's answer to <see cref="PinRequested"/>. Without a PIN it is a refusal.</summary>
    void AnswerPin(PinCommand answer);

    /// <summary>Ends when the device is free again.</summary>
    Task<DisconnectDeviceResult> Disconnect(string deviceId);
}
