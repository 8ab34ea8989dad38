/*
 * Tracks the air by the gas law, with all state held in the caller's AveloModeData. Init comes
 * first, then ProcessSample for each sample in time order, since a step builds on the pressures,
 * temperature and volume that the last one left. The first usable pressure goes to Start, which
 * fixes the reference amount. Later samples go to UpdateAir, which compares the pressure expected
 * from breathing alone with the measured one and puts a large enough difference down to the pump.
 */
namespace Corvane.Dives;

/// <summary>
/// Estimates from a dive's samples what happened to the air in the partner's buoyancy system: whether its pump
/// filled or emptied the bladder, how much air is left, and how the buoyancy changed.
/// </summary>
public static class AveloMode
{
    // Constants in single precision, as the dive computers have them.
    private const float OneLiterAirG = 1.293f;
    private const float LitersPerAirMole = 22.4f;
    private const float Cp = 1f;
    /// <summary>
    /// UpdateAir uses this alone as an exponent, which equals Cv / Cp only while Cp is 1.
    /// </summary>
    private const float Cv = 0.718f;
    private const float R = 0.08206f;
    private const float BladderThickness = 0.002f;
    private const float BladderSurfaceArea = 69.3411f;
    /// <summary>
    /// Both thresholds are per second between samples: at 10 seconds, a difference above 2 bar
    /// counts as pumping and one below −3 bar as purging.
    /// </summary>
    private const float PumpingThreshold = 0.2f;
    private const float PurgingThreshold = 0.3f;
    private const double NoPressure = -1;

    public static void Init(
        AveloModeData data, int interval, double initialBladderVolume, double sacRate, double initialWetsuitBuoyancy, double netBuoyancy, double waterDensity)
    {
        data.Interval = interval;
        data.InitialBladderVolume = initialBladderVolume;
        data.InitialWetsuitBuoyancy = initialWetsuitBuoyancy;
        data.NetBuoyancy = netBuoyancy;
        data.WaterDensity = waterDensity;
        // One slot for each sample of a minute, six at 10 seconds, filled with the given rate so
        // that there is an average from the start. An interval above 60 leaves no slots and no
        // usable average.
        data.SacRateDataWindow = new(interval > 0 ? 60 / interval : 0, sacRate);
        data.PressureDataWindow = new(2, sacRate);
        data.BladderVolume = 0;
        data.WetsuitBuoyancy = 0;
        data.NeutralByoyancyBookmark = 0;
        data.PumpStatus = AveloPumpStatus.NONE;
        data.PressureInit = false;
    }

    /// <summary>Takes the next sample; its pressure is −1 when the transmitter sent none.</summary>
    public static void ProcessSample(AveloModeData data, int time, double depthInMeters, double pressureInBar, double ambientTemperatureInKelvin)
    {
        // Must come before UpdateAir, which takes the newest value for this sample and the oldest
        // for the one before.
        data.PressureDataWindow.Push(pressureInBar == NoPressure
            ? data.PressureDataWindow.Oldest + PressureChangeByBreathing(data, depthInMeters)
            : pressureInBar);

        if (data.PressureInit) UpdateAir(data, depthInMeters, pressureInBar, ambientTemperatureInKelvin);
        else if (pressureInBar != NoPressure) Start(data, pressureInBar, ambientTemperatureInKelvin);

        var compression = Math.Clamp((11 - time) / 100d, 0, 0.1);
        data.WetsuitBuoyancy = 0.6 * data.InitialWetsuitBuoyancy
            + ((compression + 0.3) * data.InitialWetsuitBuoyancy / DepthToAbsoluteAtm(depthInMeters) + 0.3);
    }

    /// <summary>
    /// Used air makes the system lighter: one mole adds 22.4 × 1.293, about 29. A bladder smaller
    /// than at the start takes away the lost volume times the water's density.
    /// </summary>
    public static double CalculateBuoyancy(AveloModeData data)
        => (data.InitialN - data.N) * LitersPerAirMole * OneLiterAirG
            + (data.WetsuitBuoyancy - data.InitialWetsuitBuoyancy)
            + data.NetBuoyancy
            - (data.InitialBladderVolume - data.BladderVolume) * data.WaterDensity;

    /// <summary>How much the buoyancy has changed since the diver was last neutral.</summary>
    public static double AveloModeBuoyancy(AveloModeData data) => CalculateBuoyancy(data) - data.NeutralByoyancyBookmark;

    public static void AveloModeNeutralBuoyancy(AveloModeData data) => data.NeutralByoyancyBookmark = CalculateBuoyancy(data);

