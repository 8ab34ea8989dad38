using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What the application does with one dive computer by itself, for the diver to turn on and off.</summary>
public sealed class DiveComputerOptions(DCDeviceAgent agent, DiveComputerModule module)
{
    /// <summary>The others are never connected by themselves.</summary>
    public bool HasAutoConnect => IsLowEnergy;

    public bool HasAutoDownload => !DCAgentUtil.IsBTClassic(agent) && DCAgentUtil.IsFullQuickConnctSupport(agent);

    /// <summary>New dives come by themselves only from a dive computer that is connected by itself, where it can be.</summary>
    public bool CanAutoDownload => !IsLowEnergy || AutoConnect;

    public bool AutoConnect => agent.CustomDiveComputer.AutoConnect == 1;

    public bool AutoDownload => agent.CustomDiveComputer.AutoDownload == 1;

    private bool IsLowEnergy => agent.CachedLinkedDevice.ConnectionType == ConnectionKinds.LowEnergy;

    /// <summary>Without automatic connection there is no automatic download: it is switched off, too.</summary>
    public async Task SetAutoConnect(bool isOn)
    {
        var connected = DiveComputerCustomize.AutoConnectStatusChange(isOn ? 1 : 0, agent, module.Settings);
        var downloaded = DiveComputerCustomize.AutoDownloadStatusChange(isOn && DCAgentUtil.IsFullQuickConnctSupport(agent) ? 1 : 0, agent, module.Settings);
        DiveComputerCustomize.UpdateAutoConnectSubscription(agent, module.Discovered);
        await Task.WhenAll(connected, downloaded);
    }

    public Task SetAutoDownload(bool isOn)
        => CanAutoDownload ? DiveComputerCustomize.AutoDownloadStatusChange(isOn ? 1 : 0, agent, module.Settings) : Task.CompletedTask;
}
