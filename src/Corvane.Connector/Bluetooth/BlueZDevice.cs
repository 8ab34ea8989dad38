using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>A device that BlueZ knows.</summary>
internal sealed class BlueZDevice(BlueZBus bus, BlueZAdapter adapter, BlueZObject known)
{
    /// <summary>In dBm.</summary>
    private const int FaintestNear = -85;

    /// <summary>What BlueZ needs to let go of a device after it has said that it has.</summary>
    private static readonly TimeSpan TimeToLetGo = TimeSpan.FromSeconds(2);

    public string Path => known.Path;

    public string Address { get; } = known.GetText("Address")!;

    public bool IsConnected => Now?.Is("Connected") ?? false;

    /// <summary>Whether BlueZ remembers a pairing, which the device may have forgotten.</summary>
    public bool IsPaired => Now?.Is("Paired") ?? false;

    /// <summary>Whether a search hears the device now.</summary>
    public bool IsHeard => Now?.Has("RSSI") ?? false;

    /// <summary>Whether the diver was asked about it since this program holds it.</summary>
    public bool WasAskedAbout => adapter.Agent.HasAsked(this);

    /// <summary>When it was found, it was heard so faintly that links may well break off.</summary>
    public bool IsFar => Describe(known).SignalStrength < FaintestNear;

    /// <summary>The device's services as far as they are known: all of them once it is connected.</summary>
    public IEnumerable<BlueZObject> OwnServices => bus.All(BlueZObject.Service).Where(service => service.GetPath("Device") == Path);

    public IEnumerable<BlueZObject> Characteristics => bus.All(BlueZObject.Characteristic).Where(found => found.Path.StartsWith(Path + "/", StringComparison.Ordinal));

    private BlueZObject? Now => bus.Find(Path, BlueZObject.Device);

    /// <summary>Why a device isn't connected that the diver was asked about.</summary>
    public static RadioException NotPaired() => new(ConnectionStatusCodes.STATUS_PAIRING_CANCELLED, "dc_bt/not_paired");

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

    /// <summary>Ends when it is in reach, and fails when that takes too long.</summary>
    /// <inheritdoc cref="BlueZAdapter.Hear"/>
    public Task<BlueZDevice> Hear(int kind, CancellationToken cancellation) => adapter.Hear(Address, kind, cancellation);

    /// <summary>BlueZ gives up the keys of its pairing, and all that it knows of it.</summary>
    public Task Forget() => adapter.Forget(Path);

    /// <summary>
    /// Ends when the device's services are known. False when it was connected, but its link has broken off before that. Fails
    /// with BlueZ's refusal.
    /// </summary>
    public async Task<bool> Connect(CancellationToken cancellation)
    {
        var wasConnected = false;
        bus.Changed += Note;
        try
        {
            await Call("Connect", cancellation).ConfigureAwait(false);
        }
        catch (DBusErrorReplyException ex) when (wasConnected)
        {
            LogManager.Trace($"The link has broken off: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
        finally
        {
            bus.Changed -= Note;
        }

        return await Resolve(cancellation).ConfigureAwait(false);

        void Note(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news) => wasConnected |= changed.Path == Path && changed.Is("Connected");
    }

    /// <summary>Waits until the device's services are known. False when its link ends before that.</summary>
    public async Task<bool> Resolve(CancellationToken cancellation)
    {
        await bus.WaitFor(() => !IsConnected || Now!.Is("ServicesResolved") ? this : null, Timeout.InfiniteTimeSpan, cancellation).ConfigureAwait(false);
        return IsConnected;
    }

    /// <param name="claim">Ends with the hold.</param>
    public BlueZHold Take(IDisposable? claim) => new(adapter, this, claim);

    /// <summary>Ends the link, and attempts to connect or to pair the device. Nobody is asked about it any more.</summary>
    public Task Disconnect()
    {
        adapter.Agent.Refuse(this);
        return HangUp();
    }

    /// <summary>Ends the link, or the attempt to make one, whoever has made it.</summary>
    public async Task HangUp()
    {
        try
        {
            await bus.Call(Path, BlueZObject.Device, "Disconnect").ConfigureAwait(false);
            await bus.WaitFor(() => IsConnected ? null : this, TimeToLetGo, CancellationToken.None).ConfigureAwait(false);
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
            throw NotPaired();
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
