/*
 * Fills three curves with the values from ToldValues.Millivolts once the dive's own validity map
 * allows the series; a missing entry counts as not allowed. This also covers
 * GetSingleDiveGraphDataFromBitFlags, which selects by flags and IsReadable and not by that map.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Millivolts of the oxygen sensors, from the samples in which the first one reads.</summary>
internal sealed class GraphSampleO2mv : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var sensors = new LineGraphMultiSeriesListData { MultiSeriesPoints = [[], [], []] };
        if (!ValidSeriesMapRetriever.GetGraphValidityMapForSingleDive(diveLog).GetValueOrDefault(GraphSeriesType.O2Sensor)) return sensors;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null || sample.Sensor1Millivolts <= 0) continue;
            var (first, second, third) = told.Millivolts(sample);
            sensors.Add(sample.TimeSinceStartInSeconds, first, second, third);
        }

        return sensors;
    }
}
