using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <content>Which of the devices are dive computers, and in which order they are offered.</content>
public sealed partial class BluetoothPersistentDeviceDiscover
{
    /// <param name="devices">Any devices.</param>
    /// <param name="sortType">1 keeps only the dive computers; 0 keeps all that have a name, dive computers first; any other keeps all as they are.</param>
    public static List<DiscoveredDevice> ProcessCorvaneDevicesList(List<DiscoveredDevice> devices, int sortType) => sortType switch
    {
        0 => SortCorvaneDevices(devices),
        1 => FilterCorvaneDevices(devices),
        _ => devices,
    };

    public static List<DiscoveredDevice> FilterCorvaneDevices(IEnumerable<DiscoveredDevice> devices) => [.. devices.Where(device => IsDiveComputer(device.Name))];

    /// <summary>Known by the name that the device broadcasts.</summary>
    public static bool IsDiveComputer(string? name) => ModelIndex(name) >= 0;

    public static List<DiscoveredDevice> SortCorvaneDevices(IEnumerable<DiscoveredDevice> devices) => [.. RemoveNamlessDevices(devices).OrderBy(GetDeviceSortIndex)];

    public static List<DiscoveredDevice> RemoveNamlessDevices(IEnumerable<DiscoveredDevice> devices) => [.. devices.Where(HasNameOrIsBrennicOrQuillet)];

    public static bool HasNameOrIsBrennicOrQuillet(DiscoveredDevice device) => !string.IsNullOrEmpty(device.Name) || NameFromId(device).Length > 0;

    /// <summary>Dive computers by their model, then all others, the strongest signal first.</summary>
    public static int GetDeviceSortIndex(DiscoveredDevice device)
        => ModelIndex(device.Name) is >= 0 and var model ? model
            : NameFromId(device).Length > 0 ? 100
            : (string.IsNullOrEmpty(device.Name) ? 10000 : 1000) - device.SignalStrength;

    /// <summary>The name for the screen. Some of the oldest dive computers tell none, but their addresses give them away.</summary>
    public static string DeviceNameSanitize(DiscoveredDevice device)
        => string.IsNullOrEmpty(device.Name) ? NameFromId(device) : DisplayText.Beginning(device.Name, DCAgentUtil.LongestName);

    private static int ModelIndex(string? name)
        => Array.FindIndex(DiveComputerModels.BluetoothWords, word => name?.Contains(word, StringComparison.OrdinalIgnoreCase) ?? false);

    private static string NameFromId(DiscoveredDevice device)
        => device.Id.StartsWith("10", StringComparison.Ordinal) ? "Brennic???"
            : device.Id.StartsWith("13", StringComparison.Ordinal) ? "Quillet???"
            : "";
}
