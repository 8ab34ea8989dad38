using Corvane.LogBook.Accounts;
using static Corvane.LogBook.Accounts.ConsentRecordFactory;

namespace Corvane.LogBook.Partner;

/// <summary>Whether the dives of an account may go to the partner's service, which only its diver says.</summary>
public static class AveloPermissions
{
    private const string Method = "Popup when exporting dives";

    /// <summary>Only dives of an account in the cloud can go there.</summary>
    public static bool CanShowAveloExportUI(UserAccount? account) => account is { IsCloudAccount: true };

    public static bool UserHasGivenExportPermission(UserAccount? account) => GetAnswer(account)?.IsGranted() == true;

    public static bool UserHasRejectedAveloPermissions(UserAccount? account) => GetAnswer(account)?.IsRejected() == true;

    public static void UserGaveExportPermissions(UserAccount account) => Keep(account.Config, ConsentStyle.Granted);

    public static void UserDeclinedExportPermissions(UserAccount account) => Keep(account.Config, ConsentStyle.Revoked);

    private static ConsentRecord? GetAnswer(UserAccount? account) => account?.Config.AveloUserData?.ConsentRecord;

    private static void Keep(UserAccountConfigModel config, ConsentStyle answer)
    {
        // The record is read anew each time: what has been sent must stay in it.
        var data = config.AveloUserData ?? new();
        data.ConsentRecord = CreateConsentRecord(answer, AveloDescription, Method);
        config.AveloUserData = data;
    }
}
