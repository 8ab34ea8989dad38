/*
 * Looks at the adapter's devices once a second while a scan runs, and turns the differences
 * between two looks into Discovered, Updated and Removed. Scan ends the scan before it, starts
 * BlueZ's search and leaves Listen running in _scan. StopScan cancels _endScan and awaits that
 * task. Both go through _scanTurns, because both handle the pair of _endScan and _scan. Listen
 * ends in one of two ways: cancelled, it stops the search; with the adapter off, it raises
 * ScanFinished.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <content>Which devices are in reach.</content>
public sealed partial class BlueZRadio
{
    private static readonly TimeSpan BetweenReports = TimeSpan.FromSeconds(1);

    private readonly Turns _scanTurns = new();
    private CancellationTokenSource _endScan = new();
    /// <summary>
    /// Completed from the start, so that EndScan has something to await before the first scan.
    /// </summary>
    private Task _scan = Task.CompletedTask;

    public event Action<DiscoveredDevice>? Discovered;
    public event Action<DiscoveredDevice>? Updated;
    public event Action<DiscoveredDevice>? Removed;

    /// <summary>The adapter was switched off, or BlueZ has ended.</summary>
    public event Action? ScanFinished;

    public RequestAvailableScanTypesResult GetScanTypes() => new() { Success = true, AvailableScanTypes = [ConnectionKinds.LowEnergy] };

    public Task<ScanForDevicesResult> Scan(int kind) => _scanTurns.Take(() => Answer(async () =>
    {
        // The earlier Listen must be over before the new search starts, since its last step is
        // StopSearch, which would otherwise hit the new one.
        await EndScan().ConfigureAwait(false);
        var adapter = await GetAdapter().ConfigureAwait(false);
        await adapter.StartSearch().ConfigureAwait(false);
        // A cancelled source stays cancelled, so a new scan needs a new one.
        _endScan = new();
        // Not awaited. Listen runs up to its first wait before it gives its task back, so the
        // first Tell comes before Scan's result.
        _scan = Listen(adapter, _endScan.Token);
        return new ScanForDevicesResult { Success = true, InitiatedScanType = kind };
    }));

    public Task<StopScanForDevicesResult> StopScan() => _scanTurns.Take(async () =>
    {
        await EndScan().ConfigureAwait(false);
        return new StopScanForDevicesResult { Success = true };
    });

    public Task<GetBondedDevicesResult> GetBondedDevices() => Answer(async () =>
    {
        var adapter = await GetAdapter().ConfigureAwait(false);
        return new GetBondedDevicesResult { Success = true, BondedDevices = [.. adapter.Devices.Where(device => device.Is("Paired")).Select(BlueZDevice.Describe)] };
    });

    private Task EndScan()
    {
        _endScan.Cancel();
        return _scan;
    }

    private async Task Listen(BlueZAdapter adapter, CancellationToken stopped)
    {
        // New with the scan: devices that an earlier scan told of are Discovered again.
        var told = new Dictionary<string, BlueZObject>();
        using var rhythm = new PeriodicTimer(BetweenReports, MachinePorts.Clock);
        try
        {
            do
            {
                Tell([.. adapter.Devices], told);
                // Cancelling ends the wait with an OperationCanceledException, which leads to
                // StopSearch below.
                await rhythm.WaitForNextTickAsync(stopped).ConfigureAwait(false);
            }
            while (!adapter.IsOff);
            ScanFinished.Raise();
        }
        catch (OperationCanceledException)
        {
            await adapter.StopSearch().ConfigureAwait(false);
        }
    }

    /// <param name="devices">Those that BlueZ knows. It has heard of one again when it isn't the same object.</param>
    /// <param name="told">What the application knows, by path.</param>
    private void Tell(IReadOnlyCollection<BlueZObject> devices, Dictionary<string, BlueZObject> told)
    {
        // The rest BlueZ only remembers.
        foreach (var device in devices.Where(device => device.Has("RSSI") || device.Is("Paired")))
        {
            // Compares references, not contents. BlueZ's news makes a new object, so a device that
            // is heard again with the same RSSI still counts as updated.
            if (told.TryGetValue(device.Path, out var last) && last == device) continue;
            told[device.Path] = device;
            (last is null ? Discovered : Updated).Raise(BlueZDevice.Describe(device));
        }

        // Compares with all devices, not with the filtered ones: a device that loses its RSSI
        // stays told until its object is gone. The copy is needed because the loop removes from
        // told.
        foreach (var gone in told.Values.ExceptBy(devices.Select(device => device.Path), device => device.Path).ToArray())
        {
            told.Remove(gone.Path);
            Removed.Raise(BlueZDevice.Describe(gone));
        }
    }
}
