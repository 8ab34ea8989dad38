using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>A series with one value for every sample.</summary>
internal abstract class GraphSampleCurve : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var curve = new LineGraphGenericSeriesData();
        var valueOf = ValuesOf(diveLog, told);
        foreach (var sample in diveLogRecords)
            if (sample.RawBytes is null && valueOf(sample) is { } value) curve.Add(sample.TimeSinceStartInSeconds, value);
        Finish(curve, diveLog);
        return curve;
    }

    /// <summary>Returns a function that takes the value from a sample of this dive. None means no reading.</summary>
    protected abstract Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told);

    /// <summary>Lets a series change its finished curve, for example the highest value that its axis shows.</summary>
    protected virtual void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog)
    {
    }
}
