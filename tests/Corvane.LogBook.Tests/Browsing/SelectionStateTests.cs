/*
 * Checks how SelectionState turns a filter text into the predicate CurrentFilter, which also asks
 * for dive sites and stored computers. SetFilterActions supplies both look-ups: one finds site ids
 * for a text asynchronously, the other lists computers by serial number. The single Dive belongs
 * to site AB12 through the static DivePlace.FindSite and to computer 1000 through its header.
 * Texts are set first and the predicate is then tried on that dive.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class SelectionStateTests : IDisposable
{
    private static readonly DiveLog Dive = new()
    {
        DiveLogHeader = new DiveLogHeader { ComputerSerialNumber = 1000, LogVersion = 12 },
        FinalLog = new FinalLog { LogVersion = 12 },
        DiveLogDetails = new DiveLogDetails("1"),
    };

    public SelectionStateTests() => DivePlace.FindSite = dive => dive == Dive ? new() { UniqueId = "AB12" } : null;

    /// <summary>
    /// FindSite is static and would outlive this class, so it goes back to finding no site.
    /// </summary>
    public void Dispose() => DivePlace.FindSite = _ => null;

    [Fact]
    public async Task A_text_is_looked_for_in_dive_sites_and_stored_computers_too()
    {
        var state = new SelectionState();
        // Site 7 is found for any text but is not the dive's, so only AB12, found for exactly
        // "wall", lets it pass; "wall!" does not. The computer matches by the name inside its
        // JSON, whatever the case.
        state.SetFilterActions(text => Task.FromResult<IReadOnlyList<string>>(text == "wall" ? ["7", "AB12"] : ["7"]), () => [new(1000, "{\"Name\":\"My Backup\"}")]);
        // The terms of an expression are looked up one by one: given the whole text "DbVersion = 0
        // and wall and my backup", the look-up would answer with site 7 alone and the dive would
        // fail.
        foreach (var (text, passes) in new[] { ("wall", true), ("my backup", true), ("other", false), ("wall!", false),
            ("DbVersion = 0 and wall and my backup", true), ("DbVersion = 0 and other", false) })
        {
            await state.SetCurrentFilter(text);
            Assert.Equal(passes, state.CurrentFilter!(Dive));
        }
    }

    [Fact]
    public async Task A_failed_look_up_leaves_the_other_filters_and_a_late_one_changes_nothing()
    {
        using var log = new CapturedLog();
        var state = new SelectionState();
        var late = new TaskCompletionSource<IReadOnlyList<string>>();
        state.SetFilterActions(text => text == "late" ? late.Task : throw new IOException(), null);

        // Not awaited, as it hangs on the open task while the next text overtakes it. That text is
        // 1000, the dive's serial number, in hexadecimal, so the dive passes although the site
        // look-up throws.
        var first = state.SetCurrentFilter("late");
        await state.SetCurrentFilter("3e8");
        var newest = state.CurrentFilter;
        Assert.True(newest!(Dive));
        late.SetResult(["AB12"]);
        // Only after this has the late answer been dealt with; a check before it would prove
        // nothing.
        await first;
        Assert.Equal(("3e8", newest), (state.CurrentFilterText, state.CurrentFilter));
        Assert.Single(log.Lines, line => line.Contains("The filter leaves out", StringComparison.Ordinal));
    }

    [Fact]
    public async Task A_dive_site_or_dive_computer_that_is_renamed_is_found_by_its_new_name()
    {
        var state = new SelectionState();
        // The look-ups capture these variables, so assigning them later acts like renaming a site
        // or a computer in the log book.
        string[] found = [];
        var computer = "Varrow 2";
        state.SetFilterActions(_ => Task.FromResult<IReadOnlyList<string>>(found), () => [new(1000, computer)]);
        await state.SetCurrentFilter("wall");
        var filter = state.CurrentFilter;
        // The same finds must keep the same delegate, which spares listeners a needless change.
        await state.FindAgain();
        Assert.Equal((filter, false), (state.CurrentFilter, filter!(Dive)));

        found = ["AB12"];
        await state.FindAgain();
        Assert.True(state.CurrentFilter!(Dive));

        (found, computer) = ([], "Wall computer");
        // The site no longer matches, so the dive passes by the computer's name alone, and drops
        // out when that name is changed back.
        await state.FindAgain();
        Assert.True(state.CurrentFilter!(Dive));
        computer = "Varrow 2";
        await state.FindAgain();
        Assert.False(state.CurrentFilter!(Dive));
    }

    [Fact]
    public async Task An_equal_text_does_nothing_and_an_empty_one_lets_every_dive_pass()
    {
        var state = new SelectionState();
        var raised = 0;
        state.OnFilterChanged += _ => raised++;
        await state.SetCurrentFilter(null);
        await state.SetCurrentFilter("reef");
        await state.SetCurrentFilter("reef");
        await state.SetCurrentFilter("Reef");
        await state.SetCurrentFilter("");
        // The three events come from "reef", "Reef" and "". Null changes nothing while no filter
        // is set, the second "reef" is equal, and the comparison heeds case.
        Assert.Equal((3, null), (raised, state.CurrentFilter));
    }
}
