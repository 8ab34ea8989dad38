using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.DeviceProtocol;

/// <summary>A dive computer as the older command manager describes it. Its text is how it is remembered.</summary>
public sealed partial class DiveComputer : LoopbusDeviceVO
{
    public const string CLASSIC_PROTOCOL_NAME = "Classic";
    public const string BTLE_PROTOCOL_NAME = "BTLE";
    public const string FirmwareTypeClassic = "Classic";
    public const string FirmwareTypeLoopbus = "Loopbus";

    public DiveComputer()
    {
    }

    /// <summary>What can't be read of a damaged line stays at its default, and so does all behind it.</summary>
    /// <param name="line">Of a device list, or one that was remembered.</param>
    public DiveComputer(string line)
    {
        try
        {
            Read(Line().Split(line.Replace("\r", "", StringComparison.Ordinal)));
        }
        catch (Exception ex) when (ex is FormatException or OverflowException)
        {
            LogManager.Trace($"Error in Parse, Could not create Dive Computer!\n{ex.Message}", LogManager.LOGLEVEL.ERROR);
        }
    }

    public bool CanOnlyAcceptEnglishFirmware { get; set; }

    /// <summary>The address by which it is connected again.</summary>
    public string BluetoothID { get; set; } = "";

    /// <summary>"Classic" or "BTLE".</summary>
    public string BluetoothProtocol { get; set; } = "";

    /// <summary>What the diver calls it.</summary>
    public string FriendlyName { get; set; } = "";

    /// <summary>It reports that its air integration is switched off.</summary>
    public bool AINeedsToBeEnabled { get; set; }

    public ushort Oem { get; set; }

    /// <summary>"Classic" or "Loopbus".</summary>
    public string FirmwareType { get; set; } = FirmwareTypeClassic;

    public override string ToString() => $"{base.ToString()} [{BluetoothID}] [{BluetoothProtocol}] |{FriendlyName}|";

    [GeneratedRegex(@"([^,]+), ([^,]*), ([0-9A-Za-z]{1,2}) ([^,]*), ([^,]*), DF=(0|1) ([^ ]*) ([^,]*), UL=(0|1) ([^ ]*) ([^,]*) HT=([^ ]*) LANG=([^ ]*)(?: \[([^ \[\]]*)\] \[([^ \[\]]*)\])?(?: \|([^\|]*)\|)?")]
    private static partial Regex Line();

    private static uint Hexadecimal(string digits) => uint.Parse(digits, NumberStyles.HexNumber, CultureInfo.InvariantCulture);

    /// <param name="parts">What stands before the line's fields, the fields, and what stands behind them.</param>
    private void Read(string[] parts)
    {
        if (parts.Length == 1) throw new FormatException($"No device list has this line: {parts[0]}");
        Id = int.Parse(parts[1][^1..], CultureInfo.InvariantCulture);
        SerialNumber = parts[2];
        // Written as hexadecimal, read as decimal: what older installations have stored depends on it.
        ManufacturerId = int.Parse(parts[3], CultureInfo.InvariantCulture);
        (Description, SoftwareVersion) = (parts[4], parts[5]);
        (FirmwareDownloadSupported, FirmwareMemAddress, FirmwareMemMaxSize) = (parts[6] == "1", Hexadecimal(parts[7]), Hexadecimal(parts[8]));
        (LogUploadSupported, LogMemAddress, LogMemSize) = (parts[9] == "1", Hexadecimal(parts[10]), Hexadecimal(parts[11]));
        HardwareType = parts[12].Equals("xx-xx", StringComparison.OrdinalIgnoreCase) ? GetUsualHardware(parts[12]) : parts[12];
        FirmwareLanguage = parts[13];
        if (SoftwareVersion.Split(' ') is [_, var type, ..]) FirmwareType = type;
        CanOnlyAcceptEnglishFirmware = Description is not ("Brennic" or "OVIK");
        if (parts.Length > 15) (BluetoothID, BluetoothProtocol) = (parts[14], parts[15]);
        if (parts.Length > 16) FriendlyName = parts[16].Replace("|", "", StringComparison.Ordinal);
    }

    /// <summary>The firmware id of models that don't tell theirs.</summary>
    private string GetUsualHardware(string told) => Description switch
    {
        "Brennic" => "02-02",
        "Quillet" => "04-04",
        "OVIK" => "06-06",
        _ => told,
    };
}
