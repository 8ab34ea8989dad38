using Corvane.Dives;
using static Corvane.Dives.DiveLogModeUtils;
using static Corvane.Dives.GasUtil;

namespace Corvane.LogBook.Graph;

/// <summary>Density of the breathed gas, grams per litre.</summary>
internal sealed class GraphSampleGasDensity : GraphSampleCurve
{
    protected override Func<DiveLogSample, float> ValuesOf(DiveLog diveLog)
    {
        var surfacePressure = diveLog.DiveLogHeader.SurfacePressure;
        var isImperial = !DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        Func<DiveLogSample, float, float> density = IsClosedCircuit(diveLog) ? GasDensityFormulaClosedCircuit : GasDensityFormulaOpenCircuit;
        return sample => density(sample, GetAbsolutePressureATA(surfacePressure, sample.Depth, isImperial));
    }

    private static bool IsClosedCircuit(DiveLog diveLog) => diveLog.DiveLogHeader.DisplayMode is MODE_CC_BO_1 or MODE_PPO2_DISPLAY or MODE_CC_BO_2;

    private static float GasDensityFormulaClosedCircuit(DiveLogSample sample, float pressure)
    {
        var inert = FindInertGasPartialPressures(sample.AveragePPO2, pressure, sample.FractionO2, sample.FractionHe);
        return sample.AveragePPO2 * DensityOfO2_GL + inert.ppN2ATA * DensityOfN2_GL + inert.ppHeATA * DensityOfHe_GL;
    }

    private static float GasDensityFormulaOpenCircuit(DiveLogSample sample, float pressure)
    {
        var (o2, he) = (sample.FractionO2, sample.FractionHe);
        return (o2 * DensityOfO2_GL + (1 - o2 - he) * DensityOfN2_GL + he * DensityOfHe_GL) * pressure;
    }
}
