namespace Corvane.LogBook.Accounts;

/// <summary>The maker's older desktop application, which there was for Windows.</summary>
internal static class LegacyDesktop
{
    /// <summary>Where it keeps the logs of dive computers; none where it never was.</summary>
    public static string? GetCvlogdataDirectory()
    {
        if (!OperatingSystem.IsWindows() || Deployment.Get("OlderDesktopFolder") is not { Length: > 0 } name) return null;
        var folder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData), name, "Local Store", "cvlogdata");
        return Directory.Exists(folder) ? folder : null;
    }
}
