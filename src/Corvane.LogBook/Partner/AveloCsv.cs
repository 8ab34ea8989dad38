using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Partner;

/// <summary>
/// Writes the profile of a dive with the partner's system as comma-separated text, in the form that the partner reads. Codes in
/// place of a buoyancy or a share of gas are written as they were recorded.
/// </summary>
internal static class AveloCsv
{
    private const string Labels =
        "Time (s),Depth (m),Pressure (bar),Ambient Temp (K),Air Remaining (%),SAC Rate (L/min),Bladder Volume (L),Buoyancy (g),Action,Air Temp (K),"
        + "Wet Suit (kg),Body Weight (kg),Added Weight (kg),Bladder Volume (L)";

    public static string ConvertToAveloCsvString(DiveLog dive)
    {
        string[] rows = [.. dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Select(sample => GetSampleRow(dive, sample))];
        // What is said of the whole dive stands in its first row.
        return rows is [var first, .. var others]
            ? $"{Labels}\n{first},{GetHeaderRow(dive.DiveLogHeader)}\n{string.Join('\n', others)}".ReplaceLineEndings()
            : Labels + Environment.NewLine;
    }

    private static string GetSampleRow(DiveLog dive, DiveLogSample sample)
    {
        var kelvin = GetKelvin(dive, sample);
        return Join(
            sample.TimeSinceStartInSeconds,
            UnitConverter.ConvertDepth(sample.Depth, dive.DiveLogHeader.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC),
            UnitConverter.ConvertTankUnits(sample.WAISensor0Pressure, SettingDefinitions.TankUnits.Bar),
            kelvin,
            sample.AveloGasPercentRemaining,
            AveloUtil.GetInterpretedRMVValue(sample.AveloRMV),
            dive.DiveLogHeader.AveloTankSize,
            sample.AveloBuoyancyGrams,
            AveloUtil.AveloPumpstatusToString(sample.AveloPumpingStatus).ToUpperInvariant(),
            kelvin);
    }

    private static string GetHeaderRow(DiveLogHeader header)
        => Join(header.AveloExposureSuitBuoyancy, header.AveloBodyWeight, header.AveloAdditionalWeight, header.AveloTankSize);

    /// <summary>The water temperature, cut to whole degrees Celsius before; none where there was no reading.</summary>
    private static float? GetKelvin(DiveLog dive, DiveLogSample sample) => DiveLogEnvironmentUtils.GetWaterTemperature(dive, sample) is { } degrees
        ? UnitConverter.CelsiusToKelvin((int)UnitConverter.ConvertTemperature(
            degrees, Settings.ToTemperatureUnits(dive.DiveLogHeader.DepthUnitSystem), SettingDefinitions.TemperatureUnits.Celcius))
        : null;

    private static string Join(params object?[] values) => string.Join(',', values.Select(value => Convert.ToString(value, CultureInfo.InvariantCulture)));
}
