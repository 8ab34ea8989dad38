/*
 * Assembles the dive element from the header, the typed details and the interpreted log data,
 * around waypoints that are already made. CreateDive passes the gas exporter on to the tank data,
 * which may register further mixes there. Values go out in the units of the format, and one that
 * is unknown or unreadable becomes null instead of 0, so that readers do not take it for a
 * measurement.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Uddf;

/// <summary>The dive itself: what was known before and after it, and its tanks.</summary>
internal static class UDDFProfileDataExporter
{
    /// <summary>
    /// A surface time that fills the 16 bits, 65535, is written as an infinite interval and not as
    /// a number of minutes.
    /// </summary>
    private const int EndlessSurfaceTime = ushort.MaxValue;

    /// <param name="links">The ids that the dive refers to.</param>
    public static diveType CreateDive(DiveLog dive, IReadOnlyList<waypointType> samples, UDDFDiveGasesExporter gases, UddfIds ids, IEnumerable<string> links) => new()
    {
        id = ids.Dive,
        applicationdata = new(),
        informationbeforedive = GetPreDiveInfo(dive, ids, links),
        tankdata = UDDFTankDataExporter.GetTankDataForDive(dive.DiveLogDetails, gases),
        samples = samples,
        informationafterdive = GetPostDiveInfo(dive),
    };

    /// <summary>
    /// Surface time is in minutes and goes out as seconds: 90 gives "5400". An empty dive number
    /// and a surface pressure of 0 count as unknown. The dive computer is linked under the
    /// equipment used, apart from the links of the dive itself.
    /// </summary>
    private static informationbeforediveType GetPreDiveInfo(DiveLog dive, UddfIds ids, IEnumerable<string> links) => new()
    {
        link = [.. links.Select(LinkTo)],
        divenumber = DiveLogMetaDataResolver.GetDiveNumber(dive) is { Length: > 0 } number ? number : null,
        // The time on the diver's clock. Written as UTC, every reader would shift it.
        datetime = DateTime.SpecifyKind(dive.DiveLogDetails.DiveDate.RemoveMs(), DateTimeKind.Unspecified),
        airtemperature = GetAirTemperature(dive.DiveLogDetails.AirTemperature.Value),
        surfaceintervalbeforedive = dive.DiveLogHeader.SurfaceTime >= EndlessSurfaceTime
            ? new() { infinity = "" }
            : new() { passedtime = (dive.DiveLogHeader.SurfaceTime * 60).ToString(CultureInfo.InvariantCulture) },
        equipmentused = new() { leadquantity = GetLead(dive.DiveLogDetails.Weight.Value), link = [LinkTo(ids.Computer)] },
        surfacepressure = dive.DiveLogHeader.SurfacePressure == 0 ? null : UnitConverter.mBarToPascal(dive.DiveLogHeader.SurfacePressure),
    };

    /// <summary>
    /// Empty visibility and symptoms leave out their elements, and each blank note drops out of the
    /// list, while the observations are written for every dive. The average depth is dropped when
    /// it is float.MinValue, not a number or infinite; otherwise it is converted like the greatest
    /// depth.
    /// </summary>
    private static informationafterdiveType GetPostDiveInfo(DiveLog dive)
    {
        var details = dive.DiveLogDetails;
        var average = dive.InterpretedLogData.AverageDepth;
        return new()
        {
            lowesttemperature = GetLowestTemperature(dive),
            greatestdepth = ToMetres(dive, ToldValues.GreatestDepth(dive)),
            visibility = details.Visibility.Value is { Length: > 0 } visibility ? visibility : null,
            notes =
            [
                .. Note(UDDFNoteKeys.UDDFSummaryKey, details.Notes),
                .. Note(UDDFNoteKeys.UDDFEnvironmentKey, details.EnvironmentNotes),
                .. Note(UDDFNoteKeys.UDDFGasKey, details.GasNotes),
                .. Note(UDDFNoteKeys.UDDFGearKey, details.GearNotes),
                .. Note(UDDFNoteKeys.UDDFIssuesKey, details.IssueNotes),
                .. Note(UDDFNoteKeys.UDDFAveloKey, details.AveloNotes),
            ],
            anysymptoms = details.Symptoms.Value is { Length: > 0 } symptoms ? new() { notes = [symptoms] } : null,
            diveduration = ToldValues.Duration(dive),
            observations = new() { notes = GetDiveModeAsObservation(dive.DiveLogHeader) },
            averagedepth = ToMetres(dive, average > float.MinValue && float.IsFinite(average) ? average : null),
        };
    }

    /// <summary>A freedive gets no note of its mode, as older installations would then take its depths for pressures.</summary>
    private static string[] GetDiveModeAsObservation(DiveLogHeader header)
    {
        // Written for freedives too. A sub mode of 2 gives "-CorvaneOCRecSubModeType:2-", with a
        // dash on both sides to bound the number.
        var subMode = string.Create(CultureInfo.InvariantCulture, $"-{UDDFNoteKeys.UDDFCorvaneOCRecSubModeKey}{header.OCRecSubMode}-");
        return header.Mode == DiveLogModeUtils.MODE_FREEDIVE
            ? [subMode]
            : [string.Create(CultureInfo.InvariantCulture, $"-{UDDFNoteKeys.UDDFCorvaneDiveModeKey}{header.Mode}-"), subMode];
    }

    /// <summary>Kilograms. Divers write it in their own unit; none when their text is no number.</summary>
    private static float? GetLead(string? text)
        => UddfNumbers.ReadTyped(text) is >= 0 and var weight ? Settings.WeightUnit == 0 ? weight : UnitConverter.PoundsToKg(weight) : null;

    /// <summary>Kelvin. Divers write it in their own unit.</summary>
    private static float? GetAirTemperature(string? text) => UddfNumbers.ReadTyped(text) is { } degrees
        ? UnitConverter.CelsiusToKelvin(UnitConverter.ConvertTemperature(degrees, Settings.TemperatureUnit, SettingDefinitions.TemperatureUnits.Celcius))
        : null;

    /// <summary>Kelvin.</summary>
    private static float? GetLowestTemperature(DiveLog dive)
    {
        // The lowest temperature is in the log's own unit, which follows the depth unit, so
        // isMetric decides both the range check and the conversion.
        var (lowest, isMetric) = (dive.InterpretedLogData.MinTemp, DiveLogDepthUtil.DepthUnitsAreMetric(dive));
        if (!DiveLogDepthUtil.IsUnitKnown(dive) || !DiveLogEnvironmentUtils.TemperatureIsWithinSensorRange(lowest, isMetric)) return null;
        // 50 °F becomes 10 °C and then 283.15 K.
        return UnitConverter.CelsiusToKelvin(isMetric ? lowest : UnitConverter.FahrenheitToCelsius(lowest));
    }

    /// <summary>
    /// Null passes through, and without a known unit there is no depth, since the number could be
    /// feet or metres. Fractions are kept, unlike in the stops of the waypoints: 100 ft gives
    /// 30.48.
    /// </summary>
    private static float? ToMetres(DiveLog dive, float? depth) => depth is { } known && DiveLogDepthUtil.IsUnitKnown(dive)
        ? UnitConverter.ConvertDepth(known, dive.DiveLogHeader.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC)
        : null;

    /// <summary>None without a text: other programs would show the key alone.</summary>
    private static IEnumerable<string> Note(string key, XMLNode text) => string.IsNullOrWhiteSpace(text.Value) ? [] : [$"{key} {text.Value} \n"];

    private static linkType LinkTo(string id) => new() { @ref = id };
}
