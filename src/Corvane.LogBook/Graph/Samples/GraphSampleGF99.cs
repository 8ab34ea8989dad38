using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>How close the tissues are to their limit, percent.</summary>
internal sealed class GraphSampleGF99 : GraphSampleReadings
{
    protected override bool NeedsAirIntegration => false;

    protected override (float Min, float Max) Bounds => (0, 100);

    protected override string MessageOf(DiveLogSample sample) => DiveLogByteUtil.ParseGf99Message(sample.Gf99);

    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told) => sample => told.Gf99(sample);

    // While the tissues take up gas there is no reading; the line stays at the last one.
    protected override void AddMessage(GraphValidPointsData data, float time, string message)
    {
        data.AddMessage(time, message);
        data.SamplePoints.Add(new(time, data.SamplePoints.Count > 0 ? data.SamplePoints[^1].Y : 0));
    }
}
