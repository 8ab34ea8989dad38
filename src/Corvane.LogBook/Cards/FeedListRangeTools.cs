namespace Corvane.LogBook.Cards;

/// <summary>Cuts a sorted list into windows of items that belong together.</summary>
internal static class FeedListRangeTools
{
    /// <summary>Too small a group joins the end of the window that follows it. The last group is a window whatever its size.</summary>
    public static List<List<T>> CalculateGroups<T>(IReadOnlyList<T> items, FeedWindowRange range, Func<T, int> key)
    {
        var windows = new List<List<T>>();
        foreach (var group in items.GroupBy(key).Reverse())
        {
            if (windows.Count > 0 && group.Count() < range.MinimumNumberForValidWindow) windows[^1].AddRange(group);
            else windows.Add([.. group]);
        }

        windows.Reverse();
        return range.TotalWindows < 0 ? windows : [.. windows.Take(range.TotalWindows)];
    }

    public static void RemoveItemsFromListByGroups<T>(List<T> items, IEnumerable<List<T>> windows)
    {
        var taken = windows.SelectMany(window => window).ToHashSet();
        items.RemoveAll(taken.Contains);
    }
}
