/*
 * Computes the three curves together from the absolute pressure at each sample. GetPPO2 gives the
 * oxygen part first and FindInertGasPartialPressures derives the other two from it, so a sample
 * without a known oxygen pressure adds to none of them.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Partial pressures of the breathed gas, atmospheres.</summary>
internal sealed class GraphSampleO2HeN2 : ICreateGraphDataPoints
{
    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var surfacePressure = diveLog.DiveLogHeader.SurfacePressure;
        var isImperial = !DiveLogDepthUtil.DepthUnitsAreMetric(diveLog);
        var gases = new LineGraphMultiSeriesListData { MultiSeriesPoints = [[], [], []] };
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            var pressure = GasUtil.GetAbsolutePressureATA(surfacePressure, sample.Depth, isImperial);
            if (GasUtil.GetPPO2(diveLog, sample, pressure) is not { } ppO2) continue;
            var inert = GasUtil.FindInertGasPartialPressures(ppO2, pressure, sample.FractionO2, sample.FractionHe);
            // Helium goes before nitrogen; swapping them would exchange the curves without an
            // error.
            gases.Add(sample.TimeSinceStartInSeconds, ppO2, inert.ppHeATA, inert.ppN2ATA);
        }

        return gases;
    }
}
