using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The first page while no account is open. The diver can sign in, create an account or look after all accounts.</summary>
public sealed partial class UserLandingController : UserControl
{
    public UserLandingController() => InitializeComponent();

    public void Init(UserPanels panels, UserAccounts userAccounts, Frame frame)
    {
        frame.OnShow += () => SignIn.IsVisible = AccountCloud.IsInstalled || userAccounts.SoundAccounts.Count > 0;
        SignIn.Click += (_, _) => ShowCloudLoginToSignIn(panels, userAccounts);
        CreateAccount.Click += (_, _) => panels.ShowCreateAccount(panels.Activate);
        AdvancedOptions.Click += (_, _) => panels.ShowAdvancedOptions();
    }

    private static void ShowCloudLoginToSignIn(UserPanels panels, UserAccounts userAccounts)
    {
        if (!AccountCloud.IsInstalled) panels.ShowKnownAccountSignIn(panels.Activate);
        else if (userAccounts.SoundAccounts.Count == 0) panels.ShowUserLogIn(null, panels.Activate);
        else panels.ShowSignInChoice(panels.Activate);
    }
}
