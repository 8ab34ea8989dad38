/*
 * Corrects the stored byte for temperatures below zero, drops values outside the sensor's range,
 * and converts the rest to the diver's unit.
 */
using Corvane.Dives;
using Corvane.Dives.CoreParserUtilities;

namespace Corvane.LogBook.Graph;

/// <summary>Water temperature in whole degrees.</summary>
internal sealed class GraphSampleTemp : GraphSampleCurve
{
    private const float Margin = 2;

    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told)
    {
        var recordedIn = Settings.ToTemperatureUnits(diveLog.DiveLogHeader.DepthUnitSystem);
        var unit = Settings.TemperatureUnit;
        var isMetric = DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        // The range is checked in the recorded unit, so before the conversion. Truncate cuts
        // towards zero: 20.9 gives 20, and -1.5 gives -1.
        return sample => ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature) is var degrees
            && DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(degrees, isMetric)
                ? MathF.Truncate(UnitConverter.ConvertTemperature(degrees, recordedIn, unit))
                : null;
    }

    protected override void Finish(LineGraphGenericSeriesData curve, DiveLog diveLog)
    {
        curve.MaxValue = curve.MaxValue with { Y = curve.MaxValue.Y + Margin };
        // Min would throw on a curve without points, so that one counts as 0 and gives -2; a
        // lowest value of 12 gives 10.
        curve.MinValue = curve.SamplePoints.Select(point => point.Y).DefaultIfEmpty().Min() - Margin;
    }
}
