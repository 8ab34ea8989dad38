namespace Corvane.LogBook.Accounts;

/// <summary>What the accounts ask and tell the diver. Whatever is not confirmed counts as No.</summary>
public static class ProfileDialogues
{
    /// <param name="losesChanges">Some changes may not be in the cloud yet.</param>
    public static Task<bool> ShowDeleteAccountDialogue(UserAccount account, bool losesChanges)
        => Ask(DescribeLoss(account, losesChanges, losesDiveSites: true), "profile/delete_known_account", AlertIcon.Delete, "common/delete");

    /// <inheritdoc cref="ShowDeleteAccountDialogue"/>
    public static Task<bool> ShowDeleteLocalData(UserAccount account, bool losesChanges)
        => Ask(DescribeLoss(account, losesChanges, losesDiveSites: false), "profile/delete_local_data", AlertIcon.Delete, "common/delete");

    public static Task<bool> ConfirmEmailUpdate(string email)
        => Ask(DisplayText.Escape(LocalizeHelper.Format("profile/f_confirm_email_update_0", email)), "profile/confirm_email_update", AlertIcon.Info, "common/confirm");

    /// <summary>Lets the diver choose one of these accounts, or none.</summary>
    public static async Task<UserAccount?> ShowAccountSelectionDialogue(IEnumerable<UserAccount> accounts, string title = "support/label_export_account")
    {
        var options = UserAccounts.InOrder(accounts);
        string[] names = [.. options.Select(account => DisplayText.EscapeName(account.Config.DisplayName ?? account.Username))];
        var chosen = await MachinePorts.Dialogs.Choose(title, names, selected: names.Length == 1 ? 0 : -1);
        return chosen is { } index ? options[index] : null;
    }

    /// <summary>The backups of an account, how their dives come back, and the way to their folder.</summary>
    public static async Task ShowBackupList(UserAccount account)
    {
        var path = account.Config.DatabaseFilePath;
        var intervals = LocalizeHelper.Format("profile/f_backup_intervals_0", string.Join(", ", DatabaseBackupUtil.DefaultBackupIntervalsInDays));
        string[] lines = [.. await DatabaseBackupUtil.CreateBackupInfoList(path), "", intervals, "", LocalizeHelper.Get("profile/backups_explained")];
        await CommonFileDialogues.ShowWithLocation(string.Join('\n', lines), "profile/backup_list", AlertIcon.Info, Path.GetDirectoryName(path));
    }

    public static Task DisplayLoginTimoutDialogue(LoginResponse response) => Tell(
        $"{LocalizeHelper.Get("profile/login_timeout_description")}\n{LocalizeHelper.Get("common/error_code_string")} {response.failureCode}", "profile/login_timeout_title", AlertIcon.Error);

    public static Task ShowSessionExpired() => Tell("profile/login_panel_session_expired", "sync/status_offline", AlertIcon.Info);

    public static Task ShowLoginTroubleShooting() => MachinePorts.Dialogs.Show(
        new Alert(LocalizeHelper.Format("support/f_profile_login_troubleshooting_0", UrlGetter.SupportEmailLink), "common/troubleshooting", AlertIcon.Info, "common/close")
            .WithSupportLinks("support/profile_email_support_questionaire"));

    internal static async Task ShowDataTroublePrompt(Func<Task> report)
    {
        var prompt = new Alert("support/body_database_recovery_problem", "common/error", AlertIcon.Error, "common/confirm", "support/label_report") { Modal = true };
        if (await MachinePorts.Dialogs.Show(prompt) == AlertAnswer.Dismissed) await report();
    }

    /// <summary>What a repair has brought back, and what not.</summary>
    internal static Task ShowDataRepairDialogue(RepairReport report) => Tell(DisplayText.Escape(report.Describe()), "common/label_complete", AlertIcon.Info);

    internal static Task ShowNotRepaired(Exception ex)
        => Tell(DisplayText.Escape(LocalizeHelper.Format("profile/f_not_repaired_0", Store.WriteObstacle.Describe(ex))), "common/error", AlertIcon.Error);

    internal static Task<bool> ShowWipeOnlineData() => Ask("profile/wipe_online_data_body", "profile/wipe_online_data", AlertIcon.Delete, "common/confirm");

    internal static Task<bool> ShowForgetAccounts() => Ask("profile/forget_accounts_body", "profile/forget_accounts", AlertIcon.Delete, "common/confirm");

    internal static Task ShowWipeOnlineDataComplete() => Tell("profile/wipe_online_data_complete", "common/label_complete", AlertIcon.Info);

    internal static Task ShowWipeOlineError() => Tell("profile/wipe_online_data_error", "common/error", AlertIcon.Error);

    internal static Task ShowNotDeleted(UserAccount account, string error)
        => Tell(DisplayText.Escape(LocalizeHelper.Format("profile/f_account_not_deleted_0_1", DisplayText.OneLine(account.Config.DisplayName), error)), "common/error", AlertIcon.Error);

    /// <summary>Whether the changes that are not in the cloud yet are to be synced, or left as they are; none when the diver does neither.</summary>
    /// <param name="continueLabel">Goes on without a sync.</param>
    internal static async Task<bool?> ShowPendingSyncChanges(string continueLabel = "common/l_continue")
        => await MachinePorts.Dialogs.Show(new Alert("sync/prompt_quit_body", "sync/prompt_quit_title", AlertIcon.Info, "sync/sync_now", continueLabel)) switch
        {
            AlertAnswer.Affirmed => true,
            AlertAnswer.Dismissed => false,
            _ => null,
        };

    private static string DescribeLoss(UserAccount account, bool losesChanges, bool losesDiveSites)
    {
        // Where the cloud has no dives, none can come back from it.
        if (account is not { IsCloudAccount: true, Config.KnownRemoteDiveCount: > 0 })
            return DisplayText.Escape(LocalizeHelper.Format("profile/f_delete_local_dives_0", DisplayText.OneLine(account.Config.DisplayName ?? account.Username)));
        string?[] losses = ["profile/b_delete_local_account", losesChanges ? "profile/unsynced_changes_lost" : null, losesDiveSites ? "profile/dive_sites_lost" : null];
        return string.Join("\n\n", losses.OfType<string>().Select(term => LocalizeHelper.Get(term)));
    }

    private static async Task<bool> Ask(string text, string title, AlertIcon icon, string yes)
        => await MachinePorts.Dialogs.Show(new Alert(text, title, icon, yes, "common/cancel")) == AlertAnswer.Affirmed;

    private static Task<AlertAnswer> Tell(string text, string title, AlertIcon icon) => MachinePorts.Dialogs.Show(new Alert(text, title, icon));
}
