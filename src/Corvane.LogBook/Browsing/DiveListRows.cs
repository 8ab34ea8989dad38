using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Browsing;

/// <summary>
/// The rows of the dive table: the dives that pass the filter, in the diver's order. They follow the dives, the filter,
/// the settings and the language.
/// </summary>
/// <remarks>
/// A row is kept until its dive or a setting changes, and all rows stay in order, so a new filter costs one pass over the
/// dives. Changes that come together are taken up together, in the next turn of the main loop.
/// </remarks>
public sealed class DiveListRows : IDisposable
{
    private readonly ILocalCache _localCache;
    private readonly SelectionState _selectionState;
    private readonly DiveNames _names;
    private readonly HashSet<string> _changedDives = [];
    private IReadOnlyList<DiveListTableData> _all = [];
    private bool _isOutOfDate;

    public DiveListRows(ILocalCache localCache, SelectionState selectionState, DiveNames? names = null)
    {
        (_localCache, _selectionState, _names) = (localCache, selectionState, names ?? new DiveNames());
        localCache.Invalidated += FollowDives;
        localCache.OnLoadingProgressUpdate += FollowLoading;
        selectionState.OnFilterChanged += FollowFilter;
        Settings.SettingsChanged += MakeAllAnew;
        LocalizeHelper.LanguageChanged += MakeAllAnew;
        if (localCache.GetDiveLogList().Count > 0) MakeAllAnew();
    }

    /// <summary>There are new <see cref="Rows"/>.</summary>
    public event Action? Changed;

    public IReadOnlyList<DiveListTableData> Rows { get; private set; } = [];

    /// <summary>There will be new rows in a moment.</summary>
    public bool IsRefreshQueued { get; private set; }

    /// <summary>All dives, whether they pass the filter or not.</summary>
    public int TotalCount => _all.Count;

    public void Dispose()
    {
        _localCache.Invalidated -= FollowDives;
        _localCache.OnLoadingProgressUpdate -= FollowLoading;
        _selectionState.OnFilterChanged -= FollowFilter;
        Settings.SettingsChanged -= MakeAllAnew;
        LocalizeHelper.LanguageChanged -= MakeAllAnew;
    }

    /// <summary>Makes all rows anew, for new names of dive computers. Any thread may call it.</summary>
    public void RefreshList() => EventProcessor.instance.QueueEvent(MakeAllAnew);

    /// <summary>Dive sites have come, gone, or been renamed. Only rows that name another place now are made anew.</summary>
    public void FollowDiveSites()
    {
        string[] moved = [.. _all.Where(row => DivePlace.InList(row.Dive) != row.Location).Select(row => row.Id)];
        if (moved.Length > 0) MakeAnew(moved);
    }

    /// <summary>Orders the rows as the column's header says, and the selected dives with them.</summary>
    public void SortBySelectedColumn(DiveListColumn column)
    {
        column.SwitchOrder();
        _isOutOfDate = true;
        Refresh();
        var selected = _selectionState.SelectedDives.ToHashSet();
        _selectionState.Select(Rows.Where(row => selected.Contains(row.Id)).Select(row => row.Id));
    }

    private void FollowDives(object? sender, InvalidateEvent e) => MakeAnew(e.Ids);

    private void MakeAllAnew() => MakeAnew(_all.Select(row => row.Id));

    private void MakeAnew(IEnumerable<string> diveIds)
    {
        _changedDives.UnionWith(diveIds);
        QueueRefresh(isOutOfDate: true);
    }

    /// <summary>The cache is empty while it loads, so the rows of the former dives have to go.</summary>
    private void FollowLoading(int done, int total)
    {
        if (_all.Count > 0) MakeAllAnew();
    }

    /// <summary>A log book that is being opened begins without a filter, and may take long: the former one's dives are not seen meanwhile.</summary>
    private void FollowFilter(Func<DiveLog, bool>? filter) => QueueRefresh(isOutOfDate: _localCache.GetDiveLogList().Count == 0);

    private void QueueRefresh(bool isOutOfDate)
    {
        _isOutOfDate |= isOutOfDate;
        if (IsRefreshQueued) return;
        IsRefreshQueued = true;
        EventProcessor.instance.QueueEvent(() =>
        {
            if (IsRefreshQueued) Refresh();
        });
    }

    private void Refresh()
    {
        IsRefreshQueued = false;
        if (_isOutOfDate) ArrangeAll();
        Rows = _selectionState.Listed = _selectionState.CurrentFilter is { } filter ? Filter(filter) : _all;
        Changed.Raise();
    }

    /// <summary>On all processors, so that the table keeps up with the diver's typing.</summary>
    private IReadOnlyList<DiveListTableData> Filter(Func<DiveLog, bool> filter)
    {
        var passes = new bool[_all.Count];
        Parallel.For(0, passes.Length, i => passes[i] = filter(_all[i].Dive));
        return [.. _all.Where((_, i) => passes[i])];
    }

    private void ArrangeAll()
    {
        _isOutOfDate = false;
        var known = _all.Where(row => !_changedDives.Contains(row.Id)).ToDictionary(row => row.Dive);
        _changedDives.Clear();
        _all = DiveListUtil.SortBySettings(
            Settings.sortSetting,
            _localCache.GetDiveLogList().Select(dive => known.GetValueOrDefault(dive) ?? DiveListUtil.PackageDiveLogAsTableRow(dive, _names)));
    }
}
