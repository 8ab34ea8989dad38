using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Which of the devices in reach can be connected.</summary>
public static class ConnectionUtil
{
    private const string Dccp2Service = "1AA44039-1667-4B29-87CC-DFECAAF31D97";

    /// <param name="devices">They keep their order.</param>
    /// <param name="filterOutIds">Devices that are not to be offered.</param>
    public static List<DiscoveredDevice> FilterForConnectableDevices(IEnumerable<DiscoveredDevice> devices, IReadOnlyCollection<string>? filterOutIds = null)
        => [.. devices.Where(device => KeepFilterDevice(device, filterOutIds ?? []))];

    /// <summary>Newer dive computers can be connected only when they were paired before, or wait for that.</summary>
    public static bool KeepFilterDevice(DiscoveredDevice device, IReadOnlyCollection<string> filterOutIds)
        => !IsKnownDevice(device, filterOutIds) && (!IsDeviceDccp2(device) || IsDccp2InPairingMode(device) || device.Bonded);

    public static bool IsKnownDevice(DiscoveredDevice device, IReadOnlyCollection<string> deviceIds) => deviceIds.Contains(device.Id);

    public static bool IsDccp2InPairingMode(DiscoveredDevice device) => string.Equals(device.ServiceUUID, Dccp2Service, StringComparison.OrdinalIgnoreCase);

    public static bool IsDeviceDccp2(DiscoveredDevice device) => device.ManufacturerData is { Length: > 0 };
}
