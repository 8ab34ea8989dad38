using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.Accounts;

/// <summary>
/// The page of an account that only keeps a damaged log book. The diver can send it to support, and delete it when all dives are
/// back.
/// </summary>
public sealed partial class UserProfileCorruptView : UserControl
{
    public UserProfileCorruptView() => InitializeComponent();

    public void Init(ProfileController profileController, UserAccount account, Action onAccountDeleted)
    {
        NameStatus.SetUserProfile(account);
        Tweeter.Tweet(LocalizeHelper.Format("profile/bf_corrupt_account", UrlSource.SupportEmail), showAlertIcon: true);
        ContactSupport.Click += (_, _) => UserAccountFunctions.ContactSupport(account);
        Export.Click += (_, _) => _ = ApplicationDialogues.Guard(() => AccountExport.BackupAccountForSupport(account));
        DeleteLocalAccount.Click += (_, _) => _ = ApplicationDialogues.Guard(async () =>
        {
            if (await UserAccountFunctions.DeleteLocalAccount(profileController, account)) onAccountDeleted();
        });
        _ = CountDives(account);
    }

    private async Task CountDives(UserAccount account)
        => TotalLocalDiveLogs.Value = await Task.Run(() => UserAccountFunctions.DescribeLocalDives(account));
}
