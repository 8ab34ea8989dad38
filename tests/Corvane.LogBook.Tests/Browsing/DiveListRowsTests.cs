/*
 * Checks the rows that DiveListRows keeps from the cache, the filter, the sort order and the
 * settings. Changes to any of these reach the rows when the main loop is pumped, so the tests
 * change something, pump, and then read Rows or the count of Changed events. Sorting also reorders
 * the shared SelectionState.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class DiveListRowsTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly SelectionState _selection = new();
    private readonly DiveLog[] _dives = DivingLife.Of(6);
    private readonly MemoryCache _cache;
    private readonly DiveListRows _rows;
    private int _changes;

    public DiveListRowsTests()
    {
        _cache = new MemoryCache(_dives[..5]);
        _rows = new DiveListRows(_cache, _selection);
        _rows.Changed += () => _changes++;
        // Lets the first refresh finish, so that the tests start from complete rows.
        _loop.PumpAll();
    }

    private string Numbers
    {
        get
        {
            // Pumps before reading, as the rows would otherwise still be those from before the
            // last change.
            _loop.PumpAll();
            return string.Join(' ', _rows.Rows.Select(row => row.DiveNumber));
        }
    }

    public void Dispose()
    {
        // The rows go first, while the loop and the settings they work with still exist.
        _rows.Dispose();
        _loop.Dispose();
        _settings.Dispose();
    }

    [Fact]
    public void Rows_follow_the_dives_in_their_order_and_under_the_filter()
    {
        _rows.SortBySelectedColumn(DiveListColumn.All[0]);
        Assert.Equal("5 4 3 2 1", Numbers);
        _cache.Add(_dives[5]);
        Assert.Equal("6 5 4 3 2 1", Numbers);

        _ = _selection.SetCurrentFilter("mia");
        // The filter leaves two rows, but TotalCount still counts all six dives.
        Assert.Equal(("6 2", 6), (Numbers, _rows.TotalCount));
        _dives[5].DiveLogDetails.Buddy = new XMLNode("Ann Lee");
        _dives[0].DiveLogDetails.Buddy = new XMLNode("Mia");
        _dives[0].DiveLogDetails.DiveNumber = new XMLNode("100");
        // One call moves dives both ways: the sixth loses its match and goes, the first gains one
        // and enters as 100, at its sorted place above 2.
        _cache.InvalidateDiveIds([_dives[5].DiveID, _dives[0].DiveID]);
        Assert.Equal("100 2", Numbers);

        _ = _cache.DeleteAsync([_dives[1].DiveID]);
        Assert.Equal("100", Numbers);
        _ = _selection.SetCurrentFilter("");
        Assert.Equal("100 6 5 4 3", Numbers);
    }

    [Fact]
    public void Changes_that_come_together_make_one_refresh_and_a_setting_makes_every_row_anew()
    {
        var former = _rows.Rows[0];
        // Drops what the constructor's refresh may have counted.
        _changes = 0;
        _cache.InvalidateDiveIds([_dives[1].DiveID], DiveOrigin.Cloud);
        _selection.ApplyFilterAgain();
        _cache.InvalidateDiveIds([_dives[2].DiveID], DiveOrigin.Cloud);
        _loop.PumpAll();
        // Three changes before one pump give a single event, and the row of a dive that was not
        // among them is kept.
        Assert.Equal((1, former), (_changes, _rows.Rows[0]));

        Settings.ForceSettingsChanged();
        _loop.PumpAll();
        Assert.NotSame(former, _rows.Rows[0]);
    }

    [Fact]
    public void A_new_order_takes_the_selection_with_it()
    {
        _selection.Select([_dives[1].DiveID, _dives[3].DiveID, "gone"]);
        _rows.SortBySelectedColumn(DiveListColumn.All[0]);
        // The selection takes the order of the rows, largest number first, and "gone", which has
        // no row, drops out.
        Assert.Equal([_dives[3].DiveID, _dives[1].DiveID], _selection.SelectedDives);
    }
}
