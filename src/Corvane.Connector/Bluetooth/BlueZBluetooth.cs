using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>The Bluetooth of a Linux machine, through BlueZ.</summary>
/// <param name="systemBus">The address of another bus than the system's.</param>
public sealed partial class BlueZBluetooth(string? systemBus = null) : IBluetooth
{
    /// <summary>So long BlueZ and adapters may take to come back.</summary>
    private static readonly TimeSpan TimeToRestart = TimeSpan.FromSeconds(1);

    private readonly ConcurrentDictionary<string, IBluetoothLink> _links = new();
    private readonly PinQuestions _pins = new();
    private readonly Turns _adapterTurns = new();
    private BlueZBus? _bus;
    private BlueZSerialPorts? _serialPorts;
    private BlueZAdapter? _adapter;

    public event Action<PinCommand>? PinRequested
    {
        add => _pins.Asked += value;
        remove => _pins.Asked -= value;
    }

    public async Task<BluetoothDevice> Find(string address, CancellationToken cancellation) => (await Find(address, ConnectionKinds.DualMode, cancellation).ConfigureAwait(false)).Device.Describe();

    public Task<IGattLink> Connect(string address, CancellationToken cancellation) => Connect<IGattLink>(address, ConnectionKinds.LowEnergy, async (device, claim) =>
    {
        await device.Connect(cancellation).ConfigureAwait(false);
        await device.Resolve(cancellation).ConfigureAwait(false);
        return new BlueZGattLink(_bus!, device, claim);
    }, cancellation);

    public Task<ISerialLine> ConnectSerialLine(string address, CancellationToken cancellation) => Connect<ISerialLine>(address, ConnectionKinds.Classic, async (device, claim) =>
    {
        // BlueZ would do it by itself, and ask others for the PIN.
        if (!device.IsPaired) await device.Pair(cancellation).ConfigureAwait(false);
        return new BlueZSerialLine(_bus!, device, claim, await _serialPorts!.Open(device.Path, cancellation).ConfigureAwait(false));
    }, cancellation);

    public async Task Pair(string address, CancellationToken cancellation)
    {
        var (adapter, device) = await Find(address, ConnectionKinds.DualMode, cancellation).ConfigureAwait(false);
        var wasConnected = device.IsConnected;
        await adapter.InSilence(() => device.Pair(cancellation)).ConfigureAwait(false);
        // BlueZ connects it for that.
        if (!wasConnected) await device.Disconnect().ConfigureAwait(false);
    }

    public void AnswerPin(PinCommand answer) => _pins.Answer(answer);

    public async ValueTask DisposeAsync()
    {
        await StopScan().ConfigureAwait(false);
        await Task.WhenAll(_links.Values.Where(link => !link.Ended.IsCompleted).Select(link => link.Disconnect())).ConfigureAwait(false);
        _bus?.Dispose();
        _serialPorts?.Dispose();
    }

    /// <summary>Nothing stays connected when it fails.</summary>
    private async Task<T> Connect<T>(string address, int kind, Func<BlueZDevice, IDisposable?, Task<T>> connect, CancellationToken cancellation)
        where T : IBluetoothLink
    {
        var (adapter, device) = await Find(address, kind, cancellation).ConfigureAwait(false);
        // BlueZ would give both the same link, on which they took each other's answers.
        if (!LockFile.TryTake(GetClaimPath(device.Address), out var claim, FileOptions.DeleteOnClose)) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/connected_elsewhere");
        try
        {
            var link = await adapter.InSilence(() => connect(device, claim)).ConfigureAwait(false);
            _links[device.Address] = link;
            return link;
        }
        catch (Exception ex)
        {
            await device.Disconnect().ConfigureAwait(false);
            claim?.Dispose();
            if (ex is DBusExceptionBase failure) throw BlueZBus.Explain(failure);
            throw;
        }
    }

    private async Task<(BlueZAdapter Adapter, BlueZDevice Device)> Find(string address, int kind, CancellationToken cancellation)
    {
        var adapter = await GetAdapter().ConfigureAwait(false);
        return (adapter, await adapter.Find(address, kind, cancellation).ConfigureAwait(false));
    }

    /// <summary>Locked by the connector that speaks with the device.</summary>
    private string GetClaimPath(string address)
        => Path.Combine(Path.GetTempPath(), SafeFileName.FromText($"corvane {address} {systemBus ?? DBusAddress.System}"));

    /// <summary>Fails when there is no Bluetooth, or when it is off.</summary>
    private Task<BlueZAdapter> GetAdapter() => _adapterTurns.Take(async () =>
    {
        if (_adapter is { IsOff: false }) return _adapter;
        var bus = await GetBus().ConfigureAwait(false);
        var patience = _adapter is null ? TimeSpan.Zero : TimeToRestart;
        if (await bus.WaitFor(() => BlueZAdapter.Find(bus), patience, CancellationToken.None).ConfigureAwait(false) is not { } found)
        {
            throw bus.All(BlueZObject.Adapter).Any()
                ? new RadioException(ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, "dc_bt/turn_bluetooth_on_mobile")
                : new RadioException(LinkStatusCode.NO_BLUETOOTH_RADIO, "dc_bt/no_bluetooth");
        }

        if (_pins.HasListener) await BlueZAgent.Register(bus).ConfigureAwait(false);
        return _adapter = new(bus, found.Path);
    });

    private async Task<BlueZBus> GetBus()
    {
        if (_bus is { IsClosed: false }) return _bus;
        try
        {
            var bus = await BlueZBus.Open(systemBus ?? DBusAddress.System).ConfigureAwait(false);
            _serialPorts = new(await BlueZBus.Open(systemBus ?? DBusAddress.System, isSilent: true).ConfigureAwait(false));
            _bus = bus;
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"No system bus: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            throw new RadioException(LinkStatusCode.NO_BLUETOOTH_RADIO, "dc_bt/no_bluetooth");
        }

        _bus.Serve(new BlueZAgent(AskForPin));
        return _bus;
    }

    private Task<string?> AskForPin(string device, string? shown) => _pins.Ask(_bus!.Find(device, BlueZObject.Device)!.GetText("Address")!, shown);
}
