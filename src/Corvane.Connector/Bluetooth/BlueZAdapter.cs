using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>
/// The machine's Bluetooth adapter, from the moment when it is on until it is off. Its search for devices rests while one
/// of them is being connected or paired, which it would disturb.
/// </summary>
internal sealed class BlueZAdapter
{
    private static readonly TimeSpan TimeToFind = TimeSpan.FromSeconds(20);

    private readonly BlueZBus _bus;
    private readonly string _path;
    private readonly Turns _turns = new();

    /// <summary>What is searched for, one of <see cref="ConnectionKinds"/> for each search.</summary>
    private readonly List<int> _searches = [];
    private int _rests;

    /// <summary>The kind of Bluetooth that BlueZ searches now; none while the search rests.</summary>
    private string? _transport;

    /// <param name="bus">On which BlueZ is.</param>
    /// <param name="path">Its own.</param>
    /// <param name="agent">Answers BlueZ's questions.</param>
    public BlueZAdapter(BlueZBus bus, string path, BlueZAgent agent)
    {
        (_bus, _path, Agent) = (bus, path, agent);
        bus.Changed += Hear;
        bus.Removed += HearRemoval;
        if (bus.Find(path, BlueZObject.Adapter)?.Is("Powered") != true) End();
    }

    /// <summary>Answers BlueZ's questions about devices.</summary>
    public BlueZAgent Agent { get; }

    /// <summary>It was switched off or taken away, BlueZ has ended, or it doesn't search any more. It never comes back, but another one may.</summary>
    public bool IsOff { get; private set; }

    /// <summary>The devices that the adapter hears, and those that BlueZ remembers.</summary>
    public IEnumerable<BlueZObject> Devices => _bus.All(BlueZObject.Device).Where(device => device.GetPath("Adapter") == _path);

    /// <summary>The adapter to use; none when none is switched on.</summary>
    public static BlueZObject? Find(BlueZBus bus)
        => bus.All(BlueZObject.Adapter).Where(adapter => adapter.Is("Powered")).MinBy(adapter => adapter.Path, StringComparer.Ordinal);

    /// <param name="kind">One of <see cref="ConnectionKinds"/>.</param>
    public async Task StartSearch(int kind)
    {
        await Change(() => _searches.Add(kind)).ConfigureAwait(false);
        if (IsOff) throw new RadioException(LinkStatusCode.SCAN_ERROR, "dc_bt/search_ended");
    }

    public Task StopSearch(int kind) => Change(() => _searches.Remove(kind));

    /// <summary>The device with the address. BlueZ soon forgets those that aren't paired, so it may have to be searched for.</summary>
    public async Task<BlueZDevice> Find(string address, int kind, CancellationToken cancellation)
        => Look(address) ?? await Hear(address, kind, cancellation).ConfigureAwait(false);

    /// <summary>The device with the address, once it is in reach.</summary>
    public async Task<BlueZDevice> Hear(string address, int kind, CancellationToken cancellation)
    {
        await StartSearch(kind).ConfigureAwait(false);
        try
        {
            return await _bus.WaitFor(() => Look(address) is { IsHeard: true } heard ? heard : null, TimeToFind, cancellation).ConfigureAwait(false)
                ?? throw new RadioException(LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, "dc_bt/error_dict_not_found");
        }
        finally
        {
            await StopSearch(kind).ConfigureAwait(false);
        }
    }

    /// <param name="device">Its path.</param>
    public Task Forget(string device) => Call("RemoveDevice", "o", (ref MessageWriter writer) => writer.WriteObjectPath(device));

    /// <summary>The search rests until <see cref="GoOn"/> was called as often.</summary>
    public Task Rest() => Change(() => _rests++);

    public Task GoOn() => Change(() => _rests--);

    private BlueZDevice? Look(string address)
    {
        if (IsOff) throw new RadioException(ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, "dc_bt/turn_bluetooth_on_mobile");
        return Devices.FirstOrDefault(device => string.Equals(device.GetText("Address"), address, StringComparison.OrdinalIgnoreCase)) is { } device ? new(_bus, this, device) : null;
    }

    private Task<bool> Change(Action change) => _turns.Take(async () =>
    {
        change();
        var transport = _rests > 0 ? null : _searches.Distinct().ToArray() switch
        {
            [] => null,
            [ConnectionKinds.Classic] => "bredr",
            [ConnectionKinds.LowEnergy] => "le",
            _ => "auto",
        };
        if (transport == _transport || IsOff) return true;
        var wasSearching = _transport is not null;
        _transport = transport;
        try
        {
            if (wasSearching) await Call("StopDiscovery").ConfigureAwait(false);
            if (transport is null) return true;
            // Without limits BlueZ keeps silent about a device whose signal stays the same.
            await Call("SetDiscoveryFilter", "a{sv}", (ref MessageWriter writer) => writer.WriteDictionary([new("Transport", transport), new("RSSI", (short)-127)])).ConfigureAwait(false);
            await Call("StartDiscovery").ConfigureAwait(false);
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"The search for devices wasn't {(transport is null ? "stopped" : "started")}: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            if (transport is not null) End();
        }

        return true;
    });

    private Task Call(string method, string? signature = null, BlueZBus.WriteArguments? arguments = null) => _bus.Call(_path, BlueZObject.Adapter, method, signature, arguments);

    private void Hear(BlueZObject changed, IReadOnlyDictionary<string, VariantValue> news)
    {
        if (changed.Path == _path && !changed.Is("Powered")) End();
    }

    private void HearRemoval(BlueZObject removed)
    {
        if (removed.Path == _path) End();
    }

    private void End()
    {
        _bus.Changed -= Hear;
        _bus.Removed -= HearRemoval;
        IsOff = true;
    }
}
