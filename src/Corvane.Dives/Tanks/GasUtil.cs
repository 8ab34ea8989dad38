namespace Corvane.Dives;

/// <summary>Pressures at depth, gas consumption, and the partial pressures of a breathing gas.</summary>
public static class GasUtil
{
    public const float DensityOfO2_GL = 1.428f;
    public const float DensityOfN2_GL = 1.251f;
    public const float DensityOfHe_GL = 0.178f;

    private const float PressureAtSeaLevel = 1013;
    private const float DensityOfSeaWater = 1020;

    private const float MILLIBAR_TO_PASCAL = 100f;
    private const float PASCALS_AT_1_ATM = 101325f;
    private const float MILLIBARS_PER_ATM = 1013.25f;

    // The standard value. UnitConverter has another one, which the dive computers use to turn pressures into depths.
    private const float ACCEL_DUE_TO_GRAVITY_M_PER_S_SQUARED = 9.80665f;

    public static float GetAbsolutePressureATA(float surfacePressureMillibar, float depth, bool useImperialUnits)
        => AbsolutePressureATA(surfacePressureMillibar, useImperialUnits ? UnitConverter.FeetToMeters(depth) : depth);

    public static float AbsolutePressureATA(float surfacePressureMillibar, float depthMetres)
        => SurfacePressureOrUsual(surfacePressureMillibar) / MILLIBARS_PER_ATM + depthMetres / 10f;

    /// <summary>The surface pressure in millibar, or the usual one where it is 0, as in most files of other programs.</summary>
    public static float SurfacePressureOrUsual(float recorded) => recorded > 0 ? recorded : PressureAtSeaLevel;

    /// <summary>The water's density in kg/m³, or that of sea water where it is unknown.</summary>
    public static float SalinityOrUsual(float recorded) => recorded > 0 ? recorded : DensityOfSeaWater;

    /// <summary>The pressure of the water above a depth, in millibar.</summary>
    public static float ReverseDepthFormula(float gaugeDepth, float kgPerM3, bool useImperialUnits)
    {
        var metres = useImperialUnits ? UnitConverter.FeetToMeters(gaugeDepth) : gaugeDepth;
        return Math.Max(metres * kgPerM3 * ACCEL_DUE_TO_GRAVITY_M_PER_S_SQUARED / MILLIBAR_TO_PASCAL, 0f);
    }

    public static float AverageAbsolutePressure_Pascal(float averageDepth_metres, float surface_pressure_mBar, float water_density_kg_per_m_cubed)
        => surface_pressure_mBar * MILLIBAR_TO_PASCAL + averageDepth_metres * ACCEL_DUE_TO_GRAVITY_M_PER_S_SQUARED * water_density_kg_per_m_cubed;

    public static float AverageAbsolutePressure_ATA(float averageDepth_metres, float surface_pressure_mBar, float water_density_kg_per_m_cubed)
        => AverageAbsolutePressure_Pascal(averageDepth_metres, surface_pressure_mBar, water_density_kg_per_m_cubed) / PASCALS_AT_1_ATM;

    /// <summary>The tank pressure breathed per minute, as it would have been at the surface.</summary>
    public static float CalculateSAC(
        float tank_pressure_start, float tank_pressure_end, float startTime_minutes, float endTime_minutes, float average_absolute_dive_pressure_pascal, float surface_pressure_mBar)
        => (tank_pressure_start - tank_pressure_end) / (endTime_minutes - startTime_minutes)
            * (surface_pressure_mBar * MILLIBAR_TO_PASCAL / average_absolute_dive_pressure_pascal);

    /// <summary>A tank's consumption in the diver's pressure unit per minute; 0 when its gas, its use or one of its pressures is unknown.</summary>
    public static float CalculateSacValueFromTankData(DiveLogTankData tankData)
    {
        if (tankData.GasProfile is not { } gas) return 0;
        var (start, end) = (ConvertPSIPressureStringToSettingsUnit(tankData.StartPressurePSI), ConvertPSIPressureStringToSettingsUnit(tankData.EndPressurePSI));
        if (start < 0 || end < 0) return 0;
        var surfacePressure = SurfacePressureOrUsual(tankData.SurfacePressureMBar);
        var sac = CalculateSAC(
            start, end,
            UnitConverter.SecondsToMinutes(gas.StartTimeInSeconds),
            UnitConverter.SecondsToMinutes(gas.EndTimeInSeconds),
            AverageAbsolutePressure_Pascal(gas.AverageDepthInMeters, surfacePressure, SalinityOrUsual(tankData.Salinity)),
            surfacePressure);
        return float.IsNaN(sac) ? 0 : sac;
    }

