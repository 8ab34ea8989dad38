using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Turns dives and their samples into what the graph draws.</summary>
internal static class DiveLogToGraphConverter
{
    /// <param name="diveLogList">The dives; one without a usable depth profile is left out of the result.</param>
    /// <param name="diveLogRecordList">The samples of each dive.</param>
    /// <param name="validSeriesMap">The series that the dives can have, from <see cref="ValidSeriesMapRetriever"/>.</param>
    public static List<GraphableDataContainer> ConvertDivesToGraphableData(
        IReadOnlyList<DiveLog> diveLogList, IReadOnlyList<IReadOnlyList<DiveLogSample>> diveLogRecordList, IReadOnlyDictionary<GraphSeriesType, bool> validSeriesMap)
    {
        var isClamped = GraphPreferences.GetGraphClampPreference();
        var graphable = new List<GraphableDataContainer>();
        foreach (var (dive, records) in diveLogList.Zip(diveLogRecordList))
        {
            // What is valid for one of the dives may be nonsense for another.
            var ownSeriesMap = ValidSeriesMapRetriever.GetGraphValidityMapForSingleDive(dive);
            var data = Convert(
                dive,
                isClamped ? DiveLogSampleTrimmer.TrimNonZeroDiveSamplesFromEnd(records) : records,
                type => SeriesIsValidToGraph(type, validSeriesMap) && SeriesIsValidToGraph(type, ownSeriesMap));
            if (data.GetValueOrDefault(GraphSeriesType.Depth) is LineGraphGenericSeriesData { SamplePoints.Count: > 0 })
                graphable.Add(new(data, DisplayText.Escape(DiveLogMetaDataResolver.GetDiveName(dive, mark: "#"))));
        }

        return graphable;
    }

    /// <summary>The series asked for, whatever the dive's mode, as cards and printed pages show them.</summary>
    public static Dictionary<GraphSeriesType, GraphSeriesData> GetSingleDiveGraphDataFromBitFlags(
        DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, GraphSeriesType seriesEnabledFlags)
        => Convert(diveLog, diveLogRecords, type => (seriesEnabledFlags & type) != 0 && ValidSeriesMapRetriever.IsReadable(diveLog, type));

    /// <summary>Annotations are valid for every dive unless the map says otherwise.</summary>
    public static bool SeriesIsValidToGraph(GraphSeriesType targetSeriesType, IReadOnlyDictionary<GraphSeriesType, bool> validSeriesMap)
        => validSeriesMap.GetValueOrDefault(targetSeriesType, GraphSeriesCategoryResolver.StandardAnnotationSeries.Contains(targetSeriesType));

    private static Dictionary<GraphSeriesType, GraphSeriesData> Convert(DiveLog dive, IReadOnlyList<DiveLogSample> records, Func<GraphSeriesType, bool> isWanted)
    {
        var data = new Dictionary<GraphSeriesType, GraphSeriesData>();
        ToldValues? told = null;
        foreach (var type in Enum.GetValues<GraphSeriesType>())
        {
            if (!isWanted(type) || !GraphSeriesDictionaries.GraphSeriesSampleAssemblers.TryGetValue(type, out var assembler)) continue;
            try
            {
                var series = assembler.CreateSampleDataObject(dive, records, told ??= new(dive, records));
                if (series.IsEmpty) continue;
                series.NoteLag();
                data[type] = series;
            }
            catch (Exception ex)
            {
                // A fault in one series is no reason to hide the others.
                LogManager.Trace($"Dive {DiveLogSerialNumberUtil.GetDiveID(dive)} is shown without {type}: {ex}", LogManager.LOGLEVEL.ERROR);
            }
        }

        return data;
    }
}
