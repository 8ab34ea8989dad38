using System.Globalization;

namespace Corvane.Foundation;

/// <summary>
/// Conversions between the units of dive computers, files and screens. All work in single precision from left to
/// right and round half to even: stored and exchanged values depend on the last digit.
/// </summary>
public static class UnitConverter
{
    public const float ACCEL_DUE_TO_GRAVITY = 9.807f;
    public const float PASCALS_PER_MBAR = 100f;
    public const float PASCALS_AT_1_ATA = 101325f;
    public const float PASCALS_PER_PSI = 6894.76f;
    public const float FEET_PER_METER = 3.28f;

    /// <summary>1/3.28, so that feet and metres convert back into each other; not the legal 0.3048.</summary>
    public const float METERS_PER_FOOT = 0.30487806f;
    public const float ONE_ATA_IN_MBAR = 1013.25f;
    public const float BAR_PER_PSI = 0.0689476f;
    public const float PSI_PER_BAR = 14.5038f;
    public const float LITRES_PER_CUFT = 28.3168f;
    public const float KELVIN_SHIFT = 273.15f;
    public const float POUNDS_PER_KG = 2.2f;

    public static float ToMeters(float value, SettingDefinitions.LengthUnits unitSystem)
        => unitSystem == SettingDefinitions.LengthUnits.Imperial ? FeetToMeters(value) : value;

    public static float FromMeters(float numberValue, SettingDefinitions.LengthUnits unitSystem)
        => unitSystem == SettingDefinitions.LengthUnits.Imperial ? MetersToFeet(numberValue) : numberValue;

    public static float MetersToFeet(float meters) => meters * FEET_PER_METER;

    public static float FeetToMeters(float feet) => feet * METERS_PER_FOOT;

    /// <summary>Units as dive headers hold them: 0 metric, 1 imperial. An unknown destination gives 0.</summary>
    public static float ConvertDepth(float value, int sourceUnits, int destinationUnits)
    {
        if (sourceUnits == destinationUnits) return value;
        return destinationUnits switch
        {
            0 => FeetToMeters(value),
            1 => MetersToFeet(value),
            _ => 0,
        };
    }

    public static float Convert_pressure_mBars_to_depth_m_f(float gauge_pressure_mBars, float surface_pressure_mBars, float waterDensity_kg_per_m3)
        => Convert_absolute_pressure_mBars_to_depth_m_f(gauge_pressure_mBars - surface_pressure_mBars, waterDensity_kg_per_m3);

    /// <summary>The depth of a pressure from which the surface pressure is already taken off.</summary>
    public static float Convert_absolute_pressure_mBars_to_depth_m_f(float absolute_pressure_mBars, float waterDensity_kg_per_m3)
        => absolute_pressure_mBars * PASCALS_PER_MBAR / (waterDensity_kg_per_m3 * ACCEL_DUE_TO_GRAVITY);

    public static float Convert_depth_m_to_pressure_mBars(float meters, float surface_pressure_mBars, float waterDensity_kg_per_m3)
        => meters * ACCEL_DUE_TO_GRAVITY * waterDensity_kg_per_m3 / PASCALS_PER_MBAR + surface_pressure_mBars;

    public static float ConvertTemperature(float value, SettingDefinitions.TemperatureUnits sourceUnits, SettingDefinitions.TemperatureUnits destinationUnits)
        => (sourceUnits, destinationUnits) switch
        {
            (SettingDefinitions.TemperatureUnits.Celcius, SettingDefinitions.TemperatureUnits.Fahrenheit) => PreciseRound(value * 1.8f + 32f, 2),
            (SettingDefinitions.TemperatureUnits.Fahrenheit, SettingDefinitions.TemperatureUnits.Celcius) => PreciseRound((value - 32f) / 1.8f, 2),
            _ => value,
        };

    public static float CelsiusToFahrenheit(float celsius) => PreciseRound(celsius * 1.8f + 32f, 5);

    public static float FahrenheitToCelsius(float fahrenheit) => PreciseRound((fahrenheit - 32f) * 0.5555556f, 5);

    public static float CelsiusToKelvin(float temp) => temp + KELVIN_SHIFT;

    public static float KelvinToCelcius(float temp) => temp - KELVIN_SHIFT;

    public static float ConvertTankUnits(float valuePSI, SettingDefinitions.TankUnits tankUnits)
        => tankUnits == SettingDefinitions.TankUnits.Bar ? PreciseRound(valuePSI * BAR_PER_PSI, 2) : valuePSI;

    public static float ConvertTankUnitsToPSIFromSource(float value, SettingDefinitions.TankUnits sourceUnits)
        => sourceUnits == SettingDefinitions.TankUnits.PSI ? value : BarToPsi(value);

    public static float BarToPsi(float value) => PreciseRound(value / BAR_PER_PSI, 2);

    /// <summary>Reads a stored tank pressure, which is written in the invariant culture.</summary>
    public static bool ConvertUserGasStringToValue(string? userPressureString, out float tankPressure)
        => float.TryParse(userPressureString, NumberStyles.Any, CultureInfo.InvariantCulture, out tankPressure);

    /// <summary>What the diver typed, in psi with two decimals as it is stored; empty when it is no number.</summary>
    public static string ConvertUserGasInput_ToCultureInvariantPsiStringForStorage(
        string? userPressureString, SettingDefinitions.TankUnits sourceUnits, CultureInfo currentCulture)
        => float.TryParse(userPressureString, NumberStyles.Any, currentCulture, out var pressure)
            ? ConvertTankUnitsToPSIFromSource(pressure, sourceUnits).ToString("F2", CultureInfo.InvariantCulture)
            : "";

    public static float PsiToPascal(float pressure) => pressure * PASCALS_PER_PSI;

    /// <summary>Whole psi. What no integer can hold becomes the smallest one, which readers take as no pressure.</summary>
    public static int PascalToPsi(float pascal)
        => Math.Round((double)(pascal / PASCALS_PER_PSI)) is >= int.MinValue and <= int.MaxValue and var psi ? (int)psi : int.MinValue;

    public static float mBarToPascal(float mBar) => mBar * PASCALS_PER_MBAR;

    public static float KgToPounds(float weightInKg) => weightInKg * POUNDS_PER_KG;

    public static float PoundsToKg(float weightInPounds) => weightInPounds / POUNDS_PER_KG;

    public static float LitersToCuft(float volumeInLiters) => volumeInLiters / LITRES_PER_CUFT;

    public static float CuftToLiters(float volumeInCuft) => volumeInCuft * LITRES_PER_CUFT;

    public static float SecondsToMinutes(float value) => value / 60f;

    public static float MinutesToSeconds(float value) => value * 60f;

    public static float SecondsToHours(float value) => value / 3600f;

    public static float HoursToSeconds(float value) => value * 3600f;

    public static float MsToSeconds(float ms) => ms / 1000f;

    public static float MsToSeconds(int ms) => MsToSeconds((float)ms);

    public static float SecondsToMs(float seconds) => seconds * 1000f;

    /// <summary>Rounds half to even in single precision; a negative <paramref name="precision"/> leaves the number as it is.</summary>
    public static float PreciseRound(float num, int precision)
    {
        if (precision < 0) return num;
        var scale = (float)Math.Pow(10, precision);
        return MathF.Round(num * scale) / scale;
    }

    public static float Round2DecimalPlaces(float number) => (float)(Math.Round(number * 100d) / 100d);
}
