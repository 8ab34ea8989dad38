using Avalonia;
using Avalonia.Controls;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;

namespace Corvane.App.Shell;

/// <summary>The log book: the profile over the whole width, below it the table and what is known of the selected dives.</summary>
public sealed partial class LogBookScreen : UserControl
{
    private ILocalCache? _localCache;

    public LogBookScreen() => InitializeComponent();

    public void Initialize(ILocalCache localCache, DesktopFileMenuController files)
    {
        _localCache = localCache;
        localCache.Invalidated += FollowDives;
        localCache.OnLoadingProgressUpdate += FollowLoading;
        Import.Click += (_, _) => _ = files.BrowseForCvlogzpFiles();
    }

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

    private void ShowParts(bool hasDives) => (Parts.IsVisible, Invitation.IsVisible) = (hasDives, !hasDives);
}
