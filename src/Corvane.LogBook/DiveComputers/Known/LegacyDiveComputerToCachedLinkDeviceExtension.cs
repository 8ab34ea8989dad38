/*
 * Turns a DiveComputer into a CachedLinkedDevice, with the model name looked up by hardware type
 * and the language name found by GetFirmwareLangMap. The serial number and device id are not set
 * here.
 */
using System.Globalization;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Takes over what the older command manager knows of a dive computer.</summary>
public static class LegacyDiveComputerToCachedLinkDeviceExtension
{
    /// <summary>The firmware's language is not known. Nothing for the diver to read.</summary>
    public const string UnspecifiedLanguage = "Unspecified";

    private const string EnglishOnly = "0F-0F";

    /// <summary>
    /// The version is parsed from a part of the first word of SoftwareVersion; text that is no
    /// whole number gives 0 instead of an exception.
    /// </summary>
    public static CachedLinkedDevice ToCachedLinkedDevice(this DiveComputer diveComputer) => new()
    {
        FWID = diveComputer.HardwareType,
        DeviceName = FirmwareDataSupport.GetProductModelNameFromFWID(diveComputer.HardwareType),
        FirmwareLanguage = diveComputer.GetFirmwareLangMap(),
        FirmwareVersion = int.TryParse(diveComputer.SoftwareVersion.Split(' ')[0].SmartSubString(1, 10), CultureInfo.InvariantCulture, out var version) ? version : 0,
    };

    /// <summary>In English.</summary>
    public static string GetFirmwareLangMap(this DiveComputer diveComputer)
    {
        // For this hardware type the language that the device reports is not looked at.
        if (diveComputer.HardwareType.Equals(EnglishOnly, StringComparison.OrdinalIgnoreCase)) return FirmwareLanguage.FromInt(0);
        var isNumber = int.TryParse(diveComputer.FirmwareLanguage, CultureInfo.InvariantCulture, out var language);
        // The number is an index into FirmwareLanguages; one that is negative or past the end
        // gives UnspecifiedLanguage, as does text that is no number.
        return isNumber && FirmwareLanguage.FirmwareLanguages.ElementAtOrDefault(language) is { } name ? name : UnspecifiedLanguage;
    }
}
