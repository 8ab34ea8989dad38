namespace Corvane.LogBook.Printing;

/// <summary>Where this computer keeps its fonts.</summary>
internal static class FontFolders
{
    /// <summary>All font files, each once. The one that ships with the program comes first.</summary>
    public static IEnumerable<string> GetFontFiles()
        => Folders().SelectMany(GetFontFilePathsFromFontDir).Prepend(Path.Combine(FileUtil.ShippedFolder, "Inter-Regular.ttf")).Distinct();

    /// <summary>The fonts in a folder and below it; none when it is missing or may not be read.</summary>
    public static IEnumerable<string> GetFontFilePathsFromFontDir(string folder)
    {
        if (!Directory.Exists(folder)) return [];
        var all = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true, AttributesToSkip = 0, MatchCasing = MatchCasing.CaseInsensitive };
        return Directory.EnumerateFiles(folder, "*.ttf", all).Where(path => Path.GetExtension(path) is ".ttf" or ".TTF").Order(StringComparer.Ordinal);
    }

    private static string[] Folders()
    {
        var home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        if (OperatingSystem.IsMacOS()) return ["/Library/Fonts", Path.Combine(home, "Library", "Fonts"), "/System/Library/Fonts"];
        if (OperatingSystem.IsLinux())
            return ["/usr/share/fonts", "/usr/local/share/fonts", Path.Combine(home, ".local", "share", "fonts"), Path.Combine(home, ".fonts")];
        if (OperatingSystem.IsWindows())
        {
            return
            [
                Environment.ExpandEnvironmentVariables(@"%SystemRoot%\Fonts"),
                Environment.ExpandEnvironmentVariables(@"%LOCALAPPDATA%\Microsoft\Windows\Fonts"),
            ];
        }

        throw new NotImplementedException("The font resolver is not implemented for this platform.");
    }
}
