using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Minutes until decompression stops are due, never more than 99.</summary>
internal sealed class GraphSampleNDL : GraphSampleCurve
{
    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told) => sample => told.NoDecoLimit(sample);

    protected override void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog) => curve.MaxValue = curve.MaxValue with { Y = 99 };
}
