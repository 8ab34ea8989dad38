using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>
/// The picture, name and address at the top of a page about an account. The page has to set the account again when something changes.
/// </summary>
public sealed partial class UserProfileNameStatus : Grid
{
    public UserProfileNameStatus() => InitializeComponent();

    public void SetUserProfile(UserAccount account)
    {
        Picture.Show(account);
        DisplayName.Text = account.Config.DisplayName;
        if (account.IsLocalAccount) Email[!TextBlock.TextProperty] = Term.Binding("profile/local_account");
        else Email.Text = account.Config.Email;
    }
}
