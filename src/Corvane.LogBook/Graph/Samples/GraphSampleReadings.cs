using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>A series whose samples hold either a reading or a code that says why there is none.</summary>
internal abstract class GraphSampleReadings : ICreateGraphDataPoints
{
    protected virtual bool NeedsAirIntegration => true;

    /// <summary>The range that the axis covers at least.</summary>
    protected virtual (float Min, float Max) Bounds => default;

    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var data = new GraphValidPointsData { MinValue = Bounds.Min, MaxValue = Bounds.Max };
        if (NeedsAirIntegration && !DiveLogAIUtil.IsAIEnabled(diveLog)) return data;
        var valueOf = ValuesOf(diveLog, told);
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            var time = sample.TimeSinceStartInSeconds;
            if (MessageOf(sample) is { Length: > 0 } message) AddMessage(data, time, message);
            else if (valueOf(sample) is { } value) AddReading(data, time, value);
        }

        data.EndRun();
        return data;
    }

    /// <summary>The text of a sample's code, empty for a reading.</summary>
    protected abstract string MessageOf(DiveLogSample sample);

    /// <summary>Returns a function that takes the reading from a sample of this dive; none where the dive tells no such values.</summary>
    protected abstract Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told);

    protected virtual void AddMessage(GraphValidPointsData data, float time, string message) => data.AddMessage(time, message);

    private static void AddReading(GraphValidPointsData data, float time, float value)
    {
        data.AddReading(time, value);
        data.MaxValue = Math.Max(data.MaxValue, value);
        data.MinValue = Math.Min(data.MinValue, value);
    }
}
