/*
 * Names the water of a dive by its density, and reads water temperatures while leaving out values
 * that a sensor can't have measured.
 */
using System.Globalization;

namespace Corvane.Dives;

public static class DiveLogEnvironmentUtils
{
    private const int LightestEn13319 = 1020;
    /// <summary>
    /// Shared by GetSalinityString and IsSaltWater, so that both agree: 1030 is salt, 1029 is still
    /// "EN13319".
    /// </summary>
    private const int LightestSaltWater = 1030;

    /// <summary>The kind of water by its density in kg/m³.</summary>
    public static string GetSalinityString(int salinity) => salinity switch
    {
        0 => LocalizeHelper.Get("dive_computer/not_applicable_abbreviation"),
        >= LightestSaltWater => "Salt",
        >= LightestEn13319 => "EN13319",
        >= 1000 => "Fresh",
        _ => salinity.ToString(CultureInfo.CurrentCulture),
    };

    public static bool IsSaltWater(int salinity) => salinity >= LightestSaltWater;

    /// <summary>Whole degrees in the dive's unit; none where the sample has no reading.</summary>
    public static int? GetWaterTemperature(DiveLog diveLog, DiveLogSample sample)
    {
        // The correction comes before the range test, which has to judge the signed degrees and
        // not the recorded byte.
        var degrees = CoreParserUtilities.ParsingUtil.CorrectByteForNegativeTemperature(sample.WaterTemperature);
        return TemperatureIsWithinSensorRange(degrees, DiveLogDepthUtil.DepthUnitsAreMetric(diveLog)) ? degrees : null;
    }

    /// <summary>
    /// Both limits are excluded. The lower one needs no choice of unit, as −40 is the same in
    /// Celsius and Fahrenheit; 100 °C equals 212 °F.
    /// </summary>
    public static bool TemperatureIsWithinSensorRange(float temperature, bool isMetric) => temperature > -40 && temperature < (isMetric ? 100 : 212);
}
