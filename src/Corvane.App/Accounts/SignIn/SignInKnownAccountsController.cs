using Corvane.App.Shell;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The accounts on this device, to open one of them without a password.</summary>
public sealed class SignInKnownAccountsController : AccountListController
{
    public SignInKnownAccountsController() => this[!SidePanel.TitleProperty] = Term.Binding("profile/known_user_accounts");

    public void Setup(UserAccounts userAccounts, Action<UserAccount> onUserSelected)
    {
        SetProfileData(userAccounts.SoundAccounts);
        ShowsFilter = userAccounts.KnownAccounts.Count > ShowFilterAfterCount;
        OnUserSelected += onUserSelected;
    }
}
