using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>Has the cloud put right what it knows about an account's changes, once for each account.</summary>
internal static class FixupSync
{
    private const string PerformedKey = "PERFORMED_METADATA_REPAIR_";

    /// <summary>The account's dives are loaded again after it. A repair that fails is tried again next time.</summary>
    public static async Task FixupRepairMetadata(ProfileController profileController, UserAccount account)
    {
        if (IsDone(account) || await profileController.RepairMetadata(account) is not null) return;
        Preferences.SetInt(KeyOf(account), 1);
    }

    /// <summary>Only asks the cloud. Whoever looks after an account that is not open does not learn whether it went well.</summary>
    public static async Task FixupRepairMetadata(UserAccount account)
    {
        if (!IsDone(account) && AccountCloud.Service is { } cloud) await cloud.RepairServerSyncV3Metadata(account);
    }

    private static bool IsDone(UserAccount account) => Preferences.Has(KeyOf(account));

    private static string KeyOf(UserAccount account) => PerformedKey + account.Config.AccountName;
}
