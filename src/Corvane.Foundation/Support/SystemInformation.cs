using System.Runtime.InteropServices;
using Microsoft.Win32;

namespace Corvane.Foundation;

/// <summary>What support needs to know of the machine; nothing that names the machine or its owner.</summary>
public static class SystemInformation
{
    public static string ApplicationVersion => BuildSettingsSO.Current.Version;

    public static string OperatingSystem => RuntimeInformation.OSDescription;

    /// <summary>The kind of system, by the name that the maker's services use.</summary>
    public static string Platform { get; } = System.OperatingSystem.IsWindows() ? "windows" : System.OperatingSystem.IsMacOS() ? "osx" : "linux";

    public static string OperatingSystemVersion => Environment.OSVersion.Version.ToString();

    /// <summary>The maker's name for the machine, or its processor's kind where the system doesn't tell.</summary>
    public static string DeviceModel { get; } = ReadDeviceModel() is { Length: > 0 } model ? model : RuntimeInformation.OSArchitecture.ToString();

    private static string? ReadDeviceModel()
    {
        const string LinuxModel = "/sys/devices/virtual/dmi/id/product_name";
        try
        {
            if (System.OperatingSystem.IsWindows())
                return Registry.GetValue(@"HKEY_LOCAL_MACHINE\HARDWARE\DESCRIPTION\System\BIOS", "SystemProductName", null) as string;
            return PatientFile.ReadText(LinuxModel).ValueOrDefault?.Trim();
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException or System.Security.SecurityException)
        {
            return null;
        }
    }
}
