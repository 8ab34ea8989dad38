/*
 * Checks when DiveLogStatisticsController renders and over which dives. The test is the view:
 * Render collects the models, and News pumps the loop and turns what has come since the last
 * reading into texts such as "2/8", two dives in question out of eight. Cache, selection and rows
 * are real objects shared with the controller, so the tests change those and read News. An empty
 * News means that nothing was rendered, and two entries mean that it happened twice.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Statistics;
using Corvane.TestKit;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Tests.Statistics;

public sealed class DiveLogStatisticsControllerTests : IDiveLogStatisticsView, IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly SelectionState _selection = new();
    private readonly DiveLog[] _dives = DivingLife.Of(8);
    private readonly MemoryCache _cache;
    private readonly SelectionStateController _selectionFollowsDives;
    private readonly DiveListRows _rows;
    private readonly DiveLogStatisticsController _controller;
    private readonly List<DiveLogStatisticsWindowModel> _rendered = [];

    public DiveLogStatisticsControllerTests()
    {
        _cache = new MemoryCache(_dives);
        _selectionFollowsDives = new SelectionStateController(_selection, _cache);
        _rows = new DiveListRows(_cache, _selection);
        _controller = new DiveLogStatisticsController(new CategoryFactory(new DiveNames()), _cache, _selection, _rows);
        // Each test starts with this filter, which fits two of the eight dives. The loop is pumped
        // here so that no leftover of the setup shows up in the first News.
        _ = _selection.SetCurrentFilter("Mia");
        _loop.PumpAll();
    }

    public IStatisticRowsFactory Rows { get; } = new MobileStatisticRowsFactory();

    /// <summary>What was rendered since the last time: dives in question and in all.</summary>
    private string News
    {
        // Reading has effects: it runs the pending work and empties the list. Two readings in a
        // row therefore give the news and then an empty text.
        get
        {
            _loop.PumpAll();
            var news = string.Join(' ', _rendered.Select(model => $"{model.DiveLogs.Count}/{model.UnfilteredDiveLogCount}"));
            _rendered.Clear();
            return news;
        }
    }

    void IDiveLogStatisticsView.Render(DiveLogStatisticsWindowModel model) => _rendered.Add(model);

    public void Dispose()
    {
        _rows.Dispose();
        _selectionFollowsDives.Dispose();
        _loop.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void The_figures_follow_filter_and_selection_and_leave_clicks_alone_that_change_nothing()
    {
        _controller.SetView(this);
        Assert.Equal("2/8", News);
        _ = _selection.SetCurrentFilter("");
        Assert.Equal("8/8", News);

        // One selected dive does not narrow the figures; they stay at 8/8. Moving that selection
        // or sorting the list changes no number, so neither may render.
        _selection.SelectOnly(_dives[3].DiveID);
        _selection.SelectOnly(_dives[4].DiveID);
        _rows.SortBySelectedColumn(DiveListColumn.All[1]);
        Assert.Equal("", News);

        // The range takes the dives 1, 2 and 3, and several selected dives do narrow the figures.
        _selection.Select(_dives[1..4].Select(dive => dive.DiveID));
        Assert.Equal("3/8", News);
        // Filter and selection work together: two dives fit the filter, but only one of them is
        // among the three selected.
        _ = _selection.SetCurrentFilter("Mia");
        Assert.Equal("1/8", News);
    }

    [Fact]
    public void The_figures_follow_edits_deletions_and_units_once_each()
    {
        _ = _selection.SetCurrentFilter("");
        _selection.Select(_dives[..3].Select(dive => dive.DiveID));
        _loop.PumpAll();
        _controller.SetView(this);
        _rendered.Clear();

        Settings.SetLengthUnits((int)LengthUnits.Imperial);
        _loop.PumpAll();
        // Assert.Single demands one rendering for the change of units. The list is not cleared
        // here, so the News that follows reports that same rendering.
        Assert.Contains("ft", Assert.Single(_rendered).StatisticsRowModels[1].Cells[0]);
        Assert.Equal("3/8", News);
        _cache.InvalidateDiveIds([_dives[0].DiveID]);
        Assert.Equal("3/8", News);
        // The deleted dive was one of the three selected, so both numbers drop by one, and in a
        // single rendering.
        _ = _cache.DeleteAsync([_dives[0].DiveID]);
        Assert.Equal("2/7", News);
    }

    [Fact]
    public void Nothing_is_worked_out_while_nobody_looks_and_the_category_is_kept()
    {
        _controller.SetView(this);
        // SetView renders before it returns, as the loop has not been pumped at this point.
        Assert.Equal("Year", _rendered[^1].CategoryModel.CategoryModeName);
        _controller.OnCategorySelected(2);
        // One entry is from setting the view, the other from choosing the category.
        Assert.Equal("2/8 2/8", News);

        // Without a view, neither the filter nor the settings may cause a rendering. When the view
        // returns, one rendering catches up with the new filter and still uses the category chosen
        // before.
        _controller.SetView(null);
        _ = _selection.SetCurrentFilter("");
        Settings.ForceSettingsChanged();
        Assert.Equal("", News);
        _controller.SetView(this);
        Assert.Equal("Site", _rendered[^1].CategoryModel.CategoryModeName);
        Assert.Equal("8/8", News);
    }
}
