namespace Corvane.LogBook.Accounts;

/// <summary>What the accounts ask and tell the diver.</summary>
public static class ProfileDialogues
{
    public static Task<bool> ShowDeleteAccountDialogue()
        => Ask("profile/b_delete_local_account", "profile/delete_known_account", AlertIcon.Delete, "common/delete");

    public static Task<bool> ShowDeleteLocalData()
        => Ask("profile/b_delete_local_account", "profile/delete_local_data", AlertIcon.Delete, "common/delete");

    internal static Task ShowNotDeleted(UserAccount account, string error) => MachinePorts.Dialogs.Show(new Alert(
        DisplayText.Escape(LocalizeHelper.Format("profile/f_account_not_deleted_0_1", account.Config.DisplayName, error)), "common/error", AlertIcon.Error));

    private static async Task<bool> Ask(string text, string title, AlertIcon icon, string yes)
        => await MachinePorts.Dialogs.Show(new Alert(text, title, icon, yes, "common/cancel")) == AlertAnswer.Affirmed;
}
