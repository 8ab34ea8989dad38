namespace Corvane.LogBook.Exchange;

/// <summary>The folders into which the diver exported last.</summary>
internal static class FileExportUtil
{
    /// <summary>The last folder, or the diver's documents when there is none or it is gone.</summary>
    /// <param name="key">Key of the preference. The folders of files and of log books are remembered apart.</param>
    public static string GetStartingFileExportDirectory(string key) => Preferences.GetText(key) is var folder && Directory.Exists(folder)
        ? folder
        : Environment.GetFolderPath(Environment.SpecialFolder.MyDocuments);

    /// <summary>Fails when an export would overwrite the log book that it comes from.</summary>
    public static void RefuseOpenLogBook(DatabaseConnection logBook, string path)
    {
        if (logBook.IsOn(path)) throw new IOException("file/is_open_log_book");
    }

    public static void UpdateStartingFileExportDirectory(string key, string folder) => Preferences.SetText(key, folder);
}
