using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Carbon dioxide in the loop, millibar. Readings come as events; a sample shows the last one before it.</summary>
internal sealed class GraphSampleCO2 : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var curve = new LineGraphGenericSeriesData();
        foreach (var (sample, reading) in GasUtil.WithCo2(diveLog, diveLogRecords))
            if (reading is { } co2) curve.Add(sample.TimeSinceStartInSeconds, co2);
        return curve;
    }
}
