namespace Corvane.DeviceProtocol;

/// <summary>Finds the Bluetooth devices in reach. Its events may come from any thread.</summary>
public interface IDeviceDiscoverer
{
    event EventHandler<DiscoveredDevice>? OnDeviceDiscovered;
    event EventHandler<DiscoveredDevice>? OnDeviceRemoved;
    event EventHandler<DiscoveredDevice>? OnDeviceUpdated;

    /// <summary>The scan has ended by itself, or what scans has gone.</summary>
    event EventHandler<ScanFinishedEventArgs>? OnScanFinished;

    Task<RequestAvailableScanTypesResult> GetAvailableScanTypesAsync();

    /// <param name="preferredScanType">One of <see cref="ConnectionKinds"/>, 4 for the diver's own search or 5 for the one in the background.</param>
    Task<ScanForDevicesResult> ScanForDevicesAsync(int preferredScanType);

    Task<StopScanForDevicesResult> StopScanForDevicesAsync();

    Task<List<DiscoveredDevice>> GetBondedDevicesAsync();
}
