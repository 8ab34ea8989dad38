/*
 * Stands between the application and an IBluetooth: scan calls go down with their types
 * translated, and devices come up as DiscoveredDevice. The constructor subscribes to the four
 * events and raises its own in turn. Scanning, stopping and listing bonded devices run through
 * RadioException.ToResult and give back result objects. Events and the bonded list share Describe,
 * so a device looks the same from either.
 */
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Finds the devices in reach, and tells of them as the application knows them.</summary>
public sealed class DiscovererAdaptor
{
    private readonly IBluetooth _bluetooth;

    public DiscovererAdaptor(IBluetooth bluetooth)
    {
        _bluetooth = bluetooth;
        // The event is read when a device comes, not now, so listeners may be added after
        // construction.
        bluetooth.Discovered += device => OnDeviceDiscovered.Raise(Describe(device));
        bluetooth.Updated += device => OnDeviceUpdated.Raise(Describe(device));
        bluetooth.Removed += device => OnDeviceRemoved.Raise(Describe(device));
        bluetooth.ScanFinished += () => OnScanFinished.Raise();
    }

    public event Action<DiscoveredDevice>? OnDeviceDiscovered;
    public event Action<DiscoveredDevice>? OnDeviceUpdated;
    public event Action<DiscoveredDevice>? OnDeviceRemoved;
    public event Action? OnScanFinished;

    public static RequestAvailableScanTypesResult GetAvailableScanTypes()
        => new() { Success = true, AvailableScanTypes = [ConnectionKinds.Classic, ConnectionKinds.LowEnergy, ConnectionKinds.DualMode] };

    public Task<ScanForDevicesResult> ScanForDevicesAsync(int preferredScanType) => RadioException.ToResult(async () =>
    {
        // Types that aren't named here, unknown numbers included, become a Low Energy scan.
        await _bluetooth.Scan(preferredScanType switch
        {
            ScanTypes.Divers or ConnectionKinds.DualMode => ConnectionKinds.DualMode,
            ConnectionKinds.Classic => ConnectionKinds.Classic,
            _ => ConnectionKinds.LowEnergy,
        }).ConfigureAwait(false);
        // Gives back the type that was asked for, not the translated one: a request for Divers is
        // answered with Divers, though the scan was a DualMode one.
        return new ScanForDevicesResult { Success = true, InitiatedScanType = preferredScanType };
    });

    public Task<StopScanForDevicesResult> StopScanForDevicesAsync() => RadioException.ToResult(async () =>
    {
        await _bluetooth.StopScan().ConfigureAwait(false);
        return new StopScanForDevicesResult { Success = true };
    });

    public Task<GetBondedDevicesResult> GetBondedDevicesAsync() => RadioException.ToResult(async () => new GetBondedDevicesResult
    {
        Success = true,
        BondedDevices = [.. (await _bluetooth.GetBondedDevices().ConfigureAwait(false)).Select(Describe)],
    });

    private static DiscoveredDevice Describe(BluetoothDevice device)
    {
        // The service, if there is one, also decides the kind of a classic device. With a dive
        // computer's service it is DualMode, as it can be reached over Low Energy too; without one
        // it is Classic, and ServiceUUID is null. A device that isn't classic is LowEnergy with or
        // without such a service.
        var service = DiveComputerService.GetBroadcast(device.Services);
        return new()
        {
            Id = device.Address,
            Name = device.Name,
            Bonded = device.IsPaired,
            ConnectionKind = !device.IsClassic ? ConnectionKinds.LowEnergy : service is null ? ConnectionKinds.Classic : ConnectionKinds.DualMode,
            Connected = device.IsConnected,
            SignalStrength = device.SignalStrength,
            ServiceUUID = service?.UUID,
            ManufacturerData = device.ManufacturerData,
        };
    }
}
