/*
 * Produces the curve that ConvertDivesToGraphableData insists on, since a dive without depth
 * points is left out there. ValuesOf chooses one conversion for the whole dive, and Finish
 * completes the curve once all samples are in.
 */
using System.Numerics;
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

internal sealed class GraphSampleDepth : GraphSampleCurve
{
    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told)
    {
        var header = diveLog.DiveLogHeader;
        var unit = (int)Settings.LengthUnit;
        // Without a readable unit the recorded number is drawn as it stands, and Finish marks the
        // curve as having no unit.
        if (!DiveLogDepthUtil.AreSamplesReadable(diveLog)) return sample => sample.Depth;
        return DiveLogDepthUtil.SamplesArePressures(header)
            ? sample => UnitConverter.ConvertDepth(DiveLogDepthUtil.GetDepthInMetres(sample, header), DiveLogHeader.DEPTH_UNITS_METRIC, unit)
            : sample => UnitConverter.ConvertDepth(sample.Depth, header.DepthUnitSystem, unit);
    }

    /// <summary>Begins the curve at the surface, as dives of other programs may have their first sample at depth.</summary>
    protected override void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog)
    {
        curve.HasUnit = DiveLogDepthUtil.AreSamplesReadable(diveLog);
        // A first point at 10 s gets (0, 0) before it; one at 0 s stays first, and an empty curve
        // stays empty.
        if (curve.SamplePoints is [{ X: > 0 }, ..]) curve.SamplePoints.Insert(0, Vector2.Zero);
    }
}
