namespace Corvane.DeviceProtocol;

/// <summary>A dive computer as the older command manager describes it: all in texts.</summary>
public sealed class DiveComputer
{
    /// <summary>The firmware id, such as "02-02".</summary>
    public string HardwareType { get; set; } = "";

    /// <summary>Such as "v92 Loopbus".</summary>
    public string SoftwareVersion { get; set; } = "";

    /// <summary>"Classic" or "Loopbus".</summary>
    public string FirmwareType { get; set; } = "";

    /// <summary>The number of its language.</summary>
    public string FirmwareLanguage { get; set; } = "";

    public int Oem { get; set; }

    /// <summary>The model.</summary>
    public string Description { get; set; } = "";
}
