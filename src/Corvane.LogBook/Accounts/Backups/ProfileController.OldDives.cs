using Corvane.LogBook.Store;

namespace Corvane.LogBook.Accounts;

// Dives of older installations that the care for the file has left, because something has stopped it.
public sealed partial class ProfileController
{
    /// <summary>Names the dives that the diver has been told about.</summary>
    private const string UnconvertedFile = "unconverted_dives.txt";

    private const int MigrationErrorCode = 11;

    /// <summary>The dives appear in the log book as they are converted. When the account closes first, the next opening goes on.</summary>
    private async Task ConvertOldDives(AccountSession session)
    {
        try
        {
            IReadOnlyList<string> failed = [];
            await session.Run(async cancellation =>
            {
                if (CorruptionMarker.Exists(session.Account.Config.DataPath)) return;
                using var logBook = new DataService(session.DatabasePath);
                var conversion = new OldDivesConversion(logBook);
                if (!await Task.Run(conversion.IsNeeded, cancellation)) return;
                failed = await conversion.Run((ids, read, stop) => _localCache.UpsertLogDataAsync(ids, read, origin: null, stop), (_, _) => { }, cancellation);
            });
            if (failed.Count > 0) ReportOnce(session.Account, failed);
        }
        catch (OperationCanceledException)
        {
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Dives of an older version are still to be converted: {ex}", LogManager.LOGLEVEL.ERROR);
            MachinePorts.Toasts.Show(LocalizeHelper.Format("profile/f_old_dives_wait_0", WriteObstacle.Describe(ex)), ToastKind.Error);
        }
    }

    private static void ReportOnce(UserAccount account, IReadOnlyList<string> failed)
    {
        var path = Path.Combine(account.Config.DataPath, UnconvertedFile);
        var reported = PatientFile.ReadText(path);
        if (reported.IsUnreadable || !failed.Except(reported.Or("").Split('\n')).Any()) return;
        WholeFile.WriteText(path, string.Join('\n', failed));
        DialogManagerTool.Add(() => ProfileDialogues.ShowDataTroublePrompt(() => Report(account, failed)), QueuePriority.High);
    }

    private static async Task Report(UserAccount account, IReadOnlyList<string> failed)
    {
        EmailUtil.SendExceptionEmail(new InvalidDataException($"Dives that cannot be converted: {string.Join(", ", failed)}"), MigrationErrorCode, "");
        await AccountExport.BackupAccountByPath(account.Config.DataPath, "support/label_export_account", []);
    }
}
