using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>A Low Energy device that BlueZ knows.</summary>
internal sealed class BlueZDevice(BlueZBus bus, BlueZObject known)
{
    public string Path => known.Path;

    public string Address { get; } = known.GetText("Address")!;

    public bool IsConnected => Now?.Is("Connected") ?? false;

    /// <summary>The services that it broadcasts.</summary>
    public string[] Broadcast => Now?.GetTexts("UUIDs") ?? [];

    /// <summary>The services that it has, as far as they are known: all of them once it is connected.</summary>
    public IEnumerable<string> Services => OwnServices.Select(service => service.GetText("UUID")!);

    private BlueZObject? Now => bus.Find(Path, BlueZObject.Device);

    private IEnumerable<BlueZObject> OwnServices => bus.All(BlueZObject.Service).Where(service => service.GetPath("Device") == Path);

    /// <summary>What the application is told of a device.</summary>
    public static DiscoveredDevice Describe(BlueZObject device) => new()
    {
        Id = device.GetText("Address")!,
        // The alias is no name: BlueZ makes one up where there is none.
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
            Timeout.InfiniteTimeSpan,
            cancellation).ConfigureAwait(false);
    }

    /// <summary>Ends attempts to connect or to pair it, too.</summary>
    public async Task Disconnect()
    {
        try
        {
            await bus.Call(Path, BlueZObject.Device, "Disconnect").ConfigureAwait(false);
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"The device, or BlueZ, has gone already: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
        }
    }

    /// <summary>The diver is asked for a PIN if the device has one.</summary>
    public Task Pair(CancellationToken cancellation) => Call("Pair", "dc_bt/not_paired", cancellation);

    /// <summary>None when the device hasn't both characteristics.</summary>
    public BlueZChannel? OpenChannel((string Service, string Characteristic) notifies, (string Service, string Characteristic) takes)
        => Find(notifies) is { } notifying && Find(takes) is { } taking ? new(bus, this, notifying, taking) : null;

    private static bool IsNamed(BlueZObject found, string uuid) => string.Equals(found.GetText("UUID"), uuid, StringComparison.OrdinalIgnoreCase);

    private BlueZObject? Find((string Service, string Characteristic) place)
    {
        var service = OwnServices.FirstOrDefault(service => IsNamed(service, place.Service));
        return bus.All(BlueZObject.Characteristic).FirstOrDefault(found => found.GetPath("Service") == service?.Path && IsNamed(found, place.Characteristic));
    }

    private async Task Call(string method, string failure, CancellationToken cancellation)
    {
        try
        {
            await bus.Call(Path, BlueZObject.Device, method).WaitAsync(cancellation).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName is "org.bluez.Error.AlreadyConnected" or "org.bluez.Error.AlreadyExists")
        {
            // So much the better.
        }
        catch (DBusErrorReplyException ex)
        {
            LogManager.Trace($"{method} failed: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            throw new RadioException(LinkStatusCode.CONNECT_ERROR, failure);
        }
    }
}
