/*
 * Plays a Bluetooth search over a given list of dive computers and reports them through events. A
 * scan keeps the computers whose kind fits the requested type, raises OnDeviceDiscovered for all
 * of them, then OnDeviceUpdated for one after another, and at last OnScanFinished. Handlers must
 * be attached before the scan starts, since the first events come before its first wait. Bonded
 * computers come from a list of their own and raise no event.
 */
namespace Corvane.DeviceProtocol;

/// <summary>Finds the dive computers that answer from scripts.</summary>
public sealed class MockDeviceDiscoverer : IDeviceDiscoverer
{
    private const int SignalStep = 5;
    /// <summary>
    /// Weaker than the first twelve computers of a scan, whose lowest value is -33 - 5 * 11 = -88.
    /// </summary>
    private const int BondedSignal = -90;

    private readonly IReadOnlyList<MockDiveComputer> _computers;
    private readonly IReadOnlyList<MockDiveComputer> _bondedComputers;
    private readonly Action<string> _logAction;

    public MockDeviceDiscoverer(IReadOnlyList<MockDiveComputer> computers, IReadOnlyList<MockDiveComputer> bondedComputers, Action<string> logAction)
    {
        (_computers, _bondedComputers, _logAction) = (computers, bondedComputers, logAction);
        logAction($"MockDeviceDiscoverer({computers.ToJson()},{bondedComputers.ToJson()}, logAction)");
    }

    public event EventHandler<DiscoveredDevice>? OnDeviceDiscovered;
    public event EventHandler<DiscoveredDevice>? OnDeviceUpdated;
    public event EventHandler<ScanFinishedEventArgs>? OnScanFinished;

    /// <summary>Never raised: scripted dive computers stay in reach.</summary>
    public event EventHandler<DiscoveredDevice>? OnDeviceRemoved
    {
        add { }
        remove { }
    }

    public Task<RequestAvailableScanTypesResult> GetAvailableScanTypesAsync()
    {
        _logAction("GetAvailableScanTypesAsync()");
        return Task.FromResult(new RequestAvailableScanTypesResult
        {
            Success = true,
            AvailableScanTypes = [ConnectionKinds.Classic, ConnectionKinds.DualMode, ConnectionKinds.LowEnergy],
        });
    }

    /// <summary>Reports each dive computer at once, and once more with another signal strength.</summary>
    public async Task<ScanForDevicesResult> ScanForDevicesAsync(int preferredScanType)
    {
        _logAction($"ScanForDevicesAsync({preferredScanType})");
        // Filtered once into an array, so that both loops give a computer the same index and thus
        // a matching signal.
        var inReach = _computers.Where(computer => MockHelpers.AreCompatibleBtProtocols(computer.ConnectionType, preferredScanType)).ToArray();
        // The place in the list sets the strength: -30, -35, -40 and so on.
        foreach (var (index, computer) in inReach.Index()) OnDeviceDiscovered.Raise(this, computer.ToDevice(-30 - SignalStep * index));
        foreach (var (index, computer) in inReach.Index())
        {
            await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(0.5));
            // Always 3 below the discovered value, so the second computer goes from -35 to -38.
            OnDeviceUpdated.Raise(this, computer.ToDevice(-33 - SignalStep * index));
        }

        // Raised before the last wait: with two computers in reach it comes after about 1 second,
        // and the task completes 3 seconds later.
        OnScanFinished.Raise(this, new());
        await MachinePorts.MainLoop.Delay(TimeSpan.FromSeconds(3));
        return new() { Success = true, InitiatedScanType = preferredScanType };
    }

    public Task<StopScanForDevicesResult> StopScanForDevicesAsync()
    {
        _logAction("StopScanForDevicesAsync()");
        OnScanFinished.Raise(this, new());
        return Task.FromResult(new StopScanForDevicesResult { Success = true });
    }

    public Task<List<DiscoveredDevice>> GetBondedDevicesAsync()
    {
        _logAction("GetBondedDevicesAsync()");
        return Task.FromResult(_bondedComputers.Select(computer => computer.ToDevice(BondedSignal, isBonded: true)).ToList());
    }
}