    public static double AveloModeAirRemainingL(AveloModeData data) => (data.InitialN - data.N) * LitersPerAirMole;

    public static double AveloModeAirRemainingPercentage(AveloModeData data) => data.N / data.InitialN * 100;

    public static double DepthToAbsoluteAtm(double depth) => depth / 10 + 1;

    private static void Start(AveloModeData data, double pressure, double ambientTemperature)
    {
        data.InitialPressure = pressure;
        data.Temp = ambientTemperature;
        data.BladderVolume = data.InitialBladderVolume;
        data.Predive = true;
        data.PreviousAir = null;
        data.PressureInit = true;
        // 10 litres at 200 bar and 300 K give 2000 / 24.618, about 81 moles.
        data.N = data.InitialN = data.InitialBladderVolume * pressure / (ambientTemperature * R);
    }

    private static void UpdateAir(AveloModeData data, double depth, double pressure, double ambientTemperature)
    {
        // Worked out before the pump methods replace Temp, and added only after them.
        var exchangedHeat = TemperatureChangeThroughBladder(data, ambientTemperature);
        // The pressure to expect now if the diver only breathed; the added change is negative.
        var pressureBefore = data.PressureDataWindow.Oldest + PressureChangeByBreathing(data, depth);
        var pressureNow = data.PressureDataWindow.Newest;
        var volume = Math.Min(data.InitialBladderVolume, Math.Pow(pressureBefore / pressureNow, Cv) * data.BladderVolume);
        data.Predive &= depth < 0.5;

        if (Math.Abs(pressure - NoPressure) < 0.001)
        {
            data.PumpStatus = AveloPumpStatus.DROPOUT;
            // The −1 must not reach the gas law below, so the previous sample's pressure is used.
            pressure = data.PressureDataWindow.Oldest;
        }
        else
        {
            var temperature = data.Temp * (volume * pressureNow) / (pressureBefore * data.BladderVolume);
            // Both pressures are brought to the ambient temperature first, so that warming or
            // cooling of the gas isn't taken for pump work.
            var difference = pressureNow * ambientTemperature / (exchangedHeat + temperature) - pressureBefore * ambientTemperature / data.Temp;
            if (difference > data.Interval * PumpingThreshold) PumpWorked(data, AveloPumpStatus.PUMPING, volume, temperature);
            else if (difference < data.Interval * -PurgingThreshold) PumpWorked(data, AveloPumpStatus.PURGING, volume, temperature);
            else PumpIdle(data, depth, pressureNow, temperature);
        }
        data.Temp += exchangedHeat;
        data.N = pressure * data.BladderVolume / (data.Temp * R);
    }

    private static void PumpWorked(AveloModeData data, AveloPumpStatus status, double volume, double temperature)
    {
        data.PumpStatus = status;
        data.BladderVolume = volume;
        data.Temp = temperature;
        // Leaves the next idle sample no amount to compare with, so pump work doesn't enter the
        // breathing rate.
        data.PreviousAir = null;
    }

    private static void PumpIdle(AveloModeData data, double depth, double pressure, double temperature)
    {
        data.PumpStatus = AveloPumpStatus.NONE;
        var air = pressure * data.BladderVolume / (data.Temp * R);
        if (data.Predive || data.PreviousAir is not { } previousAir)
        {
            data.Temp = temperature;
        }
        else
        {
            data.Temp *= Math.Pow(data.PressureDataWindow.Newest / data.PressureDataWindow.Oldest, Cp - Cv);
            // The loss is scaled to a minute and to surface pressure: 0.5 mole in 10 seconds at 10
            // m is 0.5 × 6 / 2 = 1.5. The window's average then sets the breathing expected at
            // later samples.
            data.SacRateDataWindow.Push((previousAir - air) * (60d / data.Interval) / DepthToAbsoluteAtm(depth));
        }
        data.PreviousAir = air;
    }

    // What the diver's breathing is expected to change over one interval.
    private static double PressureChangeByBreathing(AveloModeData data, double depth)
        => -R * data.Temp * (DepthToAbsoluteAtm(depth) * data.SacRateDataWindow.Average / (60d / data.Interval)) / data.BladderVolume;

    /// <summary>
    /// Negative while the gas is warmer than its surroundings, so that it cools. Start must have
    /// set InitialPressure, which is a divisor here.
    /// </summary>
    private static double TemperatureChangeThroughBladder(AveloModeData data, double ambientTemperature)
        => (data.Temp - ambientTemperature) / BladderThickness * -0.5 * BladderSurfaceArea * data.Interval
            / (data.InitialBladderVolume * 718 * data.InitialPressure * 1.29);
}
