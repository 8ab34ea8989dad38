using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>A series with one value for every sample.</summary>
internal abstract class GraphSampleCurve : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords)
    {
        var curve = new LineGraphGenericSeriesData();
        var valueOf = ValuesOf(diveLog);
        foreach (var sample in diveLogRecords)
            if (sample.RawBytes is null && valueOf(sample) is var value && !float.IsNaN(value)) curve.Add(sample.TimeSinceStartInSeconds, value);
        Finish(curve, diveLog);
        return curve;
    }

    /// <summary>How a sample of this dive gives its value. What is not a number is no reading.</summary>
    protected abstract Func<DiveLogSample, float> ValuesOf(DiveLog diveLog);

    /// <summary>For series whose axis does not follow the data alone, and those that know more than the samples.</summary>
    protected virtual void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog)
    {
    }
}
