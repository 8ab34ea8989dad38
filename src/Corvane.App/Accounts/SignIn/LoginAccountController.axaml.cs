using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The page on which the diver signs in with address and password, and may allow usage statistics.</summary>
public sealed partial class LoginAccountController : UserControl
{
    private PasswordSignIn? _signIn;
    private Action<UserAccount>? _onLoginSuccess;

    public LoginAccountController() => InitializeComponent();

    /// <param name="account">The account that has to sign in again. None lets the diver sign in to any.</param>
    /// <param name="message">A text shown above the form.</param>
    public void Initialize(UserPanels panels, ProfileController profileController, UserAccount? account, Action<UserAccount> onLoginSuccess, string message)
    {
        (_signIn, _onLoginSuccess) = (new PasswordSignIn(profileController, account), onLoginSuccess);
        (Email.Address, Email.IsReadOnly) = (_signIn.Email, account is not null);
        Consent.IsVisible = _signIn.AsksForConsent;
        KnownAccounts.IsVisible = account is null && profileController.UserAccounts.SoundAccounts.Count > 0;
        ProposeConsent();
        Email.Changed += ProposeConsent;
        Password.TextChanged += (_, _) => Status.TellError(PasswordSignIn.CheckPassword(Password.Text ?? ""));
        LogInButton.Click += (_, _) =>
        {
            if (string.IsNullOrEmpty(Password.Text)) AskForPassword();
            else _ = Status.Run(Fields, LogIn);
        };
        PrivacyPolicy.Click += (_, _) => ButtonUrlOpener.OpenURL(UrlSource.PrivacyPolicy);
        ForgotPassword.Click += (_, _) => panels.ShowPasswordRecovery(
            Email.Address, email => Status.Tell(LocalizeHelper.Format("profile/f_forgot_password_success_0", email)));
        KnownAccounts.Click += (_, _) => panels.ShowKnownAccountSignIn(onLoginSuccess);
        Message[!TextBlock.TextProperty] = Term.Binding(message);
        Message.IsVisible = message.Length > 0;
    }

    private void ProposeConsent() => AnalyticsAgreement.IsChecked = _signIn!.ProposesConsent(Email.Address);

    private void Succeed(UserAccount account)
    {
        _onLoginSuccess!(account);
        MachinePorts.Usage.RegisterUserLogin(UserActions.UA_LoginWithPassword, account.Username);
    }

    private async Task LogIn(CancellationToken cancellation)
    {
        var outcome = await _signIn!.LogIn(Email.Address, Password.Text ?? "", AnalyticsAgreement.IsChecked == true, cancellation);
        if (outcome.IsUnverified) await VerificationEmail.OfferToSendAgain(Email.Address.ToLowerInvariant());
        else if (outcome.Account is { } account) Succeed(account);
        else Status.TellError(outcome.Message);
    }

    /// <summary>
    /// Many press Enter after the address. They go on to the password, or it would be typed into the address, for all to read.
    /// </summary>
    private void AskForPassword()
    {
        Status.TellError(PasswordSignIn.CheckPassword(""));
        Password.Focus();
    }
}
