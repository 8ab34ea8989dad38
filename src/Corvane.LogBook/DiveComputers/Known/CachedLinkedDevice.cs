using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Who a known dive computer is, as it said at its last connection. Kept as JSON, with its members in this order.</summary>
public sealed class CachedLinkedDevice
{
    /// <summary>The id by which it is connected; none when another computer goes by that id now.</summary>
    public string? DeviceID { get; set; }

    public int DataVersion { get; set; } = 2;

    /// <summary>The name that the dive computer gives itself.</summary>
    public string? BroadcastName { get; set; }

    /// <summary>The name of the model.</summary>
    public string? DeviceName { get; set; }

    /// <summary>Names the kind of firmware, such as "02-0A".</summary>
    public string? FWID { get; set; }

    /// <summary>When it was connected or disconnected last, in local time.</summary>
    public DateTime LastSeen { get; set; }

    /// <summary>-1 when it told none.</summary>
    public int FirmwareVersion { get; set; }

    /// <summary>In English.</summary>
    public string? FirmwareLanguage { get; set; }

    /// <summary>0 when it never told.</summary>
    public uint SerialNumber { get; set; }

    /// <summary>One of <see cref="ConnectionKinds"/>.</summary>
    public int ConnectionType { get; set; }

    public int OEM { get; set; }
    public string? FirmwareType { get; set; }
    public string? ModelNumberAscii { get; set; }

    internal UsedDiveComputer ForUsage => new(DeviceName, FirmwareVersion, FirmwareLanguage);
}
