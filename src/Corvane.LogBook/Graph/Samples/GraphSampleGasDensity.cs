/*
 * Adds up the density of each gas times its partial pressure. ValuesOf settles surface pressure,
 * depth unit and kind of circuit once for the dive, and the function it returns works out the
 * absolute pressure at each sample. On a loop the inert gases follow from the oxygen pressure,
 * which GetPPO2 may not know; on open circuit the fractions times the pressure are enough.
 */
using Corvane.Dives;
using static Corvane.Dives.DiveLogModeUtils;
using static Corvane.Dives.GasUtil;

namespace Corvane.LogBook.Graph;

/// <summary>Density of the breathed gas, grams per litre.</summary>
internal sealed class GraphSampleGasDensity : GraphSampleCurve
{
    protected override Func<DiveLogSample, float?> ValuesOf(DiveLog diveLog, ToldValues told)
    {
        var surfacePressure = diveLog.DiveLogHeader.SurfacePressure;
        var isImperial = !DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        var hasLoop = diveLog.DiveLogHeader.DisplayMode is MODE_CC_BO_1 or MODE_CC_BO_2 or MODE_SC_BO or MODE_PPO2_DISPLAY;
        return sample =>
        {
            var pressure = GetAbsolutePressureATA(surfacePressure, sample.Depth, isImperial);
            return hasLoop ? GasDensityFormulaClosedCircuit(sample, GetPPO2(diveLog, sample, pressure), pressure) : GasDensityFormulaOpenCircuit(sample, pressure);
        };
    }

    /// <summary>None where the oxygen in the loop is unknown.</summary>
    private static float? GasDensityFormulaClosedCircuit(DiveLogSample sample, float? ppO2, float pressure)
    {
        if (ppO2 is not { } oxygen) return null;
        var inert = FindInertGasPartialPressures(oxygen, pressure, sample.FractionO2, sample.FractionHe);
        return oxygen * DensityOfO2_GL + inert.ppN2ATA * DensityOfN2_GL + inert.ppHeATA * DensityOfHe_GL;
    }

    private static float GasDensityFormulaOpenCircuit(DiveLogSample sample, float pressure)
    {
        var (o2, he) = (sample.FractionO2, sample.FractionHe);
        // What is neither oxygen nor helium counts as nitrogen: 0.21 oxygen without helium at a
        // pressure of 2 gives parts of 0.42 and 1.58.
        return (o2 * DensityOfO2_GL + (1 - o2 - he) * DensityOfN2_GL + he * DensityOfHe_GL) * pressure;
    }
}
