using Corvane.Dives;

namespace Corvane.LogBook.Graph;

internal sealed class GraphSampleDepth : GraphSampleCurve
{
    protected override Func<DiveLogSample, float> ValuesOf(DiveLog diveLog)
    {
        var header = diveLog.DiveLogHeader;
        var unit = (int)Settings.LengthUnit;
        if (header.DisplayMode != DiveLogModeUtils.MODE_FREEDIVE) return sample => UnitConverter.ConvertDepth(sample.Depth, header.DepthUnitSystem, unit);

        // A freedive's samples hold pressures.
        return sample => UnitConverter.ConvertDepth(
            UnitConverter.Convert_pressure_mBars_to_depth_m_f(sample.Depth, header.SurfacePressure, header.Salinity),
            DiveLogHeader.DEPTH_UNITS_METRIC,
            unit);
    }
}
