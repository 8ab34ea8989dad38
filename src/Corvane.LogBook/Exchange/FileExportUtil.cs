namespace Corvane.LogBook.Exchange;

/// <summary>The folders into which the diver exported last.</summary>
internal static class FileExportUtil
{
    /// <summary>The diver's documents at first, or when the folder is gone.</summary>
    /// <param name="key">Of the preference: files and log books are remembered apart.</param>
    public static string GetStartingFileExportDirectory(string key) => Preferences.GetText(key) is var folder && Directory.Exists(folder)
        ? folder
        : Environment.GetFolderPath(Environment.SpecialFolder.MyDocuments);

    /// <summary>No export takes the place of the log book that it comes from.</summary>
    public static void RefuseOpenLogBook(DatabaseConnection logBook, string path)
    {
        if (logBook.IsOn(path)) throw new IOException("file/is_open_log_book");
    }

    public static void UpdateStartingFileExportDirectory(string key, string folder) => Preferences.SetText(key, folder);
}
