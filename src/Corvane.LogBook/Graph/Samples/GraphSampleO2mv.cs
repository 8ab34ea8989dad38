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
            if (sample.RawBytes is null && sample.Sensor1Millivolts > 0)
                sensors.Add(sample.TimeSinceStartInSeconds, sample.Sensor1Millivolts, sample.Sensor2Millivolts, sample.Sensor3Millivolts);
        }

        return sensors;
    }
}
