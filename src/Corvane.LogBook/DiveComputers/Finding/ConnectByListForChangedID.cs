using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A dive computer that was paired anew may go by another id. These devices in reach may be it.</summary>
internal static class ConnectByListForChangedID
{
    /// <param name="discovered">What is in reach.</param>
    /// <param name="known">The dive computer that is wanted.</param>
    /// <param name="otherIds">By these go other dive computers, or it was tried already.</param>
    public static IEnumerable<DiscoveredDevice> GetCandidates(
        IEnumerable<DiscoveredDevice> discovered, CachedLinkedDevice known, IReadOnlyCollection<string> otherIds)
        => from device in ConnectionUtil.FilterForConnectableDevices(discovered, otherIds)
           where !string.IsNullOrEmpty(device.Name) && (device.Name == known.DeviceName || device.Name == known.BroadcastName)
           where device.ConnectionKind == known.ConnectionType
           select device;
}
