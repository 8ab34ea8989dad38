namespace Corvane.Foundation;

/// <summary>The maker's older desktop application, which there was for Windows.</summary>
public static class LegacyDesktop
{
    /// <summary>Where it kept its files. None where it cannot have been.</summary>
    public static string? Folder { get; set; } = OperatingSystem.IsWindows() && Deployment.Get("OlderDesktopFolder") is { Length: > 0 } name
        ? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData), name, "Local Store")
        : null;

    /// <summary>Where it kept the logs of dive computers. None where it never was.</summary>
    public static string? GetCvlogdataDirectory() => Find("cvlogdata");

    /// <summary>Its log book. None where it never was.</summary>
    public static string? GetDatabasePath() => Find("dive_book_1.db");

    private static string? Find(string name) => Folder is not null && Path.Combine(Folder, name) is var path && Path.Exists(path) ? path : null;
}
