using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>All accounts on this device, also those that keep a damaged log book. New ones join them here.</summary>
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
