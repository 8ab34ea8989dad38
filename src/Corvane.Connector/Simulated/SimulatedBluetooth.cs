/*
 * Plays the radio for the devices that SimulatedComputers reports. Scan starts Listen in the
 * background, which compares what is in reach with what it has heard and raises the events.
 * Connections pass through one generic method that checks, waits and then builds the link; a
 * serial line is paired first. Pair puts its question through _pins and waits until AnswerPin
 * settles it. Disposal stops the search and ends the links that were kept.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Bluetooth with simulated dive computers in reach.</summary>
public sealed class SimulatedBluetooth(SimulatedComputers computers) : IBluetooth
{
    private static readonly TimeSpan BetweenBroadcasts = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan Connecting = TimeSpan.FromMilliseconds(300);

    /// <summary>
    /// The latest link to each address, kept for disposal. An ended link stays until another to the
    /// same address replaces it.
    /// </summary>
    private readonly ConcurrentDictionary<string, IBluetoothLink> _links = new();
    private readonly PinQuestions _pins = new();
    /// <summary>
    /// The running search, or null. It is only swapped atomically, so of two simultaneous calls
    /// each cancels a different search.
    /// </summary>
    private CancellationTokenSource? _scan;

    public event Action<BluetoothDevice>? Discovered;
    public event Action<BluetoothDevice>? Updated;
    public event Action<BluetoothDevice>? Removed;

    /// <summary>Never raised: simulated searches last until they are stopped.</summary>
    public event Action? ScanFinished
    {
        add { }
        remove { }
    }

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

    public Task Scan(int kind)
    {
        var scan = new CancellationTokenSource();
        // The new search takes its place before the old one is cancelled, so a StopScan in between
        // finds the new one.
        Interlocked.Exchange(ref _scan, scan)?.Cancel();
        // Not awaited: the returned task says that the search has begun, not that something was
        // found.
        _ = Task.Run(() => Listen(kind, scan.Token));
        return Task.CompletedTask;
    }

    public Task StopScan()
    {
        Interlocked.Exchange(ref _scan, null)?.Cancel();
        return Task.CompletedTask;
    }

    /// <summary>
    /// A connected computer is missing here even if it is paired, because InReach leaves it out.
    /// </summary>
    public Task<IReadOnlyList<BluetoothDevice>> GetBondedDevices() => Task.FromResult<IReadOnlyList<BluetoothDevice>>([.. computers.InReach().Where(device => device.IsPaired)]);

    public Task<BluetoothDevice> Find(string address, CancellationToken cancellation) => Task.FromResult(Find(address, ConnectionKinds.DualMode));

    public Task<IGattLink> Connect(string address, CancellationToken cancellation)
        => Connect<IGattLink>(address, ConnectionKinds.LowEnergy, () => computers.Connect(address), cancellation);

    public async Task<ISerialLine> ConnectSerialLine(string address, CancellationToken cancellation)
    {
        // Pairing comes first, and its failure keeps the line from being opened. Low Energy
        // connections skip this step.
        await Pair(address, cancellation).ConfigureAwait(false);
        return await Connect(address, ConnectionKinds.Classic, () => new SimulatedSerialLine(computers.Find(address)!), cancellation).ConfigureAwait(false);
    }

    public async Task Pair(string address, CancellationToken cancellation)
    {
        // Devices that aren't dive computers, and computers without a PIN, need no pairing.
        if (computers.Find(address) is not { Pin: { } pin } computer) return;
        // The PIN goes along only when the user is to compare it. Where it has to be typed in, the
        // question leaves it out, since it would give the answer away.
        var question = new PinCommand { DeviceID = computer.Id, PairingKind = computer.ComparesPin ? PinCommand.ConfirmPinMatch : PinCommand.ProvidePin, Pin = computer.ComparesPin ? pin : null };
        // Without a listener nobody could answer, so the computer is paired unasked. Otherwise an
        // answer other than the exact PIN, null included, ends in the exception and leaves the
        // computer unpaired.
        if (_pins.HasListener && await _pins.Ask(question, cancellation).ConfigureAwait(false) != pin) throw new RadioException(ConnectionStatusCodes.STATUS_PAIRING_CANCELLED, "dc_bt/not_paired");
        computer.Pair();
    }

    /// <summary>
    /// The device's ID leads the answer to its question; Pair asked under the same ID.
    /// </summary>
    public void AnswerPin(PinCommand answer) => _pins.Settle(answer.DeviceID, answer.Pin);

    public async ValueTask DisposeAsync()
    {
        await StopScan().ConfigureAwait(false);
        foreach (var link in _links.Values) await link.Disconnect().ConfigureAwait(false);
    }

    private BluetoothDevice Find(string address, int kind) => computers.InReach(kind).FirstOrDefault(device => device.Address.Equals(address, StringComparison.OrdinalIgnoreCase))
        ?? throw new RadioException(LinkStatusCode.BT_CONNECT_FAIL_MISSING_PERIPHERAL, "dc_bt/error_dict_not_found");

    private async Task<T> Connect<T>(string address, int kind, Func<T> connect, CancellationToken cancellation)
        where T : IBluetoothLink
    {
        // Has to come before Find: a connected computer is silent, so Find would report it as
        // missing.
        if (computers.Find(address) is { IsConnected: true }) throw new RadioException(LinkStatusCode.ALREADY_CONNECTED, "dc_bt/already_connected");
        // Called only for its exception when the device is out of reach or of the wrong kind.
        Find(address, kind);
        await Task.Delay(Connecting, MachinePorts.Clock, cancellation).ConfigureAwait(false);
        // Looked up again after the wait, as its files may have gone. A device that isn't a dive
        // computer gives null here and can't refuse.
        if (computers.Find(address)?.RefusesConnection() == true) throw new RadioException(ConnectionStatusCodes.STATUS_GATTERROR, "dc_bt/unable_to_connect_error");
        var link = connect();
        _links[link.Address] = link;
        return link;
    }

    private async Task Listen(int kind, CancellationToken stopped)
    {
        // Belongs to this search alone, so a new search reports each device as discovered again.
        var heard = new Dictionary<string, BluetoothDevice>();
        // The loop's body runs before the first tick: devices are reported at once, then every
        // second.
        using var rhythm = new PeriodicTimer(BetweenBroadcasts, MachinePorts.Clock);
        try
        {
            do
            {
                var inReach = computers.InReach(kind);
                // The first time an address is heard raises Discovered, later rounds raise
                // Updated. A device that was removed and returns is discovered anew.
                foreach (var device in inReach) (heard.TryAdd(device.Address, device) ? Discovered : Updated).Raise(device);
                // Silence isn't enough for removal: a computer that has just been connected is out
                // of reach, but Find still knows it, so it stays. It goes when its files do.
                // ToArray ends the query before the loop changes heard.
                foreach (var device in heard.Values.Where(device => computers.Find(device.Address) is null).ExceptBy(inReach.Select(device => device.Address), device => device.Address).ToArray())
                {
                    heard.Remove(device.Address);
                    Removed.Raise(device);
                }
            }
            while (await rhythm.WaitForNextTickAsync(stopped).ConfigureAwait(false));
        }
        catch (OperationCanceledException)
        {
            // The search was stopped.
        }
    }
}
