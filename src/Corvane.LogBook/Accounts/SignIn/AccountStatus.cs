namespace Corvane.LogBook.Accounts;

/// <summary>How an account stands to the cloud.</summary>
public enum AccountStatus
{
    LocalAccount,
    CloudOnline,

    /// <summary>Online, but nothing is synced unless the diver asks for it.</summary>
    CloudOnlineAutoSyncOff,
    CloudOffline,
    NoInternet,
}

public static class AccountStatusExtensions
{
    /// <summary>The statuses that the diver may choose between.</summary>
    private static readonly AccountStatus[] Choices = [AccountStatus.CloudOnline, AccountStatus.CloudOnlineAutoSyncOff, AccountStatus.CloudOffline];

    public static AccountStatus GetStatus(this UserAccount account)
        => account.IsLocalAccount ? AccountStatus.LocalAccount
            : !InternetVerifier.IsInternetAvailable ? AccountStatus.NoInternet
            : !account.IsCloudLoggedInAndValid ? AccountStatus.CloudOffline
            : account.Config.AutoSync ? AccountStatus.CloudOnline
            : AccountStatus.CloudOnlineAutoSyncOff;

    /// <summary>What the diver can make of this status. There is nothing to choose for a local account, nor without internet.</summary>
    public static IReadOnlyList<AccountStatus> GetChoices(this AccountStatus status) => Choices.Contains(status) ? Choices : [status];

    /// <summary>Key of the status's text in the catalogue.</summary>
    public static string GetLabel(this AccountStatus status) => status switch
    {
        AccountStatus.CloudOnline => "profile/online",
        AccountStatus.CloudOnlineAutoSyncOff => "profile/online_without_auto_sync",
        AccountStatus.CloudOffline => "sync/status_offline",
        AccountStatus.NoInternet => "profile/internet_not_available",
        _ => "profile/local_account",
    };
}
