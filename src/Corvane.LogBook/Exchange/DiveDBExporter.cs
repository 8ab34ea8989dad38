using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Exchange;

/// <summary>Exports dives as a log book of their own, with all that is known of them.</summary>
internal static class DiveDBExporter
{
    private const string DB_EXPORT_LAST_SAVED_KEY = "DBExportLastSavedPath";

    /// <summary>Asks the diver for a file; none when the diver cancels.</summary>
    /// <param name="diveCount">None for the whole log book.</param>
    public static async Task<string?> ChooseFile(UserAccount account, int? diveCount)
    {
        var today = MachinePorts.Clock.GetLocalNow().DateTime.ToFileSafeDate();
        var name = diveCount is null ? $"{account.Username}_{today}.db" : $"Corvane Cloud ({account.Username}) Dives[{diveCount}] {today}.db";
        var folder = FileExportUtil.GetStartingFileExportDirectory(DB_EXPORT_LAST_SAVED_KEY);
        var choice = await CVCFileBrowser.SaveFilePanelAsync(Path.Combine(folder, SafeFileName.FromText(name)), ["db"], "file/log_books");
        if (choice.IsCanceled) return null;
        FileExportUtil.UpdateStartingFileExportDirectory(DB_EXPORT_LAST_SAVED_KEY, Path.GetDirectoryName(choice.Path)!);
        return choice.Path;
    }

    /// <summary>Replaces a file that is there, unless it is the open log book. When it fails, that file is as it was.</summary>
    /// <param name="diveIds">None for the whole log book.</param>
    public static async Task Export(string databasePath, DiveSiteRepository diveSites, string targetPath, IReadOnlyList<string>? diveIds)
    {
        using var logBook = new DatabaseConnection(databasePath, SqliteOpenMode.ReadWrite);
        FileExportUtil.RefuseOpenLogBook(logBook, targetPath);
        var migrator = new DiveSiteTableMigrator(diveSites, databasePath);
        await DatabaseFile.ReplaceAsync(targetPath, async beside =>
        {
            if (diveIds is null)
            {
                await Task.Run(() => DatabaseFile.Copy(databasePath, beside));
                await migrator.MigrateDiveSiteTable(beside);
            }
            else
            {
                await DiveLogExternalDatabaseUtil.ExportDivesAsDatabase(beside, logBook, diveIds);
                await migrator.MigrateDiveSitesForLogs(beside);
            }
        });
    }
}
