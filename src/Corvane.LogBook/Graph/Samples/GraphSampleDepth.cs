using Corvane.Dives;

namespace Corvane.LogBook.Graph;

internal sealed class GraphSampleDepth : GraphSampleCurve
{
    protected override Func<DiveLogSample, float> ValuesOf(DiveLog diveLog)
    {
        var unit = (int)Settings.LengthUnit;
        return sample => DiveLogDepthUtil.ConvertSampleDepth(diveLog.DiveLogHeader, sample.Depth, unit);
    }
}
