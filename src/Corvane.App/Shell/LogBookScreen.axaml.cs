using Avalonia;
using Avalonia.Controls;
using Avalonia.VisualTree;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;

namespace Corvane.App.Shell;

/// <summary>The log book: its parts, which are made when there are dives to show, or the invitation to fetch some.</summary>
public sealed partial class LogBookScreen : UserControl
{
    private ILocalCache? _localCache;
    private ProfileController? _profileController;
    private Func<Control>? _makeParts;

    public LogBookScreen() => InitializeComponent();

    public void Initialize(
        ILocalCache localCache,
        ProfileController profileController,
        DesktopFileMenuController files,
        Action openDiveComputers,
        Action openAccounts,
        Func<Control> makeParts)
    {
        (_localCache, _profileController, _makeParts) = (localCache, profileController, makeParts);
        localCache.Invalidated += FollowDives;
        localCache.OnLoadingProgressUpdate += FollowLoading;
        DiveComputers.Click += (_, _) => openDiveComputers();
        Import.Click += (_, _) => _ = files.BrowseForFiles();
        Accounts.Click += (_, _) => openAccounts();
    }

    /// <summary>Another log book is being opened, which may take long. Only its load shows whether it has dives.</summary>
    public void AwaitDives() => Invitation.IsVisible = false;

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_localCache is null) return;
        _localCache.Invalidated -= FollowDives;
        _localCache.OnLoadingProgressUpdate -= FollowLoading;
    }

    private void FollowLoading(int done, int total) => ShowParts(total > 0);

    /// <summary>During a load the cache is empty; that doesn't mean that there are no dives.</summary>
    private void FollowDives(object? sender, InvalidateEvent e)
    {
        if (!_localCache!.IsLoading) ShowParts(_localCache.GetDiveLogList().Count > 0);
    }

    /// <summary>The dives of a local account may lie in another one.</summary>
    private void ShowTip()
    {
        var open = _profileController!.Session?.Account;
        Accounts.IsVisible = _profileController.UserAccounts.SoundAccounts.Any(account => account != open);
        Tip[!TextBlock.TextProperty] = Accounts.IsVisible && open?.IsCloudAccount == false
            ? Term.Binding("dive_list/try_other_account")
            : Term.Binding(() => LocalizeHelper.Format("dive_list/f_press_0_for_dives", LocalizeHelper.Get("menu/connect")));
    }

    private void ShowParts(bool hasDives)
    {
        (PlaceOfParts.IsVisible, Invitation.IsVisible) = (hasDives, !hasDives);
        if (!hasDives) ShowTip();
        // The window is on the screen before its largest part is made, and may have been closed by then.
        if (hasDives && PlaceOfParts.Child is null)
        {
            MachinePorts.MainLoop.Post(() =>
            {
                if (this.IsAttachedToVisualTree()) PlaceOfParts.Child ??= _makeParts!();
            });
        }
    }
}
