using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>The page from which the diver is sent an e-mail to set a new password.</summary>
public sealed partial class RecoverPasswordController : UserControl
{
    public RecoverPasswordController() => InitializeComponent();

    /// <param name="email">The address known so far. The diver can change it only if it is not a complete one.</param>
    /// <param name="onCompleteSuccess">Gets the address to which the e-mail was sent.</param>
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
