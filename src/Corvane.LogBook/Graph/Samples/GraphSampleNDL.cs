using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Minutes until decompression stops are due, never more than 99.</summary>
internal sealed class GraphSampleNDL : GraphSampleCurve
{
    protected override Func<DiveLogSample, float> ValuesOf(DiveLog diveLog) => sample => sample.CurrentNoDecoLimit;

    protected override void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog)
    {
        // No dive begins with stops, so a limit that is 0 throughout was never recorded.
        if (curve.MaxValue.Y == 0) curve.SamplePoints.Clear();
        curve.MaxValue = curve.MaxValue with { Y = 99 };
    }
}
