using Corvane.Dives;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;
using static SQLitePCL.raw;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// What log books had that another program has replaced while they were open. It lies beside the new one in a single file, however often
/// that happens, and the diver may import it from there.
/// </summary>
internal static class ReplacedLogBooks
{
    private const string Suffix = "_replaced";

    /// <summary>More than one only when they could not be brought together.</summary>
    public static string[] Find(string logBook) => Path.GetDirectoryName(logBook) is { } folder && Directory.Exists(folder)
        ? Directory.GetFiles(folder, Path.GetFileName(DatabaseBackupUtil.GetPathBeside(logBook, Suffix + "*")))
        : [];

    /// <summary>Answers where it lies; none when the new log book has all of it, or when it can't be read any more.</summary>
    /// <param name="replaced">Still open, but its name belongs to another file.</param>
    /// <param name="unsaved">Edits that it did not take.</param>
    public static async Task<string?> KeepAsync(DatabaseConnection replaced, IReadOnlyList<DiveLogDetails> unsaved)
    {
        var former = Find(replaced.DatabasePath);
        var places = Enumerable.Range(1, former.Length + 1).Select(number => DatabaseBackupUtil.GetPathBeside(replaced.DatabasePath, number == 1 ? Suffix : Suffix + number)).ToArray();
        var path = places.Except(former).First();
        try
        {
            await DatabaseFile.ReplaceAsync(path, beside =>
            {
                replaced.BackUpReplacedTo(beside);
                return Add(unsaved, beside);
            });
        }
        catch (SqliteException ex) when (ex.IsDamage() || ex.SqliteErrorCode == SQLITE_IOERR)
        {
            LogManager.Trace($"The log book that was replaced can't be read any more: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return null;
        }

        if (await HasAll(replaced.DatabasePath, path))
        {
            DatabaseFile.Delete(path);
            return null;
        }

        foreach (var other in former)
        {
            if (!await TakeIn(other, path)) return path;
            DatabaseFile.Delete(other);
        }

        if (path != places[0]) DatabaseFile.MoveAsItIs(path, places[0]);
        return places[0];
    }

    private static async Task Add(IReadOnlyList<DiveLogDetails> unsaved, string path)
    {
        if (unsaved.Count == 0) return;
        try
        {
            using var kept = new DataService(path);
            await kept.AddOrUpdateDiveLogDetailsAsync(unsaved);
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            LogManager.Trace($"A damaged log book takes no notes: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    /// <summary>Whether the log book has each dive of the kept one, with the same log, and of each text the same one or a later.</summary>
    private static async Task<bool> HasAll(string logBook, string path)
    {
        try
        {
            using var kept = new DataService(path);
            var others = kept.Connection.AttachImportDatabase(logBook, () => kept.Connection.QueryValues<int>(
                "SELECT count(*) FROM main.log_data AS log LEFT JOIN import.log_data AS other ON other.log_id=log.log_id WHERE other.data_bytes_1 IS NOT log.data_bytes_1")[0]);
            if (others > 0) return false;
            using var stored = new DataService(logBook);
            var ids = await kept.GetAllIdsAsync();
            var details = (await stored.GetDiveLogDetailsByIdsAsync(ids)).ToDictionary(details => details.DiveID);
            return details.Count == ids.Length && (await kept.GetDiveLogDetailsByIdsAsync(ids)).TrueForAll(former => HasTexts(details[former.DiveID], former));
        }
        catch (SqliteException ex)
        {
            LogManager.Trace($"Whether the new log book has all of the former can't be seen: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return false;
        }
    }

    private static bool HasTexts(DiveLogDetails details, DiveLogDetails former)
    {
        var both = DetailsMerge.Copy(details);
        DetailsMerge.Merge(both, former, new(() => null), isMineLater: true);
        return DetailsMerge.AreSame(both, details);
    }

    private static async Task<bool> TakeIn(string other, string path)
    {
        using var kept = new DataService(path);
        var report = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(other, kept);
        return report is { StoreError: null, Exceptions.Count: 0 };
    }
}
