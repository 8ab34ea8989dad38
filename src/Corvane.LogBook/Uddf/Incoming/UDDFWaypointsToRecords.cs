using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Turns waypoints, which may hold only what has changed, into samples, which hold every value.</summary>
internal static class UDDFWaypointsToRecords
{
    /// <summary>What a sample's water temperature is when nobody has measured it: absolute zero, which no sensor can have read.</summary>
    private const int NoTemperature = (int)-UnitConverter.KELVIN_SHIFT;

    /// <summary>Seconds. Waypoints that lie closer together become one sample.</summary>
    private const double ShortestInterval = 0.1;

    /// <summary>A partial pressure above it is in pascal and not in bar.</summary>
    private const float HighestPPO2 = 100;

    private const float PascalsPerBar = 100_000;

    private static readonly GasMix Air = new(21, 0);

    public static IReadOnlyList<DiveLogSample> UddfDiveWayPointsToDiveLogRecords(ReferencedUDDFDiveData dive)
    {
        if (dive.WayPoints.Count < 2) return [];
        var samples = new List<DiveLogSample>(dive.WayPoints.Count);
        var (tanks, stops) = (new TankSlots(dive), new DecoStops(dive.WayPoints));
        var (gas, circuit) = (GetDefaultGasMix(dive), UDDFDiveModeImporter.GetDiveModeAsCircuitModeValues(divemodeType.opencircuit));
        var (time, depth, battery, ppO2) = (0f, 0f, 0f, 0f);
        var temperature = ToWholeCelsius(dive.After.lowesttemperature) ?? NoTemperature;
        foreach (var point in dive.WayPoints)
        {
            if (point.divemode?.type is { } mode) circuit = UDDFDiveModeImporter.GetDiveModeAsCircuitModeValues(mode);
            if (point.switchmix is { @ref: { } id } && dive.GasMixes.TryGetValue(id, out var next)) gas = next.ToGasMix();
            temperature = ToWholeCelsius(point.temperature) ?? temperature;
            battery = point.batterychargecondition is [{ Value: { } volts }, ..] ? volts : battery;
            depth = dive.DepthOf(point) ?? depth;
            if ((point.calculatedpo2 ?? GetMean(point.measuredpo2) ?? GetMean(point.ppo2)) is { } pressure) ppO2 = pressure > HighestPPO2 ? pressure / PascalsPerBar : pressure;

            if (point.divetime is not { } now || now - time < ShortestInterval) continue;
            time = now;
            var sample = new DiveLogSample
            {
                TimeSinceStartInSeconds = time,
                Depth = depth,
                CircuitMode = circuit.CircuitMode,
                CircuitSwitchType = circuit.CircuitSwitchType,
                WaterTemperature = temperature,
                CentralNervousSystemPercentage = (int)(point.cns ?? 0),
                Gf99 = (int)(point.gradientfactor?.Value ?? 0),
                BatteryVoltage = battery,
                CurrentGasO2Percent = gas.O2Percent,
                CurrentGasHePercent = gas.HePercent,
                AveragePPO2 = ppO2,
            };
            SetDecoValues(ref sample, point, stops.FindMandatory(point, now));
            tanks.SetPressures(ref sample, point.tankpressure);
            samples.Add(sample);
        }

        return samples;
    }

    private static float? GetMean(IReadOnlyList<float> pressures) => pressures.Count == 0 ? null : pressures.Average();

    private static void SetDecoValues(ref DiveLogSample sample, waypointType point, waypointTypeDecostop? stop)
    {
        if (stop is not null) (sample.NextStopDepth, sample.NextStopTime) = (ToWholeStop(stop.decodepth), ToWholeStop(stop.duration / 60));
        if (stop is not null || point.decostop.Count == 0) sample.CurrentNoDecoLimit = (int)((point.nodecotime ?? 0) / 60);
    }

    /// <summary>Samples have whole metres and minutes, at least 1 for a stop, however shallow or short.</summary>
    private static int ToWholeStop(float? value) => value > 0 ? Math.Max(1, (int)value) : 0;

    /// <summary>Until the dive says which gas is breathed, it is that of the first tank.</summary>
    private static GasMix GetDefaultGasMix(ReferencedUDDFDiveData dive)
    {
        if (dive.GasMixes.Count == 0 || dive.Dive.tankdata.Count == 0) return Air;
        return dive.TankGases.FirstOrDefault(gas => gas is not null) ?? dive.GasMixes.Values.First().ToGasMix();
    }

    private static int? ToWholeCelsius(float? temperature) => (int?)UddfTemperatures.ToCelsius(temperature);
}
