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
        selectionState.OnFilterChanged += FollowFilter;
        Import.Click += (_, _) => _ = files.BrowseForCvlogzpFiles();
        ShowWhatThereIs();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        if (_localCache is not null) _localCache.Invalidated -= FollowDives;
        if (_selectionState is not null) _selectionState.OnFilterChanged -= FollowFilter;
    }

    private void FollowDives(object? sender, InvalidateEvent e) => ShowWhatThereIs();

    private void FollowFilter(Func<DiveLog, bool>? filter) => ShowWhatThereIs();

    /// <summary>During a load the cache is empty; that doesn't mean that there are no dives.</summary>
    private void ShowWhatThereIs()
    {
        if (_localCache!.IsLoading) return;
        var isEmpty = _localCache.GetDiveLogList().Count == 0;
        Invitation.IsVisible = isEmpty;
        Parts.IsVisible = !isEmpty;
        FilterTip.IsVisible = !isEmpty && _localCache.GetDiveLogList(_selectionState!.CurrentFilter).Count == 0;
    }
}
