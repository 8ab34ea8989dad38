using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// What an account's log book gets whenever it is opened: one check, a backup if one is due, the steps to the present
/// version, and the mending of smaller faults. One of a later version is only checked and backed up.
/// </summary>
/// <remarks>It works over a connection of its own, so that it can be stopped without stopping others.</remarks>
internal sealed class LogBookCare : ILogBookCare
{
    /// <summary>The log book in this folder is found damaged, or sound again. Comes on any thread.</summary>
    public event Action<string>? DamageChanged;

    public UpdateNotice Notice { get; } = new();

    public async Task<DataServicePatcher.PatchReport> LookAfterAsync(DataService store, IReadOnlyList<string> brokenLogs, CancellationToken cancellation)
    {
        var path = store.Connection.DatabasePath;
        var folder = Path.GetDirectoryName(path)!;
        using var logBook = new DataService(path);
        logBook.Connection.Cancellation = cancellation;
        var isOlder = IsOlderLogBook(logBook);
        using var notice = isOlder ? Notice.Begin() : null;
        WholeFile.RemoveLeftovers(folder);

        var report = await logBook.UpdateDbToMinVersionAsync(BackUpFirst);
        // Another program may have been about to put the journal back.
        if (report.Code == DataServicePatcher.CODE_DB_JOURNAL_LOCKED) report = await logBook.UpdateDbToMinVersionAsync(BackUpFirst);
        if (report.Exception is null)
        {
            if (DataServicePatcher.IsOfLaterVersion(logBook.Connection)) return report;
            if (isOlder) AddSyncChange(folder);
            await Mend(logBook, report, isOlder, cancellation);
        }

        NoteDamage(folder, report);
        return report;

        void BackUpFirst(DatabaseConnection file, DataServicePatcher.PatchReport found) => BackUp(file, found, brokenLogs, cancellation);
    }

    private static void BackUp(DatabaseConnection logBook, DataServicePatcher.PatchReport report, IReadOnlyList<string> brokenLogs, CancellationToken cancellation)
    {
        if (report.IntegrityResult != SQLLiteUtil.Sound)
        {
            LogManager.Trace("RollingBackup: Database is not healthy; skipping backup.", LogManager.LOGLEVEL.DEBUG);
            return;
        }

        HiddenDamage damage;
        try
        {
            var account = UserAccountsPersistence.LoadUserProfile(Path.GetFileName(report.FolderPath));
            damage = new(logBook, account is null ? DatabaseBackupUtil.GetBackups(report.DbFilePath) : DatabaseBackupUtil.GetBackups(account), cancellation);
            report.DamagedLogs = damage.FindWhole(brokenLogs);
        }
        catch (Exception ex) when (ex is SqliteException or IOException or UnauthorizedAccessException)
        {
            LogManager.Trace($"Whether a backup has the damaged logs cannot be seen now, and there is no new one: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            return;
        }

        DatabaseBackupUtil.PerformRollingBackup(logBook, () =>
        {
            (report.DamagedLogs, report.DamagedNotes) = damage.Find();
            return report.DamagedLogs.Count + report.DamagedNotes.Count == 0;
        });
    }

    /// <summary>The diver can use the log book without any of this.</summary>
    private async Task Mend(DataService logBook, DataServicePatcher.PatchReport report, bool isOlder, CancellationToken cancellation)
    {
        try
        {
            var wasDamaged = report.IntegrityResult != SQLLiteUtil.Sound;
            if (wasDamaged) report.IntegrityResult = AccountDataRecoveryTool.PrepareDatabaseFixupsForNonCriticalIssues(logBook.Connection);
            // What is damaged is left to the repair.
            if (report.IntegrityResult != SQLLiteUtil.Sound) return;
            report.IsMended = wasDamaged;
            await AccountDataRecoveryTool.ValidateAndFixSyncIssues(logBook.Connection);
            if (isOlder)
            {
                var conversion = new OldDivesConversion(logBook);
                await conversion.Run((ids, read, stop) => logBook.UpsertLogDataAsync(ids, read, cancellation: stop), Notice.Report, cancellation);
            }

            // The old rows of converted dives take more room than all logs. Every backup would have it, too.
            if (logBook.Connection.IsMostlyFree()) logBook.Connection.Vacuum();
            report.ChangedDives = await AccountDataRecoveryTool.FixDiveDetailsMaxDepthIssues(logBook.Connection);
        }
        catch (Exception ex) when (!cancellation.IsCancellationRequested)
        {
            LogManager.Trace($"PrepareDatabaseFixupsForNonCriticalIssues: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }

    /// <summary>What has changed in the file is still to be uploaded.</summary>
    private static void AddSyncChange(string folder)
    {
        if (UserAccountsPersistence.LoadUserProfile(Path.GetFileName(folder)) is { IsCloudAccount: true } account) account.Change(config => config.SyncChangeCount++);
    }

    private void NoteDamage(string folder, DataServicePatcher.PatchReport report)
    {
        var damage = report.Exception?.ToString() ?? (report.IntegrityResult != SQLLiteUtil.Sound ? report.IntegrityResult : DescribeHidden());
        if (CorruptionMarker.Set(folder, damage)) DamageChanged.Raise(folder);

        string? DescribeHidden() => report.IsWhole
            ? null
            : $"Only a backup has these whole: the logs {string.Join(", ", report.DamagedLogs)}; the notes about {string.Join(", ", report.DamagedNotes)}";
    }

    /// <summary>Also one whose update was ended too early.</summary>
    private static bool IsOlderLogBook(DataService logBook)
    {
        try
        {
            return logBook.Connection.DoesTableExist<dive_logs>() && (logBook.GetDBVersion() < DataService.CURRENT_DB_VERSION || OldDives.Wait(logBook.Connection));
        }
        catch (SqliteException)
        {
            return false;
        }
    }
}
