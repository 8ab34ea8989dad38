using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>The Bluetooth of a Linux machine, through BlueZ.</summary>
/// <param name="systemBus">The address of another bus than the system's.</param>
public sealed partial class BlueZBluetooth(string? systemBus = null) : IBluetooth
{
    /// <summary>Newer versions of BlueZ say so of a classic device that has forgotten its pairing.</summary>
    private const string KeyMissing = "br-connection-key-missing";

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

    public event Action<string>? PinSettled
    {
        add => _pins.Settled += value;
        remove => _pins.Settled -= value;
    }

    public async Task<BluetoothDevice> Find(string address, CancellationToken cancellation) => (await Find(address, ConnectionKinds.DualMode, cancellation).ConfigureAwait(false)).Describe();

    public Task<IGattLink> Connect(string address, CancellationToken cancellation) => Connect<IGattLink>(
        address,
        ConnectionKinds.LowEnergy,
        async (device, hold) => await device.Connect(cancellation).ConfigureAwait(false) ? new BlueZGattLink(_bus!, device, hold) : null,
        cancellation);

    public Task<ISerialLine> ConnectSerialLine(string address, CancellationToken cancellation) => Connect<ISerialLine>(address, ConnectionKinds.Classic, async (device, hold) =>
    {
        // BlueZ would do it by itself, and ask others for the PIN.
        await device.Pair(cancellation).ConfigureAwait(false);
        try
        {
            var port = await _serialPorts!.Open(device.Path, cancellation).ConfigureAwait(false);
            await device.ReadAgain().ConfigureAwait(false);
            await hold.GoOn().ConfigureAwait(false);
            return new BlueZSerialLine(_bus!, device, hold, port);
        }
        catch (DBusErrorReplyException ex) when (ex.ErrorMessage == KeyMissing)
        {
            return null;
        }
    }, cancellation);

    public async Task Pair(string address, CancellationToken cancellation)
    {
        var device = await Find(address, ConnectionKinds.DualMode, cancellation).ConfigureAwait(false);
        if (_links.TryGetValue(device.Address, out var link) && !link.Ended.IsCompleted)
        {
            await device.Pair(cancellation).ConfigureAwait(false);
            return;
        }

        var hold = await Take(device).ConfigureAwait(false);
        try
        {
            await device.Pair(cancellation).ConfigureAwait(false);
        }
        finally
        {
            // BlueZ connects it for that.
            await device.Disconnect().ConfigureAwait(false);
            await hold.Release().ConfigureAwait(false);
        }
    }

    public void AnswerPin(PinCommand answer) => _pins.Settle(answer.DeviceID, answer.Pin);

    public async ValueTask DisposeAsync()
    {
        await StopScan().ConfigureAwait(false);
        await Task.WhenAll(_links.Values.Where(link => !link.Ended.IsCompleted).Select(link => link.Disconnect())).ConfigureAwait(false);
        _bus?.Dispose();
        _serialPorts?.Dispose();
    }

    /// <summary>Nothing stays connected when it fails.</summary>
    /// <param name="connect">Gives none when the link has broken off, or the device has forgotten its key.</param>
    private async Task<T> Connect<T>(string address, int kind, Func<BlueZDevice, BlueZHold, Task<T?>> connect, CancellationToken cancellation)
        where T : class, IBluetoothLink
    {
        var device = await Find(address, kind, cancellation).ConfigureAwait(false);
        var hold = await Take(device).ConfigureAwait(false);
        try
        {
            var link = await Reach(device, kind, hold, connect, cancellation).ConfigureAwait(false);
            _links[device.Address] = link;
            return link;
        }
        catch (Exception ex)
        {
            await device.Disconnect().ConfigureAwait(false);
            await hold.Release().ConfigureAwait(false);
            if (ex is DBusExceptionBase failure) throw BlueZBus.Explain(failure);
            throw;
        }
    }

    /// <summary>Fails when another connector has the device.</summary>
    private async Task<BlueZHold> Take(BlueZDevice device)
    {
        // BlueZ would give both the same link, on which they took each other's answers.
        if (!LockFile.TryTake(GetClaimPath(device.Address), out var claim, FileOptions.DeleteOnClose)) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/connected_elsewhere");
        // Somebody has just let go of it, for which BlueZ needs seconds, or has ended without that, perhaps while connecting it.
        await device.HangUp().ConfigureAwait(false);
        var hold = device.Take(claim);
        await hold.Begin().ConfigureAwait(false);
        return hold;
    }

    /// <summary>A device that has forgotten its pairing is paired anew if the diver wants that.</summary>
    private async Task<T> Reach<T>(BlueZDevice device, int kind, BlueZHold hold, Func<BlueZDevice, BlueZHold, Task<T?>> connect, CancellationToken cancellation)
        where T : class, IBluetoothLink
    {
        var brokenLinks = 0;
        for (var isSecond = false; ; isSecond = !isSecond)
        {
            await hold.Rest().ConfigureAwait(false);
            try
            {
                if (await connect(device, hold).ConfigureAwait(false) is { } link) return link;
                brokenLinks++;
            }
            catch (DBusErrorReplyException ex) when (device.IsPaired && !isSecond)
            {
                LogManager.Trace($"A paired device doesn't become connected: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            }

            if (!device.IsPaired) throw device.WasAskedAbout ? BlueZDevice.NotPaired() : Unreached();
            await hold.GoOn().ConfigureAwait(false);
            device = await device.Hear(kind, cancellation).ConfigureAwait(false);
            if (!isSecond) continue;
            // Twice in a row is no chance. But at the edge of reach links break off like those of a device that has forgotten its pairing.
            if (brokenLinks < 2 || (kind == ConnectionKinds.LowEnergy && device.IsFar)) throw Unreached();
            await _pins.ConfirmNewPairing(device.Address, cancellation).ConfigureAwait(false);
            // At the beginning of a search the adapter hears the device at once, otherwise perhaps ten seconds later.
            await hold.Rest().ConfigureAwait(false);
            await device.Forget().ConfigureAwait(false);
            await hold.GoOn().ConfigureAwait(false);
            device = await device.Hear(kind, cancellation).ConfigureAwait(false);
            brokenLinks = 0;
        }
    }

    private static RadioException Unreached() => new(ConnectionStatusCodes.STATUS_GATTERROR, "dc_bt/unable_to_connect_error");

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
