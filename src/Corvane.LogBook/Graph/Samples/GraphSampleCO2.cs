using System.Numerics;
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Carbon dioxide in the loop, millibar. Readings come as events; a sample shows the last one before it.</summary>
internal sealed class GraphSampleCO2 : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var curve = new LineGraphGenericSeriesData();
        var (depth, co2) = (0f, 0f);
        foreach (var record in diveLogRecords)
        {
            if (record.RawBytes is null)
            {
                depth = record.Depth;
                curve.Add(record.TimeSinceStartInSeconds, co2);
            }
            else if (GasUtil.Co2Event29.IsCo2Reading(record.RawBytes))
            {
                co2 = GasUtil.GetCo2Mbar(diveLog, GasUtil.Co2Event29.ParseCo2ReadingPpMx10(record.RawBytes), depth);
                if (co2 > curve.MaxValue.Y) curve.MaxValue = new Vector2(record.TimeSinceStartInSeconds, co2);
            }
        }

        return curve;
    }
}
