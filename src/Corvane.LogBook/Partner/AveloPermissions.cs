using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.Partner;

/// <summary>Whether the dives of an account may go to the partner's service, and what the diver says when an export asks.</summary>
public static class AveloPermissions
{
    private const string Method = "Popup when exporting dives";

    /// <summary>Only dives of an account in the cloud can go there.</summary>
    public static bool CanShowAveloExportUI(UserAccount? account) => account is { IsCloudAccount: true };

    public static bool UserHasGivenExportPermission(UserAccount? account) => account is not null && new AccountConsents(account.Config).AllowsAvelo;

    public static bool UserHasRejectedAveloPermissions(UserAccount? account) => account?.Config.AveloUserData?.ConsentRecord.IsRejected() == true;

    public static void UserGaveExportPermissions(UserAccount account) => new AccountConsents(account.Config).AnswerAvelo(true, Method);

    public static void UserDeclinedExportPermissions(UserAccount account) => new AccountConsents(account.Config).AnswerAvelo(false, Method);
}