    /// <summary>A stored tank pressure in the diver's unit, −1 when the text is no number.</summary>
    public static float ConvertPSIPressureStringToSettingsUnit(string? pressureString)
        => UnitConverter.ConvertUserGasStringToValue(pressureString, out var psi) ? UnitConverter.ConvertTankUnits(psi, Settings.TankUnit) : -1;

    /// <summary>
    /// As recorded. Most files of other programs lack it. On open circuit it then follows from gas and depth; on the loop nobody knows
    /// it, and there is none.
    /// </summary>
    public static float? GetPPO2(DiveLog dive, DiveLogSample sample, float absolutePressureATA)
        => ToldValues.AveragePPO2(sample)
        ?? (DiveLogModeUtils.IsOpenCircuit(dive, sample.CircuitMode, sample.CircuitSwitchType) ? sample.FractionO2 * absolutePressureATA : null);

    /// <summary>Helium and nitrogen in a loop held at a set point: what the oxygen leaves, in the diluent's proportions.</summary>
    public static InertPartialPressureResult FindInertGasPartialPressures(float ppO2ATA, float absolutePressureATA, float fractionO2Dil, float fractionHeDil)
    {
        if (Math.Abs(fractionO2Dil - 1d) < 0.0001) return default;
        var fractionN2 = 1f - (fractionO2Dil + fractionHeDil);
        var inertShare = 1f - ppO2ATA / absolutePressureATA;
        return new(
            inertShare * (fractionHeDil / (fractionN2 + fractionHeDil)) * absolutePressureATA,
            inertShare * (fractionN2 / (fractionN2 + fractionHeDil)) * absolutePressureATA);
    }

    /// <summary>Carbon dioxide in millibar at the depth of a sample, which is taken as it was recorded.</summary>
    public static float GetCo2Mbar(DiveLog diveLog, uint co2PPMx10, float sampleDepth)
    {
        var header = diveLog.DiveLogHeader;
        var metres = DiveLogDepthUtil.SamplesArePressures(header)
            ? UnitConverter.Convert_pressure_mBars_to_depth_m_f(sampleDepth, header.SurfacePressure, header.Salinity)
            : UnitConverter.ConvertDepth(sampleDepth, header.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC);
        return ConvertCO2ToMBar(co2PPMx10, header.SurfacePressure, metres, header.Salinity);
    }

    /// <summary>The samples, each with the last carbon dioxide reading before it, in millibar. Readings are records of their own.</summary>
    public static IEnumerable<(DiveLogSample Sample, float? Co2)> WithCo2(DiveLog dive, IReadOnlyList<DiveLogSample> records)
    {
        var (depth, co2) = (0f, (float?)null);
        foreach (var record in records)
        {
            if (record.RawBytes is null)
            {
                depth = record.Depth;
                yield return (record, co2);
            }
            else if (Co2Event29.IsCo2Reading(record.RawBytes))
            {
                co2 = GetCo2Mbar(dive, Co2Event29.ParseCo2ReadingPpMx10(record.RawBytes), depth);
            }
        }
    }

    public static float ConvertCO2ToMBar(uint co2PPMx10, float surfacePressure, float depthInMeters, float salinity)
    {
        var atmospheres = UnitConverter.Convert_depth_m_to_pressure_mBars(depthInMeters, surfacePressure, salinity) / MILLIBARS_PER_ATM;
        return (float)Math.Round(co2PPMx10 / 10d / 1000d * atmospheres, 2);
    }

    /// <summary>The event that carries a carbon dioxide reading, among the records kept raw.</summary>
    public static class Co2Event29
    {
        public static bool IsCo2Reading(byte[] bytes) => bytes is [_, 29, ..];

        /// <summary>Tenths of parts per million; 0 for any other record.</summary>
        public static uint ParseCo2ReadingPpMx10(byte[]? bytes) => bytes is not null && IsCo2Reading(bytes) ? CoreParserUtilities.ParsingUtil.ParseQuad(bytes, 8) : 0;
    }
}

/// <summary>Partial pressures of helium and nitrogen in atmospheres.</summary>
public readonly record struct InertPartialPressureResult(float ppHeATA, float ppN2ATA);
