using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What a dive computer is called, and what its model can do.</summary>
public static class DCAgentUtil
{
    /// <summary>What a dive computer calls itself ends after so many letters. More could be a sentence, which would speak in the application's name.</summary>
    internal const int LongestName = 40;

    /// <summary>The diver's name, else the model, else what it calls itself.</summary>
    public static string FetchCustomOrDefaultName(DCDeviceAgent agent)
    {
        string?[] names = [agent.CustomDiveComputer.CustomerComputerName, agent.CachedLinkedDevice.DeviceName, agent.CachedLinkedDevice.BroadcastName];
        return names.FirstOrDefault(name => !string.IsNullOrEmpty(name)) is { } name ? DisplayText.Beginning(name, LongestName) : LocalizeHelper.Get("dive_details/not_available");
    }

    public static bool IsBTClassic(DCDeviceAgent agent) => agent.CachedLinkedDevice.ConnectionType == ConnectionKinds.Classic;

    /// <summary>Whether it is connected as soon as it is in reach. With the other kinds of Bluetooth the diver has to ask for it.</summary>
    public static bool ConnectsByItself(DCDeviceAgent agent)
        => agent.CustomDiveComputer.AutoConnect != 0 && agent.CachedLinkedDevice.ConnectionType == ConnectionKinds.LowEnergy;

    /// <summary>The oldest dive computers give out their whole memory at once.</summary>
    public static bool GivesSingleDives(DCDeviceAgent agent) => agent.SupportedLogFormat is LogSupportedFormat.QuilletNativeFormat or LogSupportedFormat.BrennicLike;

    /// <summary>Whether it can be asked for its list of dives as soon as it is connected.</summary>
    public static bool IsFullQuickConnctSupport(DCDeviceAgent agent) => IsFullQuickConnctSupport(agent.CachedLinkedDevice);

    /// <inheritdoc cref="IsFullQuickConnctSupport(DCDeviceAgent)"/>
    public static bool IsFullQuickConnctSupport(CachedLinkedDevice computer)
    {
        var model = FirmwareDataSupport.GetDataByModelName(computer.DeviceName)
            ?? FirmwareDataSupport.GetDataByModelName(computer.BroadcastName)
            ?? FirmwareDataSupport.GetDataByFWID(computer.FWID);
        return model is null || computer.FirmwareVersion > model.FWVerSentListGateOpened;
    }
}
