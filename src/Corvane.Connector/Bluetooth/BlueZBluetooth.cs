using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>The Bluetooth of a Linux machine, through BlueZ.</summary>
/// <param name="systemBus">The address of another bus than the system's.</param>
public sealed partial class BlueZBluetooth(string? systemBus = null) : IBluetooth
{
    /// <summary>How long BlueZ and adapters may take to come back.</summary>
    private static readonly TimeSpan TimeToRestart = TimeSpan.FromSeconds(1);

    private readonly ConcurrentDictionary<string, IBluetoothLink> _links = new();
    private readonly PinQuestions _pins = new();
    private readonly Turns _adapterTurns = new();
    private BlueZBus? _bus;
    private BlueZAgent? _agent;
    private BlueZSerialPorts? _serialPorts;
    private BlueZAdapter? _adapter;

    public event Action<PinCommand>? PinRequested
    {
        add => _pins.Asked += value;
        remove => _pins.Asked -= value;
    }

    public async Task<BluetoothDevice> Find(string address, CancellationToken cancellation) => (await Find(address, ConnectionKinds.DualMode, cancellation).ConfigureAwait(false)).Describe();

    public Task<IGattLink> Connect(string address, CancellationToken cancellation) => Connect<IGattLink>(address, ConnectionKinds.LowEnergy, async (device, claim) =>
    {
        await device.Connect(cancellation).ConfigureAwait(false);
        await device.Resolve(cancellation).ConfigureAwait(false);
        return new BlueZGattLink(_bus!, device, claim);
    }, cancellation);

    public Task<ISerialLine> ConnectSerialLine(string address, CancellationToken cancellation) => Connect<ISerialLine>(address, ConnectionKinds.Classic, async (device, claim) =>
    {
        // BlueZ would do it by itself, and ask others for the PIN.
        await device.Pair(cancellation).ConfigureAwait(false);
        var port = await _serialPorts!.Open(device.Path, cancellation).ConfigureAwait(false);
        await device.ReadAgain().ConfigureAwait(false);
        return new BlueZSerialLine(_bus!, device, claim, port);
    }, cancellation);

    public async Task Pair(string address, CancellationToken cancellation)
    {
        var device = await Find(address, ConnectionKinds.DualMode, cancellation).ConfigureAwait(false);
        var wasConnected = device.IsConnected;
        try
        {
            await device.Attend(async () =>
            {
                await device.Pair(cancellation).ConfigureAwait(false);
                return true;
            }).ConfigureAwait(false);
        }
        finally
        {
            // BlueZ connects it for that.
            if (!wasConnected) await device.Disconnect().ConfigureAwait(false);
        }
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
        var device = await Find(address, kind, cancellation).ConfigureAwait(false);
        // BlueZ would give both the same link, on which they took each other's answers.
        if (!LockFile.TryTake(GetClaimPath(device.Address), out var claim, FileOptions.DeleteOnClose)) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/connected_elsewhere");
        try
        {
            // Somebody has just let go of it, for which BlueZ needs seconds, or has ended without that.
            if (device.IsConnected) await device.Disconnect().ConfigureAwait(false);
            var link = await Reach(device, kind, found => connect(found, claim), cancellation).ConfigureAwait(false);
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

    /// <summary>A device that has forgotten its pairing is paired anew if the diver wants that.</summary>
    private async Task<T> Reach<T>(BlueZDevice device, int kind, Func<BlueZDevice, Task<T>> connect, CancellationToken cancellation)
    {
        for (var isSecond = false; ; isSecond = true)
        {
            try
            {
                return await device.Attend(() => connect(device)).ConfigureAwait(false);
            }
            catch (DBusErrorReplyException ex) when (device.MayHaveForgotten(ex))
            {
                LogManager.Trace($"A paired device doesn't become connected: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            }

            // It may as well have gone, or the link have failed by chance: a pairing isn't given up for that.
            await device.Hear(kind, cancellation).ConfigureAwait(false);
            if (!isSecond) continue;
            await _pins.ConfirmNewPairing(device.Address).WaitAsync(cancellation).ConfigureAwait(false);
            await device.Forget().ConfigureAwait(false);
            device = await device.Hear(kind, cancellation).ConfigureAwait(false);
        }
    }

    private async Task<BlueZDevice> Find(string address, int kind, CancellationToken cancellation)
        => await (await GetAdapter().ConfigureAwait(false)).Find(address, kind, cancellation).ConfigureAwait(false);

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

        return _adapter = new(bus, found.Path, _agent!);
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

        _bus.Serve(_agent = new BlueZAgent(_bus, _pins));
        return _bus;
    }
}
