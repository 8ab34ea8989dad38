using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>Asks whether the diver's account is on this device already.</summary>
public sealed partial class SignInChoiceController : UserControl
{
    public SignInChoiceController() => InitializeComponent();

    public void Setup(UserPanels panels, UserAccounts userAccounts, Action<UserAccount> onSignIn)
    {
        KnownAccounts[!ContentProperty] = Term.Binding(() => $"{LocalizeHelper.Get("profile/known_user_accounts")} ({userAccounts.SoundAccounts.Count})");
        KnownAccounts.Click += (_, _) => panels.ShowKnownAccountSignIn(onSignIn);
        AddAccount.Click += (_, _) => panels.ShowUserLogIn(null, onSignIn);
    }
}
