using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Shapes;
using Avalonia.Layout;
using Avalonia.Threading;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveSync;
using Material.Icons;
using Material.Icons.Avalonia;

namespace Corvane.App.Accounts;

/// <summary>
/// The cloud in the header, which shows the state of the open account's sync. A click explains why the last sync failed or, if it
/// didn't, opens the page of the account. The diver can hide the cloud in the settings.
/// </summary>
public sealed class SyncStatusIcon : Button
{
    private readonly SyncStatus _sync;
    private readonly MaterialIcon _icon = new() { Width = 20, Height = 20 };
    private readonly Ellipse _warning = new() { Width = 9, Height = 9, StrokeThickness = 2, HorizontalAlignment = HorizontalAlignment.Right, VerticalAlignment = VerticalAlignment.Bottom };

    public SyncStatusIcon(SyncStatus sync, Action openAccount)
    {
        _sync = sync;
        Classes.Add("quiet");
        (VerticalAlignment, Padding) = (VerticalAlignment.Stretch, new Thickness(4, 0));
        _warning[!Shape.FillProperty] = this.GetResourceObservable("ErrorBrush").ToBinding();
        _warning[!Shape.StrokeProperty] = this.GetResourceObservable("HeaderBrush").ToBinding();
        Content = new Panel { Width = 26, Height = 26, Children = { _icon, _warning } };
        Click += (_, _) =>
        {
            if (sync.Context.InErrorState) _ = sync.ShowWhyFailed();
            else openAccount();
        };
    }

    protected override Type StyleKeyOverride => typeof(Button);

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _sync.OnSyncStatus += UpdateIcon;
        Settings.SettingsChanged += FollowSettings;
        UpdateIcon(_sync.Context);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _sync.OnSyncStatus -= UpdateIcon;
        Settings.SettingsChanged -= FollowSettings;
    }

    private static MaterialIconKind GetIcon(SyncStatusContext status) => status switch
    {
        { SyncOnlineStatus: SyncOnlineStatus.OfflineAccount } => MaterialIconKind.CloudOffOutline,
        { SyncOnlineStatus: SyncOnlineStatus.LoggedInOffline } => MaterialIconKind.CloudOutline,
        { StatusState: SyncStatusState.Syncing } => MaterialIconKind.Sync,
        { InErrorState: true } or { StatusState: SyncStatusState.RemotePendingChanges } => MaterialIconKind.CloudDownload,
        { StatusState: SyncStatusState.LocalPendingChanges } => MaterialIconKind.CloudUpload,
        _ => MaterialIconKind.CloudCheck,
    };

    private void FollowSettings() => IsVisible = Settings.AutoSyncMiniStatusVisible > 0;

    private void UpdateIcon(SyncStatusContext status)
    {
        FollowSettings();
        _icon.Kind = GetIcon(status);
        _icon.Animation = status.StatusState == SyncStatusState.Syncing ? MaterialIconAnimation.Spin : MaterialIconAnimation.None;
        _warning.IsVisible = status.InErrorState && status.StatusState != SyncStatusState.Syncing;
        this[!AutomationProperties.NameProperty] = this[!ToolTip.TipProperty] = Term.Binding(() => $"{LocalizeHelper.Get(status.Label)}\n{_sync.Description}".Trim());
    }
}
