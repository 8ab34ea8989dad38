using Avalonia.Controls;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Start;

namespace Corvane.App.Accounts;

/// <summary>The page with rarely needed options, which concern all accounts or none in particular.</summary>
public sealed partial class AdvancedOptionsPanel : UserControl
{
    public AdvancedOptionsPanel() => InitializeComponent();

    public void Init(UserPanels panels, UserAccounts userAccounts)
    {
        var all = new AllAccounts(userAccounts);
        TestDiveVisibility.IsChecked = DiveManifestDownloadUtil.AllowTestDiveInList;
        TestDiveVisibility.OnValueChanged += isOn => DiveManifestDownloadUtil.AllowTestDiveInList = isOn;
        ManageAccounts.Click += (_, _) => panels.AccountManager.Open();
        Bind(BackupUsers, all.Backup);
        Bind(RestoreUsers, all.Restore);
        Bind(PatchOldAccounts, all.PatchOld);
        Bind(WipeUsers, all.Wipe);
        Bind(ClearSettings, SettingsReset.Ask);
        ShowPossible();
    }

    private void Bind(Button button, Func<Task> action) => button.Click += (_, _) => _ = ApplicationDialogues.Guard(async () =>
    {
        await action();
        ShowPossible();
    });

    private void ShowPossible()
    {
        BackupUsers.IsVisible = WipeUsers.IsVisible = AllAccounts.AreThere;
        RestoreUsers.IsVisible = AllAccounts.HaveBackup;
    }
}
