/*
 * Sorts what the transmitters sent into readings and messages, tank by tank. ParseTankMessage
 * looks at battery and pressure first, and only when it gives no text is the pressure converted
 * and added as a reading. Dives without air integration get the container back without readings.
 */
using Corvane.Dives;

namespace Corvane.LogBook.Graph;

/// <summary>Tank pressures that transmitters sent.</summary>
internal sealed class GraphSamplePressure : ICreateGraphDataPoints
{
    /// <summary>
    /// Sizes the container and bounds the loop, so tanks are numbered 0 to 3 in both.
    /// </summary>
    private const int tankCount = 4;

    public GraphSeriesData CreateSampleDataObject(DiveLog diveLog, IReadOnlyList<DiveLogSample> diveLogRecords, ToldValues told)
    {
        var pressures = new GraphPressureData(tankCount);
        if (!DiveLogAIUtil.IsAIEnabled(diveLog)) return pressures;
        var unit = Settings.TankUnit;
        foreach (var sample in diveLogRecords)
        {
            if (sample.RawBytes is not null) continue;
            var time = sample.TimeSinceStartInSeconds;
            for (var tank = 0; tank < tankCount; tank++)
            {
                var reading = sample.Transmitter(tank);
                var message = DiveLogParserLocalizedUtil.ParseTankMessage(reading.Battery, reading.Pressure);
                if (message.Length > 0) pressures.TankInfo[tank].AddMessage(time, message);
                else pressures.AddReading(tank, time, UnitConverter.ConvertTankUnits(reading.Pressure, unit));
            }
        }

        pressures.EndRuns();
        return pressures;
    }
}
