using Corvane.Dives;
using Corvane.Dives.CoreParserUtilities;

namespace Corvane.LogBook.Graph;

/// <summary>Water temperature in whole degrees.</summary>
internal sealed class GraphSampleTemp : GraphSampleCurve
{
    private const float Margin = 2;

    protected override Func<DiveLogSample, float> ValuesOf(DiveLog diveLog)
    {
        var recordedIn = Settings.ToTemperatureUnits(diveLog.DiveLogHeader.DepthUnitSystem);
        var unit = Settings.TemperatureUnit;
        return sample => MathF.Truncate(
            UnitConverter.ConvertTemperature(ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature), recordedIn, unit));
    }

    protected override void SetBounds(LineGraphGenericSeriesData curve)
    {
        curve.MaxValue = curve.MaxValue with { Y = curve.MaxValue.Y + Margin };
        curve.MinValue = curve.SamplePoints.Select(point => point.Y).DefaultIfEmpty().Min() - Margin;
    }
}
