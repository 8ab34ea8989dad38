using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>Turns waypoints, which may hold only what has changed, into samples, which hold every value.</summary>
internal static class UDDFWaypointsToRecords
{
    /// <summary>What a sample's water temperature is when nobody has measured it: absolute zero, which no sensor can have read.</summary>
    private const int NoTemperature = (int)-UnitConverter.KELVIN_SHIFT;

    /// <summary>Seconds. Waypoints that lie closer together become one sample.</summary>
    private const double ShortestInterval = 0.1;

    /// <summary>Minutes. A dive computer shows no more.</summary>
    private const int HighestNoDecoLimit = 99;

    /// <summary>Minutes. It stands for a time that was too long to be shown.</summary>
    private const int EndlessTimeToSurface = 999;

    /// <summary>The sign for a gradient factor that is below 0.</summary>
    private const int OnGassing = 255;

    private static readonly GasMix Air = new(21, 0);

    public static IReadOnlyList<DiveLogSample> UddfDiveWayPointsToDiveLogRecords(ReferencedUDDFDiveData dive)
    {
        if (dive.WayPoints.Count < 2) return [];
        var samples = new List<DiveLogSample>(dive.WayPoints.Count);
        var (tanks, stops, oxygen) = (new TankSlots(dive), new DecoStops(dive.WayPoints), new OxygenPressures(dive));
        var (gas, circuit) = (GetDefaultGasMix(dive), UDDFDiveModeImporter.GetDiveModeAsCircuitModeValues(divemodeType.opencircuit));
        var (time, depth, battery, cns) = (0f, 0f, 0f, 0);
        var withoutGradientFactor = dive.WayPoints.Any(point => dive.GradientFactorOf(point) > 0) ? OnGassing : 0;
        // The lowest temperature stands for all points, but not for those before the first reading.
        var temperature = dive.WayPoints.Any(point => ToWholeCelsius(point.temperature) is not null) ? NoTemperature : ToWholeCelsius(dive.After.lowesttemperature) ?? NoTemperature;
        foreach (var point in dive.WayPoints)
        {
            if (point.divemode?.type is { } mode) circuit = UDDFDiveModeImporter.GetDiveModeAsCircuitModeValues(mode);
            if (point.switchmix is { @ref: { } id } && dive.GasMixes.TryGetValue(id, out var next)) gas = next.ToGasMix();
            temperature = ToWholeCelsius(point.temperature) ?? temperature;
            battery = point.batterychargecondition is [{ Value: { } volts }, ..] ? volts : battery;
            depth = dive.DepthOf(point) ?? depth;
            cns = dive.CnsOf(point) ?? cns;
            oxygen.Read(point);

            if (point.divetime is not { } now || now - time < ShortestInterval) continue;
            time = now;
            var sample = new DiveLogSample
            {
                TimeSinceStartInSeconds = time,
                Depth = depth,
                CircuitMode = circuit.CircuitMode,
                CircuitSwitchType = circuit.CircuitSwitchType,
                WaterTemperature = temperature,
                CentralNervousSystemPercentage = cns,
                Gf99 = dive.GradientFactorOf(point) ?? withoutGradientFactor,
                BatteryVoltage = battery,
                CurrentGasO2Percent = gas.O2Percent,
                CurrentGasHePercent = gas.HePercent,
                AveragePPO2 = oxygen.At(depth),
                CurrentNoDecoLimit = Math.Min(ToMinutes(point.nodecotime), HighestNoDecoLimit),
                TimeToSurface = ToMinutes(point.timetosurface) is < EndlessTimeToSurface and var minutes ? minutes : 0,
            };
            if (stops.FindMandatory(point, now) is { } stop) (sample.NextStopDepth, sample.NextStopTime) = (ToWholeStop(stop.decodepth), ToWholeStop(stop.duration / 60));
            tanks.SetPressures(ref sample, point.tankpressure);
            samples.Add(sample);
        }

        return samples;
    }

    private static int ToMinutes(float? seconds) => (int)((seconds ?? 0) / 60);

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
