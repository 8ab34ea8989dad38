using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// Copies of a log book that lie beside it: the newest, and the two before it. A new one is made when the newest is five
/// days old.
/// </summary>
public static class DatabaseBackupUtil
{
    /// <summary>The age that each copy has at least when the next one takes its place.</summary>
    public static IReadOnlyList<int> DefaultBackupIntervalsInDays { get; } = [5, 15, 30];

    /// <summary>One line for each copy: its name, when it was made, and whether it is sound.</summary>
    public static Task<string[]> CreateBackupInfoList(string pathToDatabase) => Task.Run(() => GetBackups(pathToDatabase).Select(backup =>
    {
        var made = UnitFormatter.FormatDateTimeString(File.GetLastWriteTime(backup), Settings.TimeFormat, Settings.DateFormat);
        return $"FILE {Path.GetFileName(backup)}    DATE[{made}]    STATUS[{(IsCorrupt(backup) ? "Corrupt" : "OK")}]";
    }).ToArray());

    /// <summary>Copies a sound log book when that is due. Answers whether it was; an error is only logged.</summary>
    /// <param name="isWhole">Asked before a copy is made, since it may take the place of a better one.</param>
    internal static bool PerformRollingBackup(DatabaseConnection logBook, Func<bool> isWhole)
    {
        var path = logBook.DatabasePath;
        try
        {
            MigrateV1AutoBackup(path);
            FinishRotation(path);
            if (!HasDives(logBook)) return false;
            if (IsToYoungToBackup(GetBackupFilePath(path, DefaultBackupIntervalsInDays[0]), DefaultBackupIntervalsInDays[0])) return false;
            if (!isWhole()) return false;
            // Complete before an older one is moved.
            var (next, now) = (GetNextPath(path), MachinePorts.Clock.GetUtcNow().UtcDateTime);
            DatabaseFile.Copy(path, next);
            File.SetCreationTimeUtc(next, now);
            File.SetLastWriteTimeUtc(next, now);
            FinishRotation(path);
            return true;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"RollingBackup: Error occurred - {ex}", LogManager.LOGLEVEL.DEBUG);
            return false;
        }
    }

    /// <summary>The copies that there are, newest first, and then what was kept of replaced log books.</summary>
    internal static string[] GetBackups(string pathToDatabase)
        => [.. DefaultBackupIntervalsInDays.Select(interval => GetBackupFilePath(pathToDatabase, interval)).Append(GetLegacyBackupPath(pathToDatabase)).Where(File.Exists), .. ReplacedLogBooks.Find(pathToDatabase)];

    /// <summary>When each copy was written, in Unix seconds, newest first. That stays when a copy moves on to the next place.</summary>
    internal static IReadOnlyList<KeyValuePair<string, uint>> GetWriteTimes(string pathToDatabase)
    {
        FinishRotation(pathToDatabase);
        return [.. GetBackups(pathToDatabase).Select(backup => KeyValuePair.Create(backup, File.GetLastWriteTimeUtc(backup).ToUnixTimeStamp())).OrderByDescending(backup => backup.Value)];
    }

    /// <summary>The copies from which the account's log book may be repaired: none from before the diver has deleted all dives.</summary>
    internal static string[] GetBackups(UserAccountConfigModel account)
    {
        var deleted = account.BackupsOfDeletedDives;
        return [.. GetWriteTimes(account.DatabaseFilePath).Where(backup => backup.Value > account.LastResetTimeStamp && !deleted.Contains(backup.Value)).Select(backup => backup.Key)];
    }

    /// <summary>A sound copy, but not the newest, which may have been made of a log book with the same fault; empty when there is none.</summary>
    internal static string GetUseableBackupPath(string pathToDatabase) => DefaultBackupIntervalsInDays.Skip(1)
        .Select(interval => GetBackupFilePath(pathToDatabase, interval))
        .FirstOrDefault(backup => File.Exists(backup) && !IsCorrupt(backup), "");

    internal static string GetBackupFilePath(string pathToDatabase, int interval) => GetPathBeside(pathToDatabase, $"_{interval}days");

    /// <summary>
    /// Why the copy can't be read, or none. What can never be read must stop neither a repair nor new copies. But one that another
    /// program holds counts as soon as it is free, so that fails.
    /// </summary>
    internal static Exception? FindObstacle(string backup)
    {
        try
        {
            PatientFile.OpenRead(backup).Dispose();
            return null;
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException && !LockFile.IsLocked(ex))
        {
            LogManager.Trace($"{backup} cannot be read and is left out: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return ex;
        }
    }

    /// <summary>There is no file, or one without tables, but there are copies: it is no new log book.</summary>
    internal static bool IsLogBookGone(string pathToDatabase)
    {
        if (!IsEmpty() || GetWriteTimes(pathToDatabase).Count == 0) return false;
        LogManager.Trace($"{pathToDatabase} is gone, but not its backups.", LogManager.LOGLEVEL.ERROR);
        return true;

        bool IsEmpty()
        {
            if (!File.Exists(pathToDatabase) || new FileInfo(pathToDatabase).Length == 0) return true;
            using var logBook = new DatabaseConnection(pathToDatabase, SqliteOpenMode.ReadOnly);
            try
            {
                return !HasDiveTables(logBook);
            }
            catch (SqliteException)
            {
                // Whatever that is, opening the file will tell.
                return false;
            }
        }
    }

    internal static bool HasDiveTables(DatabaseConnection logBook) => logBook.DoesTableExist<log_data>() || logBook.DoesTableExist<dive_logs>();

    private static bool HasDives(DatabaseConnection logBook) => new[] { nameof(log_data), nameof(dive_logs) }
        .Any(table => logBook.DoesTableExist(table) && logBook.QueryValues<int>($"SELECT 1 FROM {table} LIMIT 1").Count > 0);

    /// <summary>Whether there is a copy at the path that may bring dives back. Earlier versions have copied empty log books, too.</summary>
    private static bool IsWorthKeeping(string backup)
    {
        if (!File.Exists(backup)) return false;
        try
        {
            using var copy = new DatabaseConnection(backup, SqliteOpenMode.ReadOnly);
            return HasDives(copy);
        }
        catch (SqliteException)
        {
            // Something may still be found in it.
            return true;
        }
    }

    internal static bool IsCorrupt(string path) => SQLLiteUtil.CorruptionCheck(path).Info != SQLLiteUtil.Sound;

    /// <summary>Versions before the rolling backups have left a single copy.</summary>
    private static void MigrateV1AutoBackup(string pathToDatabase)
    {
        var older = GetLegacyBackupPath(pathToDatabase);
        if (File.Exists(older)) DatabaseFile.MoveAsItIs(older, GetBackupFilePath(pathToDatabase, DefaultBackupIntervalsInDays[0]));
    }

    /// <summary>A copy from the future was made when the clock was wrong, and would keep all others away.</summary>
    private static bool IsToYoungToBackup(string backup, int interval)
    {
        if (!IsWorthKeeping(backup)) return false;
        var made = new[] { File.GetCreationTimeUtc(backup), File.GetLastWriteTimeUtc(backup) }.Max();
        var age = MachinePorts.Clock.GetUtcNow().UtcDateTime - made;
        return age >= TimeSpan.Zero && age < TimeSpan.FromDays(interval);
    }

    /// <summary>
    /// Puts a new copy, which a crash may have left, in the first place. Of the others each moves on until one finds a place
    /// that is free, so that none is dropped for nothing.
    /// </summary>
    internal static void FinishRotation(string pathToDatabase)
    {
        if (!File.Exists(GetNextPath(pathToDatabase))) return;
        string[] places = [.. DefaultBackupIntervalsInDays.Select(interval => GetBackupFilePath(pathToDatabase, interval))];
        var free = Array.FindIndex(places, place => !IsWorthKeeping(place));
        for (var i = free < 0 ? places.Length - 1 : free; i > 0; i--) DatabaseFile.MoveAsItIs(places[i - 1], places[i]);
        DatabaseFile.MoveAsItIs(GetNextPath(pathToDatabase), places[0]);
    }

    /// <summary>Where a new copy lies until it has its place.</summary>
    internal static string GetNextPath(string pathToDatabase) => GetPathBeside(pathToDatabase, "_next");

    private static string GetLegacyBackupPath(string pathToDatabase) => GetPathBeside(pathToDatabase, "_backup");

    internal static string GetPathBeside(string pathToDatabase, string suffix)
        => Path.Combine(Path.GetDirectoryName(pathToDatabase)!, ProfileDirectory.DATABASE_NAME + suffix + ProfileDirectory.DB_EXT);
}
