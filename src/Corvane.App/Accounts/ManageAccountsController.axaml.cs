using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The page with all accounts on this device, also those that keep a damaged log book. The diver can add others here.</summary>
public sealed partial class ManageAccountsController : UserControl
{
    public ManageAccountsController() => InitializeComponent();

    public void Init(UserPanels panels, UserAccounts userAccounts, Frame frame)
    {
        frame.OnShow += () => UserList.SetProfileData(userAccounts.KnownAccounts.Values);
        UserList.OnUserSelected += panels.ShowAccount;
        SignIn.IsVisible = AccountCloud.IsInstalled;
        SignIn.Click += (_, _) => panels.ShowUserLogIn(null, panels.Activate);
        CreateAccount.Click += (_, _) => panels.ShowCreateAccount(panels.ShowAccount);
    }
}
