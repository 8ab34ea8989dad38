using Corvane.Dives;

namespace Corvane.LogBook.Browsing;

/// <summary>
/// Which dives are selected and which filter narrows the lists: one for the whole application. Every list reads the
/// filter, every detail view the selection. Lives on the main thread.
/// </summary>
public sealed class SelectionState
{
    private Func<IReadOnlyList<StoredComputerText>>? _getComputers;
    private Func<string, Task<IReadOnlyList<string>>>? _findDiveSites;
    private Func<DiveLog, bool>? _currentFilter;

    /// <summary>Ids of the dive sites that the filter's text has found.</summary>
    private IReadOnlyList<string> _foundSites = [];

    /// <summary>The dive computers among which the filter looks for its text.</summary>
    private IReadOnlyList<StoredComputerText> _computers = [];

    /// <summary>Raised with every new filter; none lets every dive pass.</summary>
    public event Action<Func<DiveLog, bool>?>? OnFilterChanged;

    /// <summary>Raised with every selection, also when the same dives are selected again.</summary>
    public event Action<IReadOnlyList<string>>? OnDivesSelected;

    public static SelectionState Instance { get; } = new();

    /// <summary>Dive keys in the order of the list that they were selected in.</summary>
    public IReadOnlyList<string> SelectedDives { get; private set; } = [];

    /// <summary>The dives as the table lists them at present.</summary>
    public IReadOnlyList<DiveListTableData> Listed { get; internal set; } = [];

    /// <summary>What stands in the search box.</summary>
    public string CurrentFilterText { get; private set; } = "";

    public Func<DiveLog, bool>? CurrentFilter
    {
        get => _currentFilter;
        private set
        {
            _currentFilter = value;
            OnFilterChanged.Raise(value);
        }
    }

    /// <summary>The dive from which a range selection goes.</summary>
    public string SelectionAnchorUid { get; set; } = "";

    /// <summary>The dive that was clicked or moved to last.</summary>
    public string LastSelectedUid { get; set; } = "";

    /// <summary>Tells whether the cursor is in a text field. Set by the window.</summary>
    public Func<bool> IsTyping { get; set; } = () => false;

    /// <summary>Counts how often the diver has selected dives themselves, or opened another account.</summary>
    public int Choices { get; internal set; }

    /// <summary>Further places in which a text is looked for: the ids of dive sites by name, and the stored dive computers.</summary>
    public void SetFilterActions(Func<string, Task<IReadOnlyList<string>>>? findDiveSites, Func<IReadOnlyList<StoredComputerText>>? getComputers)
        => (_findDiveSites, _getComputers) = (findDiveSites, getComputers);

    public void Select(IEnumerable<string> diveIds)
    {
        SelectedDives = [.. diveIds];
        OnDivesSelected.Raise(SelectedDives);
    }

    /// <summary>Selects this dive alone; ranges and the arrow keys go on from it.</summary>
    public void SelectOnly(string diveId)
    {
        (SelectionAnchorUid, LastSelectedUid) = (diveId, diveId);
        Select([diveId]);
    }

    /// <summary>Selects the newest of these dives, if there is one, by the date that the diver sees.</summary>
    public void SelectNewest(IEnumerable<DiveLog> dives)
    {
        if (dives.MaxBy(dive => dive.DiveLogDetails?.DiveDate) is { } newest) SelectOnly(DiveLogSerialNumberUtil.GetDiveID(newest));
    }

    /// <summary>Selects the dive below these in the table, or else above them, before they are deleted.</summary>
    public void SelectNextTo(IEnumerable<string> diveIds)
    {
        var leaving = diveIds.ToHashSet();
        // When the table has none of them (-1), its top row is selected.
        var first = Listed.ToList().FindIndex(row => leaving.Contains(row.Id));
        var staying = Listed.Skip(first).Concat(Listed.Take(first).Reverse()).FirstOrDefault(row => !leaving.Contains(row.Id));
        if (staying is null) ClearSelectedDives();
        else SelectOnly(staying.Id);
    }

    public void ClearSelectedDives() => Select([]);

    /// <summary>An equal text changes nothing. Returns when the filter is in place.</summary>
    public async Task SetCurrentFilter(string? filterText)
    {
        filterText ??= "";
        if (filterText == CurrentFilterText) return;
        CurrentFilterText = filterText;
        if (filterText.Length == 0) CurrentFilter = null;
        else await MakeFilter(isNewText: true);
    }

    /// <summary>Dive sites or dive computers have come, gone, or been renamed: the same text may find others.</summary>
    public Task FindAgain() => CurrentFilterText.Length > 0 ? MakeFilter(isNewText: false) : Task.CompletedTask;

    /// <summary>Says how many of these dives the filter hides, which the diver cannot see in the table. Empty when it hides none.</summary>
    public string DescribeHidden(IReadOnlyCollection<DiveLog> dives) => (CurrentFilter is { } filter ? dives.Count(dive => !filter(dive)) : 0) switch
    {
        0 => "",
        1 when dives.Count == 1 => LocalizeHelper.Get("dive_list/filter_hides_dive"),
        var hidden => LocalizeHelper.Format("dive_list/f_filter_hides_0", hidden),
    };

    /// <summary>Another account's dives come next: nothing is selected, every dive passes.</summary>
    public void Reset()
    {
        Choices++;
        ClearSelectedDives();
        (SelectionAnchorUid, LastSelectedUid, CurrentFilterText) = ("", "", "");
        CurrentFilter = null;
    }

    /// <summary>The dives have changed: lists filter them anew.</summary>
    public void ApplyFilterAgain() => CurrentFilter = _currentFilter;

    private async Task MakeFilter(bool isNewText)
    {
        var filterText = CurrentFilterText;
        var sites = new Dictionary<string, IReadOnlyList<string>>();
        foreach (var text in DiveLogFilterFactory.GetTexts(filterText))
            sites[text] = await Guard("dive sites", async () => _findDiveSites is null ? [] : await _findDiveSites(text)) ?? [];

        // A slow look-up may end after the diver has typed on.
        string[] found = [.. sites.Values.SelectMany(ids => ids)];
        if (filterText != CurrentFilterText) return;
        var computers = await Guard("dive computers", () => Task.FromResult(_getComputers?.Invoke())) ?? [];
        if (!isNewText && found.SequenceEqual(_foundSites) && computers.SequenceEqual(_computers)) return;
        (_foundSites, _computers) = (found, computers);
        CurrentFilter = DiveLogFilterFactory.CreateFilter(
            filterText, text => [DiveLogFilterFactory.CreateDiveSiteFilter(sites.GetValueOrDefault(text, [])), DiveLogFilterFactory.CreateDiveComputerFilter(computers, text)]);
    }

    /// <summary>A place that cannot be searched does not keep the others from being found.</summary>
    private static async Task<T?> Guard<T>(string place, Func<Task<T>> search)
    {
        try
        {
            return await search();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The filter leaves out {place}: {ex}", LogManager.LOGLEVEL.ERROR);
            return default;
        }
    }
}
