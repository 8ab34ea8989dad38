namespace Corvane.LogBook.Accounts;

/// <summary>
/// Earlier versions moved an older log book aside, to import it into a new one in its place. Where that was cut short, both
/// files have dives that the other lacks.
/// </summary>
internal static class InterruptedMigration
{
    public static bool IsFound(string pathToDatabase) => File.Exists(OriginalOf(pathToDatabase));

    /// <summary>Makes one log book of the two, while nobody uses them. The original goes last, and a compressed copy of it stays.</summary>
    /// <param name="progress">Hears how many dives of how many are done.</param>
    public static async Task FinishAsync(UserAccount account, Action<int, int> progress, CancellationToken cancellation)
    {
        var path = account.Config.DatabaseFilePath;
        var original = OriginalOf(path);
        LogManager.Trace($"{original} was left by an interrupted migration.", LogManager.LOGLEVEL.WARNING);
        var isDamaged = DatabaseBackupUtil.IsCorrupt(original);
        var inPlace = File.Exists(path) ? path : null;
        var repair = isDamaged
            ? new LogBookRepair(original, inPlace is null ? [] : [inPlace], progress, cancellation)
            : new LogBookRepair(inPlace, [original], progress, cancellation);
        await DatabaseFile.ReplaceAsync(path, beside => repair.FillAsync(beside, []));
        if (isDamaged) DatabaseFile.MoveAsItIs(original, original + ".damaged");
        else DatabaseFile.CreateCompressedBackup(original);
        DatabaseFile.Delete(original);
        Preferences.Delete(account.Username + "_dbupdateprocess_recover");
    }

    private static string OriginalOf(string pathToDatabase) => pathToDatabase + ".orig";
}
