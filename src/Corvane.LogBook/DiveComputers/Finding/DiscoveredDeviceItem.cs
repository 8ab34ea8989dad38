using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>A device in reach, one object for as long as it stays listed, and when it was last heard of.</summary>
internal sealed class DiscoveredDeviceItem(DiscoveredDevice device)
{
    /// <summary>The strength, beside 0, of devices that the system knows and doesn't hear.</summary>
    public const int NoSignal = -32768;

    public DiscoveredDevice DiscoveredDevice { get; } = device;

    public DateTimeOffset LastUpdatedDateTime { get; private set; } = MachinePorts.Clock.GetLocalNow();

    public TimeSpan Age => MachinePorts.Clock.GetLocalNow() - LastUpdatedDateTime;

    /// <summary>Takes over a later report. The manufacturer's data stay those of the first.</summary>
    public void Update(DiscoveredDevice report)
    {
        LastUpdatedDateTime = MachinePorts.Clock.GetLocalNow();
        DiscoveredDevice.Name = report.Name;
        DiscoveredDevice.Bonded = report.Bonded;
        DiscoveredDevice.ConnectionKind = report.ConnectionKind;
        DiscoveredDevice.Connected = report.Connected;
        DiscoveredDevice.SignalStrength = report.SignalStrength == NoSignal ? 0 : report.SignalStrength;
        DiscoveredDevice.ServiceUUID = report.ServiceUUID;
    }

    public void AgeBy(TimeSpan time) => LastUpdatedDateTime -= time;
}
