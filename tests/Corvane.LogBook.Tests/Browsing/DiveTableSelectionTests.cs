/*
 * Plays short scripts of clicks and key presses against a table of six rows, a to f, and compares
 * the selected dives and the anchor that remain. Each script starts from an empty SelectionState,
 * which the static methods of DiveTableSelection change move by move, so a result depends on the
 * moves before it. A second test asks the state itself which dive takes over when selected ones
 * go.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Tests.Browsing;

public class DiveTableSelectionTests
{
    private static readonly DiveListTableData[] Rows = [.. "abcdef".Select(id => new DiveListTableData { Id = $"{id}", Dive = new DiveLog() })];

    /// <summary>A letter is a click on its row, with "+" a Shift click, with "^" a Ctrl click; d, u, h, e and, for all, a in capitals are keys.</summary>
    [Theory]
    [InlineData("b", "b", "b")]
    [InlineData("b +e", "b c d e", "b")]
    [InlineData("e +b", "b c d e", "e")]
    [InlineData("b +e +a", "a b", "b")]
    [InlineData("+d", "d", "d")]
    [InlineData("b ^d", "b d", "d")]
    [InlineData("b ^d ^b", "d", "b")]
    [InlineData("b ^b", "", "b")]
    [InlineData("b ^e +c", "c d e", "e")]
    [InlineData("b D", "c", "c")]
    [InlineData("f D", "f", "f")]
    [InlineData("a U", "a", "a")]
    [InlineData("c +D +D", "c d e", "c")]
    [InlineData("c +D +U +U", "b c", "c")]
    [InlineData("c +E", "c d e f", "c")]
    [InlineData("c +E +H", "a b c", "c")]
    [InlineData("c E", "f", "f")]
    [InlineData("D", "a", "a")]
    [InlineData("x D", "a", "a")]
    [InlineData("x U", "a", "a")]
    [InlineData("x +E", "a", "a")]
    [InlineData("x +d", "d", "d")]
    [InlineData("c A", "a b c d e f", "c")]
    [InlineData("c A +D", "c d", "c")]
    [InlineData("x A", "a b c d e f", "a")]
    public void Clicks_and_keys_select_by_the_order_of_the_rows(string moves, string selected, string anchor)
    {
        var state = new SelectionState();
        foreach (var move in moves.Split(' '))
        {
            // The first character tells the modifier and the last one the target. In a move of one
            // letter both are the same character, so neither flag is set.
            var (isShiftHeld, isCtrlHeld) = (move[0] == '+', move[0] == '^');
            switch (move[^1])
            {
                case 'D':
                    // In "c +D +D" the anchor stays at c while the far end moves to d and then e.
                    // In "c +D +U +U" the far end passes the anchor, which gives "b c".
                    DiveTableSelection.DoKeyboardSelectionUpdateByDelta(state, Rows, 1, isShiftHeld);
                    break;
                case 'U':
                    DiveTableSelection.DoKeyboardSelectionUpdateByDelta(state, Rows, -1, isShiftHeld);
                    break;
                case 'H':
                    DiveTableSelection.DoKeyboardSelectionUpdateToIndex(state, Rows, 0, isShiftHeld);
                    break;
                case 'E':
                    DiveTableSelection.DoKeyboardSelectionUpdateToIndex(state, Rows, Rows.Length - 1, isShiftHeld);
                    break;
                case 'A':
                    // An anchor that is still in the table survives, as c does in "c A"; x is in
                    // no row, so "x A" moves the anchor to a.
                    DiveTableSelection.SelectAll(state, Rows);
                    break;
                case var id:
                    // x stands for a dive that the filter has taken out of the table since.
                    DiveTableSelection.Click(state, Rows, $"{id}", isShiftHeld, isCtrlHeld);
                    break;
            }
        }

        // The joined text also checks the order: "e +b" must give "b c d e", although e was
        // clicked first. An empty selection becomes "", while the anchor can still be named, as in
        // "b ^b".
        Assert.Equal((selected, anchor), (string.Join(' ', state.SelectedDives), state.SelectionAnchorUid));
    }

    [Theory]
    [InlineData("b", "c")]
    [InlineData("f", "e")]
    [InlineData("bd", "c")]
    [InlineData("def", "c")]
    [InlineData("x", "a")]
    [InlineData("abcdef", "")]
    public void The_neighbour_of_dives_that_go_is_selected(string going, string selected)
    {
        // SelectNextTo gets only ids, so Listed has to hold the rows while the going dives are
        // still among them. For "bd" the next row that stays is c; for "def" none follows, so the
        // search turns back to c.
        var state = new SelectionState { Listed = Rows };
        state.SelectNextTo(going.Select(id => $"{id}"));
        Assert.Equal(selected, string.Join(' ', state.SelectedDives));
    }
}
