using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.Accounts;

namespace Corvane.App.DiverSettings;

/// <summary>The settings for the sync of the open account. They are hidden for a local account.</summary>
public sealed partial class SettingAutoSyncControl : StackPanel
{
    public SettingAutoSyncControl()
    {
        InitializeComponent();
        Explain.Click += (_, _) => _ = MachinePorts.Dialogs.Show(new Alert("sync/app_instruction_info", "sync/app_instruction_info_title", Affirmative: "common/close"));
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        ProfileController.OnProfileSwitch += Follow;
        Settings.SettingsChanged += Show;
        Show();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        ProfileController.OnProfileSwitch -= Follow;
        Settings.SettingsChanged -= Show;
    }

    private void Follow(object? sender, ProfileSwitchEvent change)
    {
        AutoSync.Show();
        Show();
    }

    private void Show()
    {
        IsVisible = AccountCloud.IsInstalled && UserAccountsPersistence.ActiveUserConfig?.IsCloudAccount == true;
        Delay.IsEnabled = Settings.IsAutoSyncEnabled;
    }
}
