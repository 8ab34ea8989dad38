using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>Has an e-mail sent with which the diver sets a new password.</summary>
public sealed partial class RecoverPasswordController : UserControl
{
    public RecoverPasswordController() => InitializeComponent();

    /// <param name="email">What is known of the address. If it is none, the diver can correct it.</param>
    /// <param name="onCompleteSuccess">Hears to which address the e-mail went.</param>
    public void Initialize(string email, Action<string> onCompleteSuccess)
    {
        (Email.Address, Email.IsReadOnly) = (email, EmailUtil.IsAddress(email));
        Recover.IsEnabled = Email.IsValid;
        Email.Changed += () => Recover.IsEnabled = Email.IsValid;
        Recover.Click += (_, _) => _ = Status.Run(Fields, async _ =>
        {
            if (await PasswordRecovery.Recover(Email.Address) is { } reason) Status.TellError(reason);
            else onCompleteSuccess(Email.Address);
        });
    }
}
