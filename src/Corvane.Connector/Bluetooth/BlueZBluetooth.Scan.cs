/*
 * Reports devices in reach by comparing, once a second, what the adapter knows with what was told
 * before. Scan ends a former scan, starts the adapter's search and leaves Listen running; StopScan
 * cancels it and waits for its end. Both take turns, since they share the token source and the
 * task of the running scan.
 */
namespace Corvane.Connector;

/// <content>Which devices are in reach.</content>
public sealed partial class BlueZBluetooth
{
    private static readonly TimeSpan BetweenReports = TimeSpan.FromSeconds(1);

    private readonly Turns _scanTurns = new();
    private CancellationTokenSource _endScan = new();
    /// <summary>
    /// Completed from the start, so that the first EndScan has something to await.
    /// </summary>
    private Task _scan = Task.CompletedTask;

    public event Action<BluetoothDevice>? Discovered;
    public event Action<BluetoothDevice>? Updated;
    public event Action<BluetoothDevice>? Removed;

    public event Action? ScanFinished;

    public Task Scan(int kind) => _scanTurns.Take(async () =>
    {
        // The former loop gives back its own search before the new one starts. If no adapter is
        // found after this, the former scan is over all the same.
        await EndScan().ConfigureAwait(false);
        var adapter = await GetAdapter().ConfigureAwait(false);
        await adapter.StartSearch(kind).ConfigureAwait(false);
        foreach (var device in adapter.Devices.Where(IsAbandoned).ToArray()) _ = new BlueZDevice(_bus!, adapter, device).HangUp();
        _endScan = new();
        _scan = Listen(adapter, kind, _endScan.Token);
        return true;
    });

    public Task StopScan() => _scanTurns.Take(async () =>
    {
        await EndScan().ConfigureAwait(false);
        return true;
    });

    public async Task<IReadOnlyList<BluetoothDevice>> GetBondedDevices()
        => [.. (await GetAdapter().ConfigureAwait(false)).Devices.Where(device => device.Is("Paired")).Select(BlueZDevice.Describe)];

    /// <summary>Whether BlueZ still holds the link of a connector that was killed, so that no search would hear the device.</summary>
    private bool IsAbandoned(BlueZObject device)
    {
        var claimPath = GetClaimPath(device.GetText("Address")!);
        // The lock file is tried last, for a connected device whose claim file exists. Getting the
        // lock shows that no running connector holds it, and closing it deletes the file.
        if (!device.Is("Connected") || !File.Exists(claimPath) || !LockFile.TryTake(claimPath, out var claim, FileOptions.DeleteOnClose)) return false;
        using (claim) return claim is not null;
    }

    private Task EndScan()
    {
        _endScan.Cancel();
        return _scan;
    }

    /// <summary>
    /// Has two ends: when the adapter goes off, ScanFinished is raised; when the scan is stopped,
    /// the search is given back and no event is raised.
    /// </summary>
    private async Task Listen(BlueZAdapter adapter, int kind, CancellationToken stopped)
    {
        var told = new Dictionary<string, BlueZObject>();
        using var rhythm = new PeriodicTimer(BetweenReports, MachinePorts.Clock);
        try
        {
            do
            {
                // Comes before the first wait, so devices already known are reported without a
                // delay.
                Tell([.. adapter.Devices], told);
                await rhythm.WaitForNextTickAsync(stopped).ConfigureAwait(false);
            }
            while (!adapter.IsOff);
            ScanFinished.Raise();
        }
        catch (OperationCanceledException)
        {
            await adapter.StopSearch(kind).ConfigureAwait(false);
        }
    }

    /// <param name="devices">Those that BlueZ knows. It has heard of one again when it isn't the same object.</param>
    /// <param name="told">What the application knows, by path.</param>
    private void Tell(IReadOnlyCollection<BlueZObject> devices, Dictionary<string, BlueZObject> told)
    {
        // The rest BlueZ only remembers.
        foreach (var device in devices.Where(device => device.Has("RSSI") || device.Is("Paired")))
        {
            // For example, a new path raises Discovered, the same object a second later raises
            // nothing, and a changed one then raises Updated.
            if (told.TryGetValue(device.Path, out var last) && last == device) continue;
            told[device.Path] = device;
            (last is null ? Discovered : Updated).Raise(BlueZDevice.Describe(device));
        }

        // Compares with all devices, not just those that pass the filter above, so one that has
        // merely lost its RSSI isn't reported as removed. The copy is needed because the loop
        // changes the dictionary.
        foreach (var gone in told.Values.ExceptBy(devices.Select(device => device.Path), device => device.Path).ToArray())
        {
            told.Remove(gone.Path);
            Removed.Raise(BlueZDevice.Describe(gone));
        }
    }
}
