using Avalonia;
using Avalonia.Controls;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;

namespace Corvane.App.Shell;

/// <summary>The log book: the profile over the whole width, below it the table and what is known of the selected dives.</summary>
public sealed partial class LogBookScreen : UserControl
{
    private ILocalCache? _localCache;
    private SelectionState? _selectionState;

    public LogBookScreen() => InitializeComponent();

    public void Initialize(ILocalCache localCache, SelectionState selectionState, DesktopFileMenuController files)
    {
        (_localCache, _selectionState) = (localCache, selectionState);
        localCache.Invalidated += FollowDives;
        localCache.OnLoadingProgressUpdate += FollowLoading;
        selectionState.OnFilterChanged += FollowFilter;
        Import.Click += (_, _) => _ = files.BrowseForCvlogzpFiles();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_localCache is null) return;
        _localCache.Invalidated -= FollowDives;
        _localCache.OnLoadingProgressUpdate -= FollowLoading;
        _selectionState!.OnFilterChanged -= FollowFilter;
    }

    private void FollowLoading(int done, int total) => ShowParts(total > 0);

    private void FollowDives(object? sender, InvalidateEvent e) => ShowWhatThereIs();

    private void FollowFilter(Func<DiveLog, bool>? filter) => ShowWhatThereIs();

    /// <summary>During a load the cache is empty; that doesn't mean that there are no dives.</summary>
    private void ShowWhatThereIs()
    {
        if (_localCache!.IsLoading) return;
        ShowParts(_localCache.GetDiveLogList().Count > 0);
        FilterTip.IsVisible = _localCache.GetDiveLogList(_selectionState!.CurrentFilter).Count == 0;
    }

    private void ShowParts(bool hasDives) => (Parts.IsVisible, Invitation.IsVisible) = (hasDives, !hasDives);
}
