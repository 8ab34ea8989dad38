/*
 * Collects the pressures of two cylinders sample by sample in the diver's tank unit, but only for
 * dives whose header names the one maker; other dives get the container back without readings.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Pressures of a rebreather's diluent and oxygen cylinders, which only one maker's rebreathers report.</summary>
internal sealed class GraphSampleCCR : ICreateGraphDataPoints
{
    /// <summary>
    /// Size of the container. The indexes used below, 0 for diluent and 1 for oxygen, must stay
    /// under it.
    /// </summary>
    private const int tankCount = 2;

    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var pressures = new GraphPressureData(tankCount);
        if (diveLog.DiveLogHeader.Oem != DiveLogHeader.OEM_IQSUB) return pressures;
        var unit = Settings.TankUnit;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            pressures.AddReading(0, sample.TimeSinceStartInSeconds, UnitConverter.ConvertTankUnits(sample.HpDilPressure, unit));
            pressures.AddReading(1, sample.TimeSinceStartInSeconds, UnitConverter.ConvertTankUnits(sample.HpO2Pressure, unit));
        }

        pressures.EndRuns();
        return pressures;
    }
}
