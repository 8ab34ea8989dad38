namespace Corvane.LogBook.Accounts;

/// <summary>What the panel of an account says and offers: at home that of the open one, in a preview that of any.</summary>
public sealed record AccountPanelState
{
    /// <summary>The log book is damaged, and the panel is about nothing else.</summary>
    public bool IsDamaged { get; private init; }

    public bool ShowsCloud { get; private init; }
    public bool CanChooseStatus { get; private init; }
    public bool CanActivate { get; private init; }
    public bool CanSignIn { get; private init; }
    public bool CanSync { get; private init; }
    public bool CanSignOut { get; private init; }
    public bool CanRepair { get; private init; }
    public bool CanContactSupport { get; private init; }
    public bool CanManage { get; private init; }

    /// <param name="isOpen">It is this account's log book that the diver sees.</param>
    public static AccountPanelState Of(UserAccount account, bool isOpen, bool isPreview)
    {
        var hasDamage = UserAccountFunctions.DoesCorruptFileExists(account);
        if (hasDamage && !isPreview)
        {
            return new()
            {
                IsDamaged = true,
                CanSignOut = isOpen,
                // What is kept of a damaged log book is no longer repaired, but sent to support.
                CanRepair = !account.Config.IsCorruptAccount,
                CanContactSupport = account.Config.IsCorruptAccount,
            };
        }

        var usesCloud = AccountCloud.IsInstalled && account.IsCloudAccount;
        return new()
        {
            ShowsCloud = usesCloud,
            CanChooseStatus = usesCloud && !isPreview,
            CanActivate = !isOpen,
            CanSync = usesCloud && isOpen && !isPreview && account.IsCloudLoggedInAndValid && InternetVerifier.IsInternetAvailable,
            CanSignIn = usesCloud && !isPreview && UserAccountFunctions.IsLoginUpdateNeeded(account.Config),
            CanRepair = hasDamage,
            CanManage = true,
        };
    }
}
