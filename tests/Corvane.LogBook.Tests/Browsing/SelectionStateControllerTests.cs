/*
 * Checks how a SelectionStateController keeps the selection in step with the dives in a cache.
 * Each test joins a SelectionState and a MemoryCache through a controller, then rebuilds, adds,
 * deletes, invalidates or filters, and looks at the state. After its creation the controller is
 * not called again: it acts on what the cache and the state report, so it has to exist before the
 * change.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public class SelectionStateControllerTests
{
    [Fact]
    public async Task The_selection_follows_the_dives()
    {
        // The three clues disagree on purpose. The list begins with 20, the header clock (80, 70,
        // 90) makes 10 the latest, and only DiveDate makes 30 the newest, which is the one that
        // must be selected.
        var cache = new MemoryCache([.. new uint[] { 20, 30, 10 }.Select(start => new DiveLog
        {
            DiveID = $"{start}",
            // The computer's clock was set wrong.
            DiveLogHeader = new DiveLogHeader { Timestamp = 100 - start },
            DiveLogDetails = new DiveLogDetails($"{start}") { DiveDate = DateTime.UnixEpoch.AddSeconds(start) },
        })]);
        var selection = new SelectionState();
        using var controller = new SelectionStateController(selection, cache);

        await cache.RebuildCacheAsync();
        Assert.Equal(["30"], selection.SelectedDives);

        // Deleting one of two selected dives leaves the other alone; a new choice is needed only
        // when none of them remains. The last deletion empties the cache, so there is nothing to
        // choose.
        selection.Select(["10", "30"]);
        await cache.DeleteAsync(["30"]);
        Assert.Equal(["10"], selection.SelectedDives);

        await cache.DeleteAsync(["10", "20"]);
        Assert.Empty(selection.SelectedDives);
    }

    [Fact]
    public async Task A_note_on_a_dive_that_is_gone_does_not_go_on_in_another()
    {
        var cache = new MemoryCache(new DiveLog { DiveID = "1", DiveLogDetails = new DiveLogDetails("1") });
        // While the diver types, the usual fallback to another dive must not happen: dive 1 is
        // there to be chosen, but the text under way would then land in it.
        var selection = new SelectionState { IsTyping = () => true };
        using var controller = new SelectionStateController(selection, cache);
        selection.Select(["gone"]);

        await cache.RebuildCacheAsync();
        Assert.Empty(selection.SelectedDives);
    }

    [Fact]
    public void The_first_downloaded_dive_is_shown_and_the_others_leave_the_diver_to_it()
    {
        var cache = new MemoryCache();
        var selection = new SelectionState();
        using var controller = new SelectionStateController(selection, cache);
        // A dive read from a file selects nothing. The two added without an origin count as
        // downloads: the first is selected, and the second must not pull the diver away from it.
        cache.Add(new DiveLog { DiveID = "0" }, DiveOrigin.File);
        Assert.Empty(selection.SelectedDives);
        cache.Add(new DiveLog { DiveID = "1" });
        cache.Add(new DiveLog { DiveID = "2" });
        Assert.Equal(["1"], selection.SelectedDives);
    }

    [Fact]
    public async Task A_filter_whose_hits_were_all_deleted_leaves_a_dive_to_show()
    {
        // Only day 2 matches "reef". Once it is deleted the filter has no hits and the selection
        // stays empty, although two dives remain; clearing the filter then selects day 3, the
        // latest by date and not the first in the list.
        var cache = new MemoryCache([.. new[] { 1, 3, 2 }.Select(day => new DiveLog
        {
            DiveID = $"{day}",
            DiveLogDetails = new DiveLogDetails($"{day}") { DiveDate = new DateTime(2026, 5, day), Site = new XMLNode(day == 2 ? "Reef" : "Wreck") },
        })]);
        var selection = new SelectionState();
        using var controller = new SelectionStateController(selection, cache);
        await selection.SetCurrentFilter("reef");
        selection.Select(["2"]);
        await cache.DeleteAsync(["2"]);
        Assert.Empty(selection.SelectedDives);

        await selection.SetCurrentFilter("");
        Assert.Equal(["3"], selection.SelectedDives);
    }

    [Fact]
    public async Task A_change_of_the_dives_keeps_the_filter_and_applies_it_again()
    {
        var cache = new MemoryCache();
        var selection = new SelectionState();
        using var controller = new SelectionStateController(selection, cache);
        await selection.SetCurrentFilter("reef");
        var filter = selection.CurrentFilter;
        var applied = 0;
        // Counting starts after the filter is set, so the one event comes from the invalidated
        // dive. Listeners have to hear of it even though the filter is the same delegate, since
        // the dives it is applied to have changed.
        selection.OnFilterChanged += _ => applied++;

        cache.InvalidateDiveIds(["1"], DiveOrigin.Cloud);
        Assert.Equal((filter, 1), (selection.CurrentFilter, applied));
    }
}
