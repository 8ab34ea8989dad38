using System.Globalization;

namespace Corvane.DeviceProtocol;

/// <summary>One device on the bus of an older dive computer, in the texts and numbers of a device list.</summary>
public class LoopbusDeviceVO
{
    /// <summary>Its number on the bus: 1 is the dive computer itself.</summary>
    public int Id { get; set; }

    public int ManufacturerId { get; set; }

    /// <summary>The model.</summary>
    public string Description { get; set; } = "";

    /// <summary>Hexadecimal digits.</summary>
    public string SerialNumber { get; set; } = "";

    /// <summary>Such as "v06" or "v92 Loopbus".</summary>
    public string SoftwareVersion { get; set; } = "";

    /// <summary>The firmware id, such as "02-02".</summary>
    public string HardwareType { get; set; } = "";

    /// <summary>The number of the firmware's language.</summary>
    public string FirmwareLanguage { get; set; } = "";

    public bool FirmwareDownloadSupported { get; set; }
    public uint FirmwareMemAddress { get; set; }
    public uint FirmwareMemMaxSize { get; set; }
    public bool LogUploadSupported { get; set; }
    public uint LogMemAddress { get; set; }
    public uint LogMemSize { get; set; }

    /// <summary>Its line in a device list.</summary>
    public string DeviceListLine => string.Create(
        CultureInfo.InvariantCulture,
        $"{Id:X}, {SerialNumber}, {ManufacturerId:X} {Description}, {SoftwareVersion}, DF={(FirmwareDownloadSupported ? 1 : 0)} {FirmwareMemAddress:X} {FirmwareMemMaxSize:X}, UL={(LogUploadSupported ? 1 : 0)} {LogMemAddress:X} {LogMemSize:X} HT={HardwareType} LANG={FirmwareLanguage}");

    public override string ToString() => "Id: " + DeviceListLine;
}
