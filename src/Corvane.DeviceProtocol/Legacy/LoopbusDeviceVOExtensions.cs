using System.Globalization;
using System.Text.RegularExpressions;

namespace Corvane.DeviceProtocol;

/// <summary>What its firmware id and version tell of an older dive computer: the model, and what it can do.</summary>
public static partial class LoopbusDeviceVOExtensions
{
    public static string GetModelNameFromLoopbusDeviceVO(this LoopbusDeviceVO? device) => FirmwareDataSupport.GetProductModelNameFromFWID(device?.HardwareType);

    /// <summary>The digits in "v10" and the number that they are in hexadecimal, 16. The firmware data counts as these dive computers do.</summary>
    /// <returns>False when there is no version.</returns>
    public static bool ParseFirmwareVersion(string softwareFirmwareVersion, out int version, out string versionString)
    {
        versionString = Digits().Match(softwareFirmwareVersion).Value;
        return int.TryParse(versionString, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out version);
    }

    public static int GetFirmwareVersion(this LoopbusDeviceVO device)
    {
        ParseFirmwareVersion(device.SoftwareVersion, out var version, out _);
        return version;
    }

    public static bool IsAutoUpdateTimeSupported(this LoopbusDeviceVO device) => device.HasReached(model => model.FWVerSupportsUpdateTime);

    public static bool IsUpdateUTCSupported(this LoopbusDeviceVO device) => device.HasReached(model => model.FWVerSupportsUpdateUTC);

    public static bool IsUpdateStartupImageSupported(this LoopbusDeviceVO device) => device.HasReached(model => model.FWVerSupportsStartImage);

    public static bool IsUpdateStartupTextSupported(this LoopbusDeviceVO device) => device.HasReached(model => model.FWVerSupportsStartText);

    public static bool IsSelectiveDiveLogSupported(this LoopbusDeviceVO device) => device.HasReached(model => model.FWVerSupportsSelectiveDiveLog);

    /// <summary>Older firmware ends the connection unless somebody keeps speaking with it.</summary>
    public static bool RequiresKeepAlive(this LoopbusDeviceVO device)
        => FirmwareDataSupport.GetDataByFWID(device.HardwareType) is { } model && device.GetFirmwareVersion() <= model.FWVerSupportsKeepAliveLT;

    [GeneratedRegex("[0-9]+")]
    private static partial Regex Digits();

    /// <param name="from">The firmware version of the model from which on it can do it.</param>
    private static bool HasReached(this LoopbusDeviceVO device, Func<FirmwareDataInfo, int> from)
        => FirmwareDataSupport.GetDataByFWID(device.HardwareType) is { } model && device.GetFirmwareVersion() >= from(model);
}
