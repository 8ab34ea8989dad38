using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>Copies dives from one account into another. Of a dive that both have, the better log and the newer notes stay.</summary>
public static class AccountDives
{
    /// <summary>Asks from which account. The log book that is open stays so, whichever of the two it is.</summary>
    public static async Task ImportLocalAccountFrom(ProfileController profileController, ILocalCache localCache, UserAccount account)
    {
        UserAccount[] others = [.. profileController.UserAccounts.KnownAccounts.Values.Where(other => other != account && File.Exists(other.Config.DatabaseFilePath))];
        if (await ProfileDialogues.ShowAccountSelectionDialogue(others, "profile/import_known_account") is not { } source) return;
        var path = source.Config.DatabaseFilePath;
        try
        {
            var report = await Import(profileController, localCache, path, account);
            if (await LogBookImport.ShowErrors(path, report) is { } imported) await FileImporterUtil.ShowImportCompleteAlert(imported);
        }
        catch (OperationCanceledException)
        {
            // The log book was closed.
        }
        catch (Exception ex)
        {
            await CommonFileDialogues.ShowErrorException(account.Config.DatabaseFilePath, ex);
        }
    }

    private static async Task<ImportDiveLogLogDataReport> Import(ProfileController profileController, ILocalCache localCache, string fromPath, UserAccount account)
    {
        var report = new ImportDiveLogLogDataReport();
        if (profileController.Session is { } session && session.Account == account)
        {
            await session.Run(async cancellation => report = await LogBookImport.ImportCorvaneCloudDb(fromPath, session.DatabasePath, localCache, cancellation));
            return report;
        }

        using (var target = new DataService(account.Config.DatabaseFilePath))
        {
            var update = await target.UpdateDbToMinVersionAsync();
            if (update.Exception is not null) throw new InvalidDataException(update.Exception.Message, update.Exception);
        }

        return await LogBookImport.ImportCorvaneCloudDb(fromPath, account.Config.DatabaseFilePath, localCache: null, CancellationToken.None);
    }
}
