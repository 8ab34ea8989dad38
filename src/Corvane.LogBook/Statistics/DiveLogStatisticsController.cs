using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Statistics;

/// <summary>
/// The figures of the dives in question: those of the dive table, and of these only the selected ones when there are
/// several. They follow the dives, the filter, the selection, the settings and the language for as long as there is a view.
/// </summary>
public sealed class DiveLogStatisticsController(CategoryFactory categories, ILocalCache localCache, SelectionState selectionState, DiveListRows rows)
{
    private (HashSet<DiveListTableData> Dives, int Total) _shown = ([], 0);
    private bool _isFollowQueued;

    public IReadOnlyList<string> CategoryNames { get; } = categories.GetCategorizerNames();

    /// <summary>Index of the chosen category in <see cref="CategoryNames"/>. At first the dives are grouped by year.</summary>
    public int Category { get; private set; } = categories.GetCategorizerNames().ToList().IndexOf("Year");

    /// <summary>The view that shows the figures. While there is none, nothing is worked out.</summary>
    public IDiveLogStatisticsView? View { get; private set; }

    public void SetView(IDiveLogStatisticsView? view)
    {
        if (View is null && view is not null)
        {
            rows.Changed += QueueFollow;
            selectionState.OnDivesSelected += FollowSelection;
        }
        else if (View is not null && view is null)
        {
            rows.Changed -= QueueFollow;
            selectionState.OnDivesSelected -= FollowSelection;
        }

        View = view;
        RenderDiveLogStatisticsWindow();
    }

    public void OnCategorySelected(int index)
    {
        if (index == Category) return;
        Category = index;
        RenderDiveLogStatisticsWindow();
    }

    public void RenderDiveLogStatisticsWindow()
    {
        if (View is null) return;
        _shown = GetDivesInQuestion();
        // In the order of the log book: the table's changes with a click, and the figures must not.
        var shown = _shown.Dives.Select(row => row.Dive).ToHashSet();
        var dives = localCache.GetDiveLogList(shown.Contains);
        var category = categories.CreateCategory(CategoryNames[Category], dives);
        View.Render(new DiveLogStatisticsWindowModel(dives, _shown.Total, category, View.Rows.CreateDefaultRows(category)));
    }

    private (HashSet<DiveListTableData> Dives, int Total) GetDivesInQuestion()
    {
        var selected = selectionState.SelectedDives.ToHashSet();
        return ([.. selected.Count > 1 ? rows.Rows.Where(row => selected.Contains(row.Id)) : rows.Rows], rows.TotalCount);
    }

    private void FollowSelection(IReadOnlyList<string> diveIds) => QueueFollow();

    /// <summary>
    /// Brings the figures up to date once for several changes. A deletion, for instance, changes dives, filter and selection.
    /// </summary>
    private void QueueFollow()
    {
        if (_isFollowQueued) return;
        _isFollowQueued = true;
        EventProcessor.instance.QueueEvent(() =>
        {
            _isFollowQueued = false;
            if (!rows.IsRefreshQueued) Follow();
        });
    }

    /// <summary>
    /// Works the figures out again if the rows have changed. A row depends on its dive and the settings, so equal rows have equal
    /// figures.
    /// </summary>
    private void Follow()
    {
        var (dives, total) = GetDivesInQuestion();
        if (total != _shown.Total || !dives.SetEquals(_shown.Dives)) RenderDiveLogStatisticsWindow();
    }
}
