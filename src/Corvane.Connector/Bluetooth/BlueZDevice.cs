using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>A device that BlueZ knows.</summary>
internal sealed class BlueZDevice(BlueZBus bus, BlueZAdapter adapter, BlueZObject known)
{
    public string Path => known.Path;

    public string Address { get; } = known.GetText("Address")!;

    public bool IsConnected => Now?.Is("Connected") ?? false;

    /// <summary>Whether BlueZ remembers a pairing, which the device may have forgotten.</summary>
    public bool IsPaired => Now?.Is("Paired") ?? false;

    /// <summary>Whether a search hears the device now.</summary>
    public bool IsHeard => Now?.Has("RSSI") ?? false;

    /// <summary>Whether the diver was asked about it while it was attended to.</summary>
    public bool WasAskedAbout => adapter.HasAsked(Path);

    /// <summary>The device's services as far as they are known: all of them once it is connected.</summary>
    public IEnumerable<BlueZObject> OwnServices => bus.All(BlueZObject.Service).Where(service => service.GetPath("Device") == Path);

    public IEnumerable<BlueZObject> Characteristics => bus.All(BlueZObject.Characteristic).Where(found => found.Path.StartsWith(Path + "/", StringComparison.Ordinal));

    private BlueZObject? Now => bus.Find(Path, BlueZObject.Device);

    public static BluetoothDevice Describe(BlueZObject device) => new(device.GetText("Address")!)
    {
        // The alias is no name: BlueZ makes one up where there is none.
        Name = device.GetText("Name"),
        IsClassic = device.Has("Class"),
        IsPaired = device.Is("Paired"),
        IsConnected = device.Is("Connected"),
        SignalStrength = device.Get("RSSI", VariantValueType.Int16)?.GetInt16() ?? 0,
        Services = device.GetTexts("UUIDs"),
        ManufacturerData = device.Get("ManufacturerData", VariantValueType.Dictionary)?.GetDictionary<ushort, VariantValue>()
            .Select(data => (byte[])[(byte)data.Key, (byte)(data.Key >> 8), .. data.Value.GetArray<byte>()]).FirstOrDefault(),
    };

    public BluetoothDevice Describe() => Describe(Now ?? known);

    /// <inheritdoc cref="BlueZAdapter.Attend"/>
    public Task<T> Attend<T>(Func<Task<T>> work) => adapter.Attend(Path, work);

    /// <summary>Whether the device may have failed because it has forgotten its pairing. There can be other reasons.</summary>
    public bool MayHaveForgotten(DBusErrorReplyException failure)
        => IsPaired && failure.ErrorMessage is "br-connection-canceled" or "br-connection-key-missing" or "le-connection-abort-by-local";

    /// <summary>Ends when it is in reach, and fails when that takes too long.</summary>
    /// <inheritdoc cref="BlueZAdapter.Hear"/>
    public Task<BlueZDevice> Hear(int kind, CancellationToken cancellation) => adapter.Hear(Address, kind, cancellation);

    /// <summary>BlueZ gives up the keys of its pairing, and all that it knows of it.</summary>
    public Task Forget() => adapter.Forget(Path);

    /// <summary>Fails with BlueZ's refusal.</summary>
    public Task Connect(CancellationToken cancellation) => Call("Connect", cancellation);

    /// <summary>Waits until the device's services are known.</summary>
    public Task Resolve(CancellationToken cancellation) => bus.WaitFor(
        () => !IsConnected ? throw new RadioException(ConnectionStatusCodes.STATUS_GATTERROR, "dc_bt/unable_to_connect_error") : Now!.Is("ServicesResolved") ? Now : null,
        Timeout.InfiniteTimeSpan,
        cancellation);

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

    /// <summary>The diver is asked for a PIN if the device has one. Does nothing when it is paired: BlueZ would try another kind of Bluetooth.</summary>
    public async Task Pair(CancellationToken cancellation)
    {
        if (IsPaired) return;
        try
        {
            await Call("Pair", cancellation).ConfigureAwait(false);
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"The device was not paired: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            throw new RadioException(ConnectionStatusCodes.STATUS_PAIRING_CANCELLED, "dc_bt/not_paired");
        }
    }

    /// <summary>BlueZ doesn't always tell that a device is connected.</summary>
    public Task ReadAgain() => bus.ReadAgain(Path, BlueZObject.Device);

    private async Task Call(string method, CancellationToken cancellation)
    {
        try
        {
            await bus.Call(Path, BlueZObject.Device, method).WaitAsync(cancellation).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorName is "org.bluez.Error.AlreadyConnected" or "org.bluez.Error.AlreadyExists")
        {
            // So much the better.
        }

        await ReadAgain().ConfigureAwait(false);
    }
}
