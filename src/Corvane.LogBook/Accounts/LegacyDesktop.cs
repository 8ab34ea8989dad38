namespace Corvane.LogBook.Accounts;

/// <summary>The maker's older desktop application, which there was for Windows.</summary>
internal static class LegacyDesktop
{
    /// <summary>Answers where it keeps its files; nothing where it cannot have been.</summary>
    public static Func<string?> Directory { get; set; } = () => OperatingSystem.IsWindows() && Deployment.Get("OlderDesktopFolder") is { Length: > 0 } name
        ? Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.ApplicationData), name, "Local Store")
        : null;

    /// <summary>Where it keeps the logs of dive computers; none where it never was.</summary>
    public static string? GetCvlogdataDirectory() => Find("cvlogdata");

    /// <summary>The older application's log book; none where it was never installed.</summary>
    public static string? GetDatabasePath() => Find("dive_book_1.db");

    private static string? Find(string name) => Directory() is { } folder && Path.Combine(folder, name) is var path && Path.Exists(path) ? path : null;
}
