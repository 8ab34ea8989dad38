using System.Globalization;

namespace Corvane.Connector;

/// <summary>
/// Hears what the Bluetooth plug-in says, and calls whoever waits for it. Messages are texts with '~' between their fields,
/// as plug-ins of any kind can send them. They come on the main thread.
/// </summary>
internal sealed class BluetoothDeviceScript
{
    public const char DELIMITER = '~';

    private readonly HashSet<string> _discoveredDeviceList = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>By device and characteristic.</summary>
    private readonly Dictionary<(string, string), (Action OnSubscribed, Action<byte[]> OnValue)> _subscriptions = [];

    public Action? InitializedCompleteAction { get; init; }

    public Action<string>? ErrorAction { get; init; }

    /// <summary>The device that was to be connected isn't in reach.</summary>
    public Action<string>? MissingPeripheralAction { get; init; }

    /// <summary>With address, name, and the service if it tells one. Once for each device of a search.</summary>
    public Action<string, string, string?>? DiscoveredPeripheralAction { get; init; }

    public Action<string>? ConnectedDisconnectPeripheralAction { get; init; }

    public Action<string>? DidConnectRFCOMM { get; init; }

    public Action<byte[]>? OnBulkDataAction { get; init; }

    public Action<BTLEServicesDTO>? OnBtleServicesDiscoveredAction { get; init; }

    /// <summary>With the MTU and a status, which is 0 when it could be changed.</summary>
    public Action<int, int>? OnMTUChangedAction { get; init; }

    public Action? DeinitializedAction { get; set; }

    /// <summary>Whether the device has taken what was written last.</summary>
    public event Action<bool>? OnMessageSent;

    public void Initialized(string message) => InitializedCompleteAction?.Invoke();

    public void DeInitialized(string message) => DeinitializedAction?.Invoke();

    public void Error(string message) => ErrorAction?.Invoke(message);

    public void MissingPeripheral(string message) => MissingPeripheralAction?.Invoke(message);

    /// <param name="message">Address, name, and the service if there is one.</param>
    public void DiscoveredPeripheral(string message)
    {
        if (Split(message, 2, nameof(DiscoveredPeripheral)) is [var address, var name, .. var service] && _discoveredDeviceList.Add(address))
            DiscoveredPeripheralAction?.Invoke(address, name, service.FirstOrDefault());
    }

    public void DisconnectedPeripheral(string address) => ConnectedDisconnectPeripheralAction?.Invoke(address);

    public void ConnectedRFCOMM(string address) => DidConnectRFCOMM?.Invoke(address);

    /// <param name="message">JSON.</param>
    public void OnBtleServicesDiscovered(string message) => OnBtleServicesDiscoveredAction?.Invoke(message.FromJson<BTLEServicesDTO>()!);

    /// <param name="message">The MTU and a status.</param>
    public void OnMTUChanged(string message)
    {
        if (Split(message, 2, nameof(OnMTUChanged)) is [var mtu, var status, ..])
            OnMTUChangedAction?.Invoke(int.Parse(mtu, CultureInfo.InvariantCulture), int.Parse(status, CultureInfo.InvariantCulture));
    }

    public void OnWrittenSuccess(string message) => OnMessageSent.Raise(message == "true");

    /// <param name="message">What has come over the serial line, in Base64.</param>
    public void OnBluetoothData(string message)
    {
        if (Convert.FromBase64String(message) is { Length: > 0 } bytes) OnBulkDataAction?.Invoke(bytes);
    }

    /// <param name="message">Address and characteristic.</param>
    public void DidUpdateNotificationStateForCharacteristic(string message)
    {
        if (Split(message, 2, nameof(DidUpdateNotificationStateForCharacteristic)) is [var address, var characteristic, ..])
            Find(address, characteristic)?.OnSubscribed();
    }

    /// <param name="message">Address, characteristic, and the value in Base64.</param>
    public void DidUpdateValueForCharacteristic(string message)
    {
        if (Split(message, 3, nameof(DidUpdateValueForCharacteristic)) is not [var address, var characteristic, var value, ..]) return;
        if (Convert.FromBase64String(value) is { Length: > 0 } bytes) Find(address, characteristic)?.OnValue(bytes);
    }

    public void Subscribe(string address, string characteristic, Action onSubscribed, Action<byte[]> onValue)
        => _subscriptions[Key(address, characteristic)] = (onSubscribed, onValue);

    /// <summary>Letter case means nothing, and four digits stand for a UUID of the Bluetooth standard.</summary>
    private static (string, string) Key(string address, string characteristic)
        => (address.ToUpperInvariant(), (characteristic.Length == 4 ? $"0000{characteristic}-0000-1000-8000-00805f9b34fb" : characteristic).ToLowerInvariant());

    /// <summary>No fields when there are fewer than the message needs.</summary>
    private static string[] Split(string message, int fewest, string name)
    {
        var fields = message.Split(DELIMITER);
        if (fields.Length >= fewest) return fields;
        LogManager.Trace($"{name} has only {fields.Length} fields.", LogManager.LOGLEVEL.ERROR);
        return [];
    }

    private (Action OnSubscribed, Action<byte[]> OnValue)? Find(string address, string characteristic)
    {
        if (_subscriptions.TryGetValue(Key(address, characteristic), out var found)) return found;
        LogManager.Trace($"BluetoothDeviceScript: No Action found for characteristic {characteristic}", LogManager.LOGLEVEL.DEBUG);
        return null;
    }
}

/// <summary>What a connected device offers, its UUIDs in small letters.</summary>
internal sealed record BTLEServicesDTO(string DeviceAddress, IReadOnlyList<ServiceDTO> Services);

internal sealed record ServiceDTO(string Service, IReadOnlyList<string> Characteristics);
