/*
 * Turns what a dive recorded into display texts, using the units and time format in Settings at
 * the moment of the call. The public members pick the recorded figure, and the private Depth and
 * Temperature convert it from the unit system named in the dive's header. Without a known unit
 * system both answer NoInfo, as the number could not be converted.
 */
using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Details;

/// <summary>What was recorded about a dive, as display texts in the diver's units. "--" stands for what is not known.</summary>
public static class DetailFigures
{
    public const string NoInfo = "--";

    public static string MaximumDepth(DiveLog dive) => Depth(dive, ToldValues.GreatestDepth(dive));

    /// <summary>
    /// float.MinValue marks an average that was never set; it becomes null, which Depth shows as
    /// "--".
    /// </summary>
    public static string AverageDepth(DiveLog dive) => Depth(dive, dive.InterpretedLogData.AverageDepth is > float.MinValue and var depth ? depth : null);

    public static string DiveTime(DiveLog dive)
        => ToldValues.Duration(dive) is { } seconds ? UnitFormatter.FriendlyTimeFromSecondsWithUIStandards(seconds) : ApplyValueColour(NoInfo);

    public static string StartTime(DiveLog dive) => UnitFormatter.FormatTime(dive.DiveLogDetails.DiveDate, Settings.TimeFormat);

    /// <summary>
    /// The seconds are added to the full date, so a dive that starts at 23:50 and lasts 1800
    /// seconds ends at 00:20.
    /// </summary>
    public static string EndTime(DiveLog dive)
        => ToldValues.Duration(dive) is { } seconds ? UnitFormatter.FormatTime(dive.DiveLogDetails.DiveDate.AddSeconds(seconds), Settings.TimeFormat) : NoInfo;

    public static string LowestTemperature(DiveLog dive) => Temperature(dive, dive.InterpretedLogData.MinTemp);

    public static string HighestTemperature(DiveLog dive) => Temperature(dive, dive.InterpretedLogData.MaxTemp);

    public static string AverageTemperature(DiveLog dive) => Temperature(dive, dive.InterpretedLogData.AverageTemp);

    public static string SurfacePressure(DiveLog dive) => UnitFormatter.GetSurfacePressure(dive.DiveLogHeader.SurfacePressure);

    private static string Depth(DiveLog dive, float? depth)
    {
        if (depth is not { } known || !DiveLogDepthUtil.IsUnitKnown(dive)) return ApplyValueColour(NoInfo);
        // Conversion comes before formatting, so the one decimal is rounded in the diver's unit.
        var number = UnitConverter.ConvertDepth(known, dive.DiveLogHeader.DepthUnitSystem, (int)Settings.LengthUnit);
        return ApplyValueColour(number.ToString("0.0", CultureInfo.CurrentCulture)) + ApplyUnitsColour(SettingDefinitions.FriendlyLengthUnit(Settings.LengthUnit));
    }

    private static string Temperature(DiveLog dive, float recorded)
    {
        // A temperature that was never set is stored as a number far outside the sensor's range.
        if (!DiveLogDepthUtil.IsUnitKnown(dive) || !DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(recorded, DiveLogDepthUtil.DepthUnitsAreMetric(dive))) return NoInfo;
        // The range check above needs the number as recorded, in the dive's own unit, so
        // converting has to wait until after it.
        var number = UnitConverter.ConvertTemperature(recorded, Settings.ToTemperatureUnits(dive.DiveLogHeader.DepthUnitSystem), Settings.TemperatureUnit);
        return UnitConverter.PreciseRound(number, 1).ToString(CultureInfo.CurrentCulture) + " "
            + ApplyUnitsColour(SettingDefinitions.FriendlyTemperatureUnit(Settings.TemperatureUnit));
    }
}
