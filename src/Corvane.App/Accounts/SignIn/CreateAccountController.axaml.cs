using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The page that makes a new account, in the cloud or on this device only. Without a cloud there is no such choice.</summary>
public sealed partial class CreateAccountController : UserControl
{
    private Registration? _registration;
    private Action<UserAccount>? _onAccountSuccess;

    public CreateAccountController() => InitializeComponent();

    private bool IsOnline => OfflineOnlineToggle.IsChecked == true;

    public void Initialize(UserAccounts userAccounts, Action<UserAccount> onAccountSuccess)
    {
        (_registration, _onAccountSuccess) = (new Registration(userAccounts), onAccountSuccess);
        OfflineOnlineToggle.IsVisible = AccountCloud.IsInstalled;
        OfflineOnlineToggle.IsChecked = AccountCloud.IsInstalled;
        OfflineOnlineToggle.OnValueChanged += _ => ShowMode();
        Email.Changed += ValidateOnlineInformation;
        Password.TextChanged += (_, _) => ValidateOnlineInformation();
        PasswordConfirm.TextChanged += (_, _) => ValidateOnlineInformation();
        AgreeToPolicy.IsCheckedChanged += (_, _) => ValidateOnlineInformation();
        CreateAccount.Click += (_, _) => _ = Status.Run(Fields, Create);
        ShowMode();
        CreateAccount.IsEnabled = !IsOnline;
    }

    private void ShowMode()
    {
        Status.Tell("");
        (OnlineGroup.IsVisible, OfflineGroup.IsVisible) = (IsOnline, !IsOnline);
        CreateAccount[!ContentProperty] = Term.Binding(IsOnline ? "profile/create_cloud_account" : "profile/create_local_account");
        if (!IsOnline) CreateAccount.IsEnabled = true;
    }

    private void ValidateOnlineInformation() => CreateAccount.IsEnabled = ValidateFields();

    /// <summary>Checks what the diver has filled in. The field of the address tells by itself what is wrong with it.</summary>
    private bool ValidateFields()
    {
        if (!Email.IsValid) return false;
        var (password, repeated) = (Password.Text ?? "", PasswordConfirm.Text ?? "");
        // Who is still at the address needs no word about the password.
        if (password.Length + repeated.Length == 0) return false;
        var reason = Registration.Check(password, repeated, AgreeToPolicy.IsChecked == true);
        Status.TellError(reason);
        return reason.Length == 0;
    }

    private async Task Create(CancellationToken cancellation)
    {
        if (IsOnline && !ValidateFields()) return;
        var outcome = IsOnline
            ? await _registration!.RegisterOnline(Username.Text ?? "", Email.Address, Password.Text ?? "")
            : _registration!.CreateLocal(Username.Text ?? "");
        cancellation.ThrowIfCancellationRequested();
        if (outcome.Account is { } account) _onAccountSuccess!(account);
        else Status.TellError(outcome.Message);
    }
}
