using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>A Low Energy device that BlueZ knows.</summary>
internal sealed class BlueZDevice(BlueZBus bus, string path)
{
    public bool IsConnected => Now?.Is("Connected") ?? false;

    /// <summary>The services that it tells of before it is connected.</summary>
    public string[] Broadcast => Now?.GetTexts("UUIDs") ?? [];

    /// <summary>Known once it is connected.</summary>
    public IEnumerable<string> Services => bus.All(BlueZObject.Service).Where(service => service.GetPath("Device") == path).Select(service => service.GetText("UUID")!);

    private BlueZObject? Now => bus.Find(path, BlueZObject.Device);

    /// <param name="device">As BlueZ has it.</param>
    public static DiscoveredDevice Describe(BlueZObject device) => new()
    {
        Id = device.GetText("Address")!,
        Name = device.GetText("Name"),
        Bonded = device.Is("Paired"),
        ConnectionKind = ConnectionKinds.LowEnergy,
        Connected = device.Is("Connected"),
        SignalStrength = device.Get("RSSI", VariantValueType.Int16)?.GetInt16() ?? 0,
        ServiceUUID = DiveComputerService.GetBroadcast(device.GetTexts("UUIDs"))?.UUID,
        ManufacturerData = device.Get("ManufacturerData", VariantValueType.Dictionary)?.GetDictionary<ushort, VariantValue>()
            .Select(data => (byte[])[(byte)data.Key, (byte)(data.Key >> 8), .. data.Value.GetArray<byte>()]).FirstOrDefault(),
    };

    /// <summary>Ends when its services are known, too.</summary>
    public async Task Connect(CancellationToken cancellation)
    {
        await Call("Connect", "dc_bt/unable_to_connect_error", cancellation).ConfigureAwait(false);
        await bus.WaitFor(
            () => !IsConnected ? throw new RadioException(LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error") : Now!.Is("ServicesResolved") ? Now : null,
            cancellation).ConfigureAwait(false);
    }

    /// <summary>Ends attempts to connect or pair it, too.</summary>
    public async Task Disconnect()
    {
        try
        {
            await bus.Call(path, BlueZObject.Device, "Disconnect").ConfigureAwait(false);
        }
        catch (DBusExceptionBase ex)
        {
            // BlueZ, or the device, has gone already.
            LogManager.Trace($"Not disconnected: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }

    /// <summary>The diver is asked for a PIN if the device has one.</summary>
    public Task Pair(CancellationToken cancellation) => Call("Pair", "dc_bt/not_paired", cancellation);

    /// <summary>None when the device hasn't both characteristics.</summary>
    public BlueZChannel? OpenChannel((string Service, string Characteristic) notifies, (string Service, string Characteristic) takes)
        => Now is { } device && Find(notifies) is { } notifying && Find(takes) is { } taking ? new(bus, device, notifying, taking) : null;

    private BlueZObject? Find((string Service, string Characteristic) place) => bus.All(BlueZObject.Characteristic).FirstOrDefault(found =>
        found.Path.StartsWith(path + "/", StringComparison.Ordinal)
        && IsNamed(found, place.Characteristic)
        && bus.Find(found.GetPath("Service") ?? "", BlueZObject.Service) is { } service
        && IsNamed(service, place.Service));

    private static bool IsNamed(BlueZObject found, string uuid) => string.Equals(found.GetText("UUID"), uuid, StringComparison.OrdinalIgnoreCase);

    private async Task Call(string method, string failure, CancellationToken cancellation)
    {
        try
        {
            await bus.Call(path, BlueZObject.Device, method).WaitAsync(cancellation).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName is not ("org.bluez.Error.AlreadyConnected" or "org.bluez.Error.AlreadyExists"))
        {
            LogManager.Trace($"{method} failed: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            throw new RadioException(LinkStatusCode.CONNECT_ERROR, failure);
        }
    }
}
