using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Browsing;

/// <summary>Keeps the selection in step with the dives: one that is gone is no longer selected, and the filter sees every change.</summary>
public sealed class SelectionStateController : IDisposable
{
    private readonly SelectionState _selectionState;
    private readonly ILocalCache _localCache;
    private bool _isFiltered;
    private bool _wasEmpty;

    public SelectionStateController(SelectionState selectionState, ILocalCache localCache)
    {
        (_selectionState, _localCache) = (selectionState, localCache);
        localCache.Invalidated += FollowDives;
        selectionState.OnFilterChanged += FollowFilter;
    }

    public void Dispose()
    {
        _localCache.Invalidated -= FollowDives;
        _selectionState.OnFilterChanged -= FollowFilter;
    }

    private void FollowDives(object? sender, InvalidateEvent e)
    {
        // During a load the cache is empty; that does not mean that the dives are gone.
        if (_localCache.IsLoading) return;
        var (left, dives) = (_selectionState.SelectedDives.Select(id => e.Replaced.GetValueOrDefault(id, id)).Distinct().Where(id => _localCache.GetDiveLog(id) is not null).ToList(), _localCache.GetDiveLogList());
        // A log book opens at its newest dive, also an empty one into which a sync brings the first.
        var isOpened = e.InvalidateAll || (_wasEmpty && e.Origin == DiveOrigin.Cloud);
        _wasEmpty = dives.Count == 0;
        // Whoever is typing about a dive that is gone must not go on in another one.
        var isWriting = _selectionState.SelectedDives.Count > 0 && _selectionState.IsTyping();
        if (isOpened && left.Count == 0 && dives.Count > 0 && !isWriting) _selectionState.SelectNewest(dives);
        else if (e.InvalidateAll || !left.SequenceEqual(_selectionState.SelectedDives)) _selectionState.Select(left);
        _selectionState.ApplyFilterAgain();
        // A downloaded dive is selected only while no other is: the diver stays with what they look at.
        if (e.Origin == DiveOrigin.DiveComputer && _selectionState.SelectedDives.Count == 0) _selectionState.SelectOnly(e.Ids[0]);
    }

    /// <summary>After the diver has deleted all that a filter had found, the log book opens again at its newest dive.</summary>
    private void FollowFilter(Func<DiveLog, bool>? filter)
    {
        var wasFiltered = _isFiltered;
        _isFiltered = filter is not null;
        if (wasFiltered && !_isFiltered && _selectionState.SelectedDives.Count == 0) _selectionState.SelectNewest(_localCache.GetDiveLogList());
    }
}
