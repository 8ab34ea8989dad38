using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Which of the devices in reach can be connected, and how a dive computer is set up that has been.</summary>
internal static class ConnectionUtil
{
    private const string Dccp2Service = "1AA44039-1667-4B29-87CC-DFECAAF31D97";

    /// <summary>
    /// Asks and tells what every transfer builds on. What the dive computer doesn't know is left out, and what it refuses
    /// stays as it was.
    /// </summary>
    public static async Task ConfigureDiveComputerAsync(ConnectedOneTimeDevice connectedDevice, DCDeviceAgent agent)
    {
        var computer = connectedDevice.Communicator;
        if (computer.SupportsCommand(nameof(IDeviceCommunicator.SendEnableAiAsync)))
            agent.EnableAiAvailable = await computer.GetAIEnabledAsync() is not { Success: true, Data: true };
        if (Settings.AutoUpdateTimeEnabled && computer.SupportsCommand(nameof(IDeviceCommunicator.SendSetTimeAsync)))
            await computer.SendSetTimeAsync(MachinePorts.Clock.GetUtcNow().LocalDateTime);
        if (computer.SupportsCommand(nameof(IDeviceCommunicator.SendSpeedBoostAsync))) await computer.SendSpeedBoostAsync();
        if (!computer.SupportsCommand(nameof(IDeviceCommunicator.GetLogFormatTypeAsync))) return;
        var format = await computer.GetLogFormatTypeAsync();
        // Asked for its dives in another form, it gives none.
        if (format.ErrorCode == DeviceResponseCodes.TIMED_OUT) format = await computer.GetLogFormatTypeAsync();
        if (!format.Success) return;
        agent.SupportedLogFormat = (LogSupportedFormat)BluetoothBrennicFWSupportFunctions.ReturnValidUploadType(
            (uint)format.Data, agent.CachedLinkedDevice.DeviceName ?? "");
    }

    /// <summary>How the switches of a dive computer stand that is connected for the first time.</summary>
    public static void ConfigureBluetoothMode(DCDeviceAgent agent)
    {
        var isClassic = DCAgentUtil.IsBTClassic(agent);
        agent.CustomDiveComputer.AutoConnect = isClassic ? 0 : DiveComputerContext.DefaultAutoConnect;
        agent.CustomDiveComputer.AutoDownload = !isClassic && DCAgentUtil.IsFullQuickConnctSupport(agent) ? DiveComputerContext.DefaultAutoDownload : 0;
    }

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
