namespace Corvane.LogBook.Cloud;

/// <summary>What the cloud is told of this installation.</summary>
internal static class CVCApp
{
    public static string AppVersion => CVCVersion.Version;

    public static string Player => SystemInformation.Platform;

    public static string OSVersion { get; } = Environment.OSVersion.VersionString;

    public static string DeviceUniqueIdentifier => Settings.DeviceUniqueIdentifier;
}
