/*
 * Draws the exposure that ToldValues gives for a sample and keeps the top of the axis at 100 or
 * more: a peak of 30 gives 100, one of 120 stays 120.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Exposure of the nervous system to oxygen, percent.</summary>
internal sealed class GraphSampleCNS : GraphSampleCurve
{
    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told) => sample => told.Cns(sample);

    protected override void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog) => curve.MaxValue = curve.MaxValue with { Y = Math.Max(curve.MaxValue.Y, 100) };
}
