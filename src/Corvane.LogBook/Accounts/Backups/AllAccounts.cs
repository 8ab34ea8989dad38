namespace Corvane.LogBook.Accounts;

/// <summary>What a diver can do with all accounts at once, while none is open. Each is asked before, and told how it went.</summary>
public sealed class AllAccounts(UserAccounts userAccounts)
{
    public static bool AreThere => UsersFolder.HasAccounts;

    public static bool HaveBackup => UsersFolder.HasBackup;

    public Task Backup() => Ask("profile/back_up_accounts", "profile/b_back_up_accounts", AlertIcon.Info, () =>
    {
        UsersFolder.Backup();
        return LocalizeHelper.Get("profile/accounts_backed_up");
    });

    public Task Restore() => Ask("profile/restore_accounts", "profile/b_restore_accounts", AlertIcon.Info, () =>
    {
        var kept = UsersFolder.Restore();
        userAccounts.ReloadProfileAccounts();
        // Whoever was signed in when the backup was made may have signed out since.
        foreach (var account in userAccounts.KnownAccounts.Values) account.ForgetSignIn();
        return LocalizeHelper.Format("profile/f_accounts_restored_0", kept);
    });

    /// <summary>Makes accounts of what the first versions have left on this device.</summary>
    public Task PatchOld() => Ask("profile/patch_accounts", "profile/b_patch_accounts", AlertIcon.Info, () => UserAccountPersistencePatcher.PatchAnew() is { } kept
        ? LocalizeHelper.Format("profile/f_accounts_patched_0", kept)
        : LocalizeHelper.Get("profile/no_old_accounts"));

    public Task Wipe() => Ask("profile/wipe_accounts", "profile/b_wipe_accounts", AlertIcon.Delete, () =>
    {
        UsersFolder.Wipe();
        return LocalizeHelper.Get("profile/accounts_wiped");
    });

    private async Task Ask(string title, string question, AlertIcon icon, Func<string> work)
    {
        if (await MachinePorts.Dialogs.Show(new Alert(question, title, icon, title, "common/cancel")) != AlertAnswer.Affirmed) return;
        Alert end;
        using (MachinePorts.Dialogs.ShowProgress(title, "common/please_wait", canCancel: false))
        {
            try
            {
                end = new(DisplayText.Escape(await Task.Run(work)), title);
            }
            catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
            {
                LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
                end = new(DisplayText.Escape(LocalizeHelper.Format("profile/f_accounts_unchanged_0", ex.Message)), "common/error", AlertIcon.Error);
            }

            await Task.Run(userAccounts.ReloadProfileAccounts);
        }

        await MachinePorts.Dialogs.Show(end);
    }
}
