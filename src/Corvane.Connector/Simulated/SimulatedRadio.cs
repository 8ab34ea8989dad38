/*
 * Plays a Bluetooth radio over a set of simulated devices. Scan starts Listen in the background,
 * which reports what is in reach every second until StopScan or another Scan cancels it. Connect
 * finds a computer by its address, waits a moment, has the diver confirm a PIN if one is due, and
 * keeps the new SimulatedLink in _links until that link ends. PinRequested puts the question, and
 * AnswerPin lets the waiting Connect or Pair go on.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>The radio that finds and connects simulated dive computers.</summary>
public sealed class SimulatedRadio(SimulatedComputers computers) : IRadio
{
    private const string OutOfReach = "dc_bt/error_dict_not_found";
    private const string NotPaired = "dc_bt/not_paired";

    private static readonly TimeSpan BetweenBroadcasts = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan Connecting = TimeSpan.FromMilliseconds(300);

    private readonly ConcurrentDictionary<string, SimulatedLink> _links = new();
    private readonly PinQuestions _pins = new();
    private CancellationTokenSource? _scan;

    public event Action<DiscoveredDevice>? Discovered;
    public event Action<DiscoveredDevice>? Updated;
    public event Action<DiscoveredDevice>? Removed;
    public event Action<string>? Disconnected;

    public event Action<PinCommand>? PinRequested
    {
        add => _pins.Asked += value;
        remove => _pins.Asked -= value;
    }

    /// <summary>These scans last until they are stopped.</summary>
    public event Action? ScanFinished
    {
        add { }
        remove { }
    }

    public RequestAvailableScanTypesResult GetScanTypes() => new() { Success = true, AvailableScanTypes = [ConnectionKinds.LowEnergy] };

    public Task<ScanForDevicesResult> Scan(int kind)
    {
        var scan = new CancellationTokenSource();
        // Swapped in one step, so that each call cancels just the scan it displaced, even when two
        // calls overlap.
        Interlocked.Exchange(ref _scan, scan)?.Cancel();
        _ = Task.Run(() => Listen(scan.Token));
        return Task.FromResult(new ScanForDevicesResult { Success = true, InitiatedScanType = kind });
    }

    public Task<StopScanForDevicesResult> StopScan()
    {
        Interlocked.Exchange(ref _scan, null)?.Cancel();
        return Task.FromResult(new StopScanForDevicesResult { Success = true });
    }

    public Task<GetBondedDevicesResult> GetBondedDevices()
        => Task.FromResult(new GetBondedDevicesResult { Success = true, BondedDevices = [.. computers.InReach().Where(device => device.Bonded)] });

    public async Task<RadioConnection> Connect(string deviceId, int kind, CancellationToken cancellation)
    {
        if (Find(deviceId) is not { } computer)
        {
            // A device that is in reach but is no dive computer gets its own error, so that it can
            // be told from one that isn't there.
            return computers.InReach().Any(device => device.Id == deviceId)
                ? Failure(LinkStatusCode.CONNECT_ERROR_NO_SERVICE, "dc_bt/no_dive_computer")
                : Failure(LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, OutOfReach);
        }

        if (computer.IsConnected) return Failure(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/already_connected");
        try
        {
            await Task.Delay(Connecting, MachinePorts.Clock, cancellation).ConfigureAwait(false);
            // This uses the refusal up before any PIN is asked for, so the next attempt gets as
            // far as the pairing.
            if (computer.RefusesConnection()) return Failure(LinkStatusCode.CONNECT_ERROR, "dc_bt/unable_to_connect_error");
            if (!await Pair(computer, cancellation).ConfigureAwait(false)) return Failure(LinkStatusCode.CONNECT_ERROR, NotPaired);
        }
        catch (OperationCanceledException)
        {
            return Failure(LinkStatusCode.CONNECT_ERROR, "dc_bt/connection_cancelled");
        }

        var link = _links[deviceId] = new(computer);
        link.OnDeviceDisconnected += (_, _) =>
        {
            // Removed before the event is raised: a handler that connects again at once would
            // otherwise have its new link taken out here.
            _links.TryRemove(deviceId, out var _);
            Disconnected.Raise(deviceId);
        };
        return new(new() { Success = true, DeviceId = deviceId, ConnectionKind = ConnectionKinds.LowEnergy, ConnectionProtocol = computer.ConnectionProtocol }, link);
    }

    public Task<QueryConnectionProtocolResult> GetProtocols(string deviceId, int kind) => Task.FromResult<QueryConnectionProtocolResult>(Find(deviceId) is { } computer
        ? new() { Success = true, ConnectionProtocols = [computer.ConnectionProtocol] }
        : new() { ErrorCode = LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, ErrorMessage = LocalizeHelper.Get(OutOfReach) });

    public async Task<PairingResult> Pair(string deviceId, int kind)
    {
        if (Find(deviceId) is not { } computer) return new() { ErrorCode = LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, ErrorMessage = LocalizeHelper.Get(OutOfReach) };
        // Without a PIN this succeeds at once. Otherwise it waits for the diver's answer, and no
        // cancellation cuts that short, unlike in Connect.
        return await Pair(computer, CancellationToken.None).ConfigureAwait(false)
            ? new() { Success = true }
            : new() { ErrorCode = LinkStatusCode.CONNECT_ERROR, ErrorMessage = LocalizeHelper.Get(NotPaired) };
    }

    public void AnswerPin(PinCommand answer) => _pins.Answer(answer);

    public Task<DisconnectDeviceResult> Disconnect(string deviceId)
    {
        // An unknown address, or a link that has already ended, counts as success too.
        if (_links.TryGetValue(deviceId, out var link)) link.Disconnect();
        return Task.FromResult(new DisconnectDeviceResult { Success = true });
    }

    public async ValueTask DisposeAsync()
    {
        await StopScan().ConfigureAwait(false);
        // Keys is a snapshot, so links can take themselves out of the dictionary while this loop
        // runs.
        foreach (var deviceId in _links.Keys) await Disconnect(deviceId).ConfigureAwait(false);
    }

    private static RadioConnection Failure(int code, string term) => new(new() { ErrorCode = code, ErrorMessage = LocalizeHelper.Get(term) });

    /// <summary>
    /// The address is read anew at each call, as the faults file can change it; from then on the
    /// old one finds nothing.
    /// </summary>
    private SimulatedDiveComputer? Find(string deviceId) => computers.All.FirstOrDefault(computer => computer.Id == deviceId);

    /// <summary>Asks the diver for the dive computer's PIN, if it has one.</summary>
    private async Task<bool> Pair(SimulatedDiveComputer computer, CancellationToken cancellation)
    {
        if (computer.Pin is not { } pin) return true;
        // A PIN to be compared goes along with the question for the diver to see; for one to be
        // typed, null is passed instead. Only an answer equal to the PIN pairs the computer.
        if (await _pins.Ask(computer.Id, computer.ComparesPin ? pin : null).WaitAsync(cancellation).ConfigureAwait(false) != pin) return false;
        computer.Pair();
        return true;
    }

    private async Task Listen(CancellationToken stopped)
    {
        // Belongs to one scan, so a new scan reports each device as discovered again.
        var heard = new Dictionary<string, DiscoveredDevice>();
        using var rhythm = new PeriodicTimer(BetweenBroadcasts, MachinePorts.Clock);
        try
        {
            // The first round comes at once and the others at each tick. A stop is noticed at the
            // wait, which throws, so a round that has begun is finished.
            do
            {
                var inReach = computers.InReach();
                foreach (var device in inReach) (heard.TryAdd(device.Id, device) ? Discovered : Updated).Raise(device);
                // A device is lost only if it is out of reach and Find doesn't know it either; a
                // computer that is merely out of reach stays in the list. Once removed, it counts
                // as discovered when it is heard again.
                foreach (var device in heard.Values.Where(device => Find(device.Id) is null).ExceptBy(inReach.Select(device => device.Id), device => device.Id).ToArray())
                {
                    heard.Remove(device.Id);
                    Removed.Raise(device);
                }
            }
            while (await rhythm.WaitForNextTickAsync(stopped).ConfigureAwait(false));
        }
        catch (OperationCanceledException)
        {
            // The scan was stopped.
        }
    }
}
