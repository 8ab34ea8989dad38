/*
 * Checks which dive is selected after an AwaitedDives has been disposed, when dives reached the
 * cache during its lifetime. The theory plays the diver inside the using block, through the typing
 * flag, a click, the keyboard or a reset, and reads the shared SelectionState after the block has
 * ended. The second test adds a dive whose id the cache already holds.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class AwaitedDivesTests
{
    private readonly MemoryCache _cache = new(Dive(1), Dive(9));
    private readonly SelectionState _selection = new();

    [Theory]
    [InlineData("", "4")]
    [InlineData("is typing", "1")]
    [InlineData("looks at another dive", "9")]
    [InlineData("looks at another dive and comes back", "1")]
    [InlineData("goes on by keyboard", "9")]
    [InlineData("opens another account", "")]
    public void The_newest_dive_that_has_come_is_selected_unless_the_diver(string meanwhile, string selected)
    {
        _selection.SelectOnly("1");
        using (new AwaitedDives(_selection, _cache))
        {
            // The days are out of order so that 4 wins by its date and not by coming last. Dive 9
            // is later still, but it was there before the wait began.
            foreach (var day in new[] { 3, 4, 2 }) _cache.Add(Dive(day));
            var rows = _cache.GetDiveLogList().Select(dive => DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames())).ToList();
            _selection.IsTyping = () => meanwhile == "is typing";
            if (meanwhile.StartsWith("looks", StringComparison.Ordinal)) DiveTableSelection.Click(_selection, rows, "9", isShiftHeld: false, isCtrlHeld: false);
            // Follows the click on 9 and selects 1 again. The expected result is 1 and not 4, so
            // having moved counts even though the selection looks untouched.
            if (meanwhile.EndsWith("back", StringComparison.Ordinal)) DiveTableSelection.DoKeyboardSelectionUpdateToIndex(_selection, rows, 0, isShiftHeld: false);
            if (meanwhile == "goes on by keyboard") DiveTableSelection.DoKeyboardSelectionUpdateByDelta(_selection, rows, 1, isShiftHeld: false);
            if (meanwhile == "opens another account") _selection.Reset();
        }

        Assert.Equal(selected, string.Join(' ', _selection.SelectedDives));
    }

    [Fact]
    public void Nothing_new_leaves_the_diver_where_they_are()
    {
        _selection.SelectOnly("1");
        using (new AwaitedDives(_selection, _cache)) _cache.Add(Dive(9));
        Assert.Equal(["1"], _selection.SelectedDives);
    }

    /// <summary>
    /// The day serves as id and as date, so a larger id is a newer dive. It must be a day of May, 1
    /// to 31.
    /// </summary>
    private static DiveLog Dive(int day) => new()
    {
        DiveID = $"{day}",
        DiveLogHeader = new(),
        DiveLogFooter = new(),
        FinalLog = new(),
        DiveLogDetails = new($"{day}") { DiveDate = new DateTime(2026, 5, day) },
    };
}
