using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.Accounts;

/// <summary>Copies of the dives that could not be read when their log book was opened. They lie beside it, for support.</summary>
internal static class ErrorDives
{
    private const string FolderName = "error_dives";

    /// <summary>At most once a day. Whatever goes wrong is only logged: the log book itself has the dives still.</summary>
    public static async Task ProcessErrorDives(LoadDivesReport report, AccountSession session)
    {
        try
        {
            await session.Run(_ => Task.Run(() => Copy(report, session.DatabasePath), CancellationToken.None));
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dives that cannot be read were not copied: {ex}", LogManager.LOGLEVEL.WARNING);
        }
    }

    private static async Task Copy(LoadDivesReport report, string databasePath)
    {
        var folder = Path.Combine(Path.GetDirectoryName(databasePath)!, FolderName);
        var copy = Path.Combine(folder, FolderName + ".db");
        if (File.Exists(copy) && File.GetLastWriteTimeUtc(copy).AddDays(1) > MachinePorts.Clock.GetUtcNow().UtcDateTime) return;
        Directory.CreateDirectory(folder);
        WholeFile.WriteText(Path.Combine(folder, FolderName + ".txt"), report.ToJson(Formatting.Indented));
        using var logBook = new DatabaseConnection(databasePath);
        await DiveLogExternalDatabaseUtil.ExportDivesAsDatabase(copy, logBook, report.FailedIds);
        foreach (var log in new LogDataTablePersistence(logBook).GetLogDataEnumerable(report.FailedIds))
        {
            try
            {
                SourceFile.ExportLogData(log, folder);
            }
            catch (Exception ex) when (ex is InvalidDataException or NotSupportedException)
            {
                LogManager.Trace($"Not even the file of the log {log.log_id} can be made: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            }
        }
    }
}
