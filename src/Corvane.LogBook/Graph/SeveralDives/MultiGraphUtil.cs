/*
 * Fixed limits for graphs of several dives: how many each display type takes, and which series the
 * range display does not support.
 */
namespace Corvane.LogBook.Graph;

/// <summary>What each way of showing several dives can hold.</summary>
public static class MultiGraphUtil
{
    public static IReadOnlyDictionary<GraphDisplayType, int> DisplayableGraphCountDictionary { get; } = new Dictionary<GraphDisplayType, int>
    {
        [GraphDisplayType.Standard] = 6,
        [GraphDisplayType.Sequential] = 12,
        [GraphDisplayType.Range] = 50,
    };

    public static IReadOnlyList<GraphSeriesType> UnsupportedRangeSeries { get; } = [GraphSeriesType.Milestones, GraphSeriesType.Ascent, GraphSeriesType.Deco];

    /// <summary>
    /// A display type without an entry throws KeyNotFoundException, so a new one needs its limit
    /// above.
    /// </summary>
    public static int GetMaximumGraphsForDisplayType(GraphDisplayType displayType) => DisplayableGraphCountDictionary[displayType];
}
