/*
 * Connects Low Energy devices through BlueZ and gives failures back as results, which Answer makes
 * from the exceptions it knows. Work with a device starts at GetAdapter, which opens the bus
 * through GetBus when needed and keeps both until the bus is closed or the adapter is off. Connect
 * puts the new link into _links with its TellEnd task, which frees the claim file and raises
 * Disconnected, and Disconnect awaits that task. BlueZ's questions for a PIN go from the agent
 * through _pins to PinRequested, and come back through AnswerPin.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;
using Tmds.DBus.Protocol;

namespace Corvane.Connector;

/// <summary>The Bluetooth of a Linux machine, through BlueZ. It finds and connects Low Energy devices, whatever kind is asked for.</summary>
/// <param name="systemBus">The address of another bus than the system's.</param>
public sealed partial class BlueZRadio(string? systemBus = null) : IRadio
{
    /// <summary>So long BlueZ and adapters may take to come back.</summary>
    private static readonly TimeSpan TimeToRestart = TimeSpan.FromSeconds(1);

    /// <summary>The last link with each device, and the task that ends when everybody knows that it has ended.</summary>
    private readonly ConcurrentDictionary<string, (DiveComputerLink Link, Task End)> _links = new();
    private readonly PinQuestions _pins = new();
    private readonly Turns _adapterTurns = new();
    private BlueZBus? _bus;
    private BlueZAdapter? _adapter;

    public event Action<string>? Disconnected;

    public event Action<PinCommand>? PinRequested
    {
        add => _pins.Asked += value;
        remove => _pins.Asked -= value;
    }

    public async Task<RadioConnection> Connect(string deviceId, int kind, CancellationToken cancellation)
    {
        // Both are set from inside the work below, because Answer gives back the response alone.
        // They tell afterwards how far the attempt came.
        DiveComputerLink? link = null;
        FileStream? claim = null;
        var result = await Answer(async () =>
        {
            if (IsConnected(deviceId)) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/already_connected");
            var adapter = await GetAdapter().ConfigureAwait(false);
            var device = await adapter.Find(deviceId, cancellation).ConfigureAwait(false);
            // BlueZ would give both the same link, on which they took each other's answers.
            if (!LockFile.TryTake(GetClaimPath(deviceId), out claim, FileOptions.DeleteOnClose)) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/connected_elsewhere");
            link = await adapter.InSilence(() => Connect(device, cancellation)).ConfigureAwait(false);
            return new ConnectionResult { Success = true, DeviceId = deviceId, ConnectionKind = ConnectionKinds.LowEnergy, ConnectionProtocol = link.ConnectionProtocol };
        }).ConfigureAwait(false);
        // The link is set only when everything before it went well. Then TellEnd owns the claim
        // until the link ends; otherwise a claim already taken is given up at once, so that the
        // next attempt can take it.
        if (link is not null) _links[deviceId] = (link, TellEnd(deviceId, link, claim));
        else claim?.Dispose();
        return new(result, link);
    }

    public Task<QueryConnectionProtocolResult> GetProtocols(string deviceId, int kind) => Answer(async () =>
    {
        var device = await Find(deviceId).ConfigureAwait(false);
        return new QueryConnectionProtocolResult
        {
            Success = true,
            ConnectionProtocols = [.. DiveComputerService.All.Where(service => service.IsAmong(device.Broadcast)).Select(service => service.Protocol)],
        };
    });

    public Task<PairingResult> Pair(string deviceId, int kind) => Answer(async () =>
    {
        var device = await Find(deviceId).ConfigureAwait(false);
        await device.Pair(CancellationToken.None).ConfigureAwait(false);
        // BlueZ connects it for that.
        if (!IsConnected(deviceId)) await device.Disconnect().ConfigureAwait(false);
        return new PairingResult { Success = true };
    });

    public void AnswerPin(PinCommand answer) => _pins.Answer(answer);

    public async Task<DisconnectDeviceResult> Disconnect(string deviceId)
    {
        if (_links.TryGetValue(deviceId, out var last))
        {
            // A link that has ended by itself is not disconnected again, but its End is awaited
            // all the same. After this the claim is free and Disconnected has been raised. A
            // device that was never connected counts as success.
            if (IsConnected(deviceId)) await last.Link.Disconnect().ConfigureAwait(false);
            await last.End.ConfigureAwait(false);
        }

        return new() { Success = true };
    }

    public async ValueTask DisposeAsync()
    {
        await StopScan().ConfigureAwait(false);
        // Entries stay in _links after their links have ended; for those this only awaits a
        // finished task. The bus goes last, because ending the scan and the links still needs it.
        await Task.WhenAll(_links.Keys.Select(Disconnect)).ConfigureAwait(false);
        _bus?.Dispose();
    }

    /// <summary>
    /// Exceptions of other types than the three below go on to the caller. T needs a constructor
    /// without parameters so that a failure can be built from nothing but a code and a message.
    /// </summary>
    private static async Task<T> Answer<T>(Func<Task<T>> work)
        where T : BaseResponse, new()
    {
        try
        {
            // The await matters: if the task were returned as it is, its exceptions would pass by
            // the catch blocks.
            return await work().ConfigureAwait(false);
        }
        catch (RadioException ex)
        {
            return new() { ErrorCode = ex.Code, ErrorMessage = ex.Message };
        }
        catch (OperationCanceledException)
        {
            return new() { ErrorCode = LinkStatusCode.CONNECT_ERROR, ErrorMessage = LocalizeHelper.Get("dc_bt/connection_cancelled") };
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"BlueZ has failed: {ex}", LogManager.LOGLEVEL.ERROR);
            return new() { ErrorCode = LinkStatusCode.CONNECT_ERROR, ErrorMessage = LocalizeHelper.Get("dc_bt/unable_to_connect_error") };
        }
    }

    /// <summary>Nothing stays connected when it fails.</summary>
    private static async Task<DiveComputerLink> Connect(BlueZDevice device, CancellationToken cancellation)
    {
        try
        {
            await device.Connect(cancellation).ConfigureAwait(false);
            return await DiveComputerService.Open(device, cancellation).ConfigureAwait(false);
        }
        catch
        {
            // Reached after a failed or cancelled Connect as well as after a failed Open, so a
            // half-made connection is ended too. The first exception then goes on to Answer.
            await device.Disconnect().ConfigureAwait(false);
            throw;
        }
    }

    /// <summary>
    /// An entry alone proves nothing, since it outlives its link; the link must also be unfinished.
    /// </summary>
    private bool IsConnected(string deviceId) => _links.TryGetValue(deviceId, out var last) && !last.Link.Ended.IsCompleted;

    /// <summary>Locked by the connector that speaks with the device.</summary>
    private string GetClaimPath(string deviceId)
        => Path.Combine(Path.GetTempPath(), SafeFileName.FromText($"corvane {deviceId} {systemBus ?? DBusAddress.System}"));

    private async Task TellEnd(string deviceId, DiveComputerLink link, FileStream? claim)
    {
        await link.Ended.ConfigureAwait(false);
        // Freed before the event, so that a listener that connects again at once finds the file
        // unlocked.
        claim?.Dispose();
        Disconnected.Raise(deviceId);
    }

    private async Task<BlueZDevice> Find(string deviceId) => await (await GetAdapter().ConfigureAwait(false)).Find(deviceId, CancellationToken.None).ConfigureAwait(false);

    /// <summary>Fails when there is no Bluetooth, or when it is off.</summary>
    private Task<BlueZAdapter> GetAdapter() => _adapterTurns.Take(async () =>
    {
        // Matches neither null nor an adapter that is off, so both cases look for one anew.
        if (_adapter is { IsOff: false }) return _adapter;
        var bus = await GetBus().ConfigureAwait(false);
        // With no adapter so far, a missing one is reported without waiting. Once there has been
        // one, it may just be restarting, so the search gets TimeToRestart, one second.
        var patience = _adapter is null ? TimeSpan.Zero : TimeToRestart;
        if (await bus.WaitFor(() => BlueZAdapter.Find(bus), patience, CancellationToken.None).ConfigureAwait(false) is not { } found)
        {
            // None was usable. If BlueZ still lists an adapter, it is taken to be off; if it lists
            // none, the machine has no Bluetooth.
            throw bus.All(BlueZObject.Adapter).Any()
                ? new RadioException(ConnectDeviceResult.BLUETOOTH_NOT_ENABLED, "dc_bt/turn_bluetooth_on_mobile")
                : new RadioException(LinkStatusCode.NO_BLUETOOTH_RADIO, "dc_bt/no_bluetooth");
        }

        // Comes before _adapter is set: if it fails, the next call goes through all of this again
        // instead of using an adapter without an agent.
        await BlueZAgent.Register(bus).ConfigureAwait(false);
        return _adapter = new(bus, found.Path);
    });

    private async Task<BlueZBus> GetBus()
    {
        // A closed bus is replaced by a new one. GetAdapter is the one caller, so _bus changes
        // only within _adapterTurns.
        if (_bus is { IsClosed: false }) return _bus;
        try
        {
            _bus = await BlueZBus.Open(systemBus ?? DBusAddress.System).ConfigureAwait(false);
        }
        catch (DBusExceptionBase ex)
        {
            LogManager.Trace($"No system bus: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            throw new RadioException(LinkStatusCode.NO_BLUETOOTH_RADIO, "dc_bt/no_bluetooth");
        }

        // The agent belongs to one connection, so a new bus needs its own. It has to be served
        // before GetAdapter registers it, as BlueZ may call it from then on.
        _bus.Serve(new BlueZAgent(AskForPin));
        return _bus;
    }

    /// <summary>
    /// BlueZ names the device by its object path, while the question is asked with the device's
    /// address.
    /// </summary>
    private Task<string?> AskForPin(string device, string? shown) => _pins.Ask(_bus!.Find(device, BlueZObject.Device)!.GetText("Address")!, shown);
}
