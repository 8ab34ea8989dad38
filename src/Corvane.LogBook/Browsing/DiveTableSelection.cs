namespace Corvane.LogBook.Browsing;

/// <summary>What a click or a key does to the selection, by the present order of the dive table's rows.</summary>
public static class DiveTableSelection
{
    /// <summary>With Shift the selection goes from the anchor to the row; with Ctrl the row joins or leaves it.</summary>
    public static void Click(SelectionState state, IReadOnlyList<DiveListTableData> rows, string diveId, bool isShiftHeld, bool isCtrlHeld)
    {
        state.Choices++;
        var anchor = IndexOf(rows, state.SelectionAnchorUid);
        state.LastSelectedUid = diveId;
        if (isShiftHeld && anchor >= 0)
        {
            state.Select(SelectRangeFromSortedList(rows, anchor, IndexOf(rows, diveId)));
            return;
        }

        state.SelectionAnchorUid = diveId;
        if (isShiftHeld || !isCtrlHeld) state.Select([diveId]);
        else if (state.SelectedDives.Contains(diveId)) state.Select(state.SelectedDives.Where(id => id != diveId));
        else state.Select([.. state.SelectedDives, diveId]);
    }

    public static void SelectAll(SelectionState state, IReadOnlyList<DiveListTableData> rows)
    {
        if (rows.Count == 0) return;
        state.Choices++;
        if (IndexOf(rows, state.LastSelectedUid) < 0) state.LastSelectedUid = rows[0].Id;
        state.SelectionAnchorUid = state.LastSelectedUid;
        state.Select(rows.Select(row => row.Id));
    }

    /// <summary>Moves up or down from the dive that was selected last. While none is selected, the first row is.</summary>
    public static void DoKeyboardSelectionUpdateByDelta(SelectionState state, IReadOnlyList<DiveListTableData> rows, int delta, bool isShiftHeld)
    {
        if (state.SelectedDives.Count > 0) DoKeyboardSelectionUpdateToIndex(state, rows, IndexOf(rows, state.LastSelectedUid) + delta, isShiftHeld);
        else DoKeyboardSelectionUpdateToIndex(state, rows, 0, isShiftHeld: false);
    }

    public static void DoKeyboardSelectionUpdateToIndex(SelectionState state, IReadOnlyList<DiveListTableData> rows, int index, bool isShiftHeld)
    {
        if (rows.Count == 0) return;
        state.Choices++;
        var anchor = IndexOf(rows, state.SelectionAnchorUid);
        index = Math.Clamp(index, 0, rows.Count - 1);
        if (isShiftHeld && anchor >= 0)
        {
            state.LastSelectedUid = rows[index].Id;
            state.Select(SelectRangeFromSortedList(rows, anchor, index));
            return;
        }

        // A range without an anchor begins at the top.
        state.SelectOnly(rows[isShiftHeld ? 0 : index].Id);
    }

    /// <summary>The dives from one row to the other, both included, in the table's order; none when one of them is −1.</summary>
    public static IReadOnlyList<string> SelectRangeFromSortedList(IReadOnlyList<DiveListTableData> rows, int from, int to)
    {
        if (from < 0 || to < 0) return [];
        var (first, last) = from < to ? (from, to) : (to, from);
        return [.. rows.Skip(first).Take(last - first + 1).Select(row => row.Id)];
    }

    private static int IndexOf(IReadOnlyList<DiveListTableData> rows, string id)
    {
        for (var i = 0; i < rows.Count; i++)
            if (rows[i].Id == id) return i;
        return -1;
    }
}
