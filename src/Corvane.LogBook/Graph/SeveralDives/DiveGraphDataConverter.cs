namespace Corvane.LogBook.Graph;

/// <summary>Lays the dives out for the way they are shown: over one another, in a row, or as a range.</summary>
internal static class DiveGraphDataConverter
{
    // Shares of the dives' total length.
    private const float Gap = 0.08f;
    private const float HalfGap = 0.04f;

    private const float MarkerHeight = -10;
    private const float MarkerHalfWidth = 30;

    /// <summary>The dives' own data are moved, so every layout begins by bringing them back to the start.</summary>
    public static IReadOnlyList<GraphableDataContainer> GetModifiedDataForDisplayType(IReadOnlyList<GraphableDataContainer> diveData, GraphDisplayType displayType)
    {
        foreach (var dive in diveData) PlaceDive(dive, 0);
        return displayType switch
        {
            GraphDisplayType.Range => GraphDataRangeConverter.ConvertGraphDataToRangeData(diveData),
            GraphDisplayType.Sequential when diveData.Count > 1 => ConvertToSequentialDiveData(diveData),
            _ => diveData,
        };
    }

    /// <summary>The dives end to end with gaps between them, then a marker for the start of each.</summary>
    public static List<GraphableDataContainer> ConvertToSequentialDiveData(IReadOnlyList<GraphableDataContainer> diveData)
    {
        var totalLength = GetTotalLengthOfManyDives(diveData);
        var gap = totalLength * Gap;
        var start = gap * 0.5f;
        var markers = new List<GraphableDataContainer>();
        foreach (var dive in diveData)
        {
            PlaceDive(dive, start);
            var hasUnit = dive.GraphableData[GraphSeriesType.Depth] is LineGraphGenericSeriesData { HasUnit: true };
            markers.Add(CreateCustomEventAsNewDive(start, $"{LocalizeHelper.Get("dive_common/dive")} {dive.DiveName}", totalLength, hasUnit));
            start = gap + EndOf(dive);
        }

        return [.. diveData, .. markers];
    }

    public static float GetTotalLengthOfManyDives(IReadOnlyList<GraphableDataContainer> graphSampleList) => graphSampleList.Sum(EndOf);

    /// <summary>
    /// A labelled line in the middle of the gap before a dive, with a short piece of profile above the surface, on the dive's own
    /// depth axis.
    /// </summary>
    public static GraphableDataContainer CreateCustomEventAsNewDive(float atTimePoint, string message, float largestTimePoint, bool hasUnit)
    {
        var time = atTimePoint - HalfGap * largestTimePoint;
        var depth = new LineGraphGenericSeriesData
        {
            SamplePoints = [new(time - MarkerHalfWidth, MarkerHeight), new(time + MarkerHalfWidth, MarkerHeight)],
            LargestTimePoint = largestTimePoint,
            HasUnit = hasUnit,
        };
        var label = new GraphEventDO(time, message) { TagInfoEvent = new(0, DateTime.Now, 0, TagInfoEvent.DiveStart) };
        var events = new GraphEventData { EventDataObjectList = { label } };
        return new(new Dictionary<GraphSeriesType, GraphSeriesData> { [GraphSeriesType.Depth] = depth, [GraphSeriesType.Events] = events }, DiveName: "");
    }

    private static void PlaceDive(GraphableDataContainer dive, float start)
    {
        foreach (var data in dive.GraphableData.Values) data.PlaceInDive(start);
    }

    private static float EndOf(GraphableDataContainer dive) => PlotModelDataHandler.GetLargestRecordInSeries(dive.GraphableData);
}
