/*
 * Turns one dive into five groups of label and value rows: computer, battery, date and time, dive
 * settings and decompression. Of calls one builder for each group, and each reads the dive anew,
 * since nothing is kept between calls. Labels stay untranslated terms, while values are finished
 * texts that already carry their unit. Version, Volts and Value do the number formatting, and each
 * has its own rule for when a number counts as unknown. An unknown value shows as
 * DetailFigures.NoInfo and keeps its row; only the decompression group leaves rows out, depending
 * on the dive mode.
 */
using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.LocalizeHelper;
using static Corvane.Foundation.UIStandards;

namespace Corvane.LogBook.Details;

/// <summary>A titled group of labelled values. Title and labels are terms, values are display texts.</summary>
public sealed record DetailSection(string Title, IReadOnlyList<DetailRow> Rows);

public sealed record DetailRow(string Label, string Value);

/// <summary>What the dive computer recorded about itself and the settings of a dive.</summary>
public static class ComputerFacts
{
    /// <summary>
    /// Both limits are inclusive: log version 9 or database version 5 still counts as without
    /// brand.
    /// </summary>
    private const int LastLogVersionWithoutBrand = 9;
    private const int LastDbVersionWithoutBrand = 5;

    /// <summary>
    /// The order here is the order of the groups in the result.
    /// </summary>
    public static IReadOnlyList<DetailSection> Of(DiveLog dive) => [Computer(dive), Battery(dive), DateAndTime(dive), Dive(dive), Decompression(dive)];

    private static DetailSection Computer(DiveLog dive)
    {
        var header = dive.DiveLogHeader;
        var logVersion = DiveLogMetaDataResolver.GetLogVersion(dive);
        // Both versions must be past their limit, so log version 12 with database version 5 still
        // gives "--". The same flag guards the computer language below, not only the brand.
        var tellsBrand = logVersion > LastLogVersionWithoutBrand && dive.DbVersion > LastDbVersionWithoutBrand;
        // Model and serial number are escaped before the colour is applied, so that Escape can't
        // touch what the colouring adds. A missing serial number is replaced by "--" before that
        // chain.
        return new DetailSection("dc_bt/computer",
        [
            new("common/model", ApplyValueColour(DisplayText.Escape(DisplayText.Beginning(DiveLogProductUtil.FriendlyProductName(dive.FinalLog))))),
            new("dive_details/serial_number", ApplyValueColour(DisplayText.Escape(DisplayText.Beginning(DiveLogSerialNumberUtil.FindSerialString(dive) ?? DetailFigures.NoInfo)))),
            new("dive_details/controller_oem", ApplyValueColour(tellsBrand ? Oem.FromInt(header.Oem) : DetailFigures.NoInfo)),
            new("dive_details/firmware_version", Version((int)header.FirmwareVersion)),
            new("common/computer_language", ApplyValueColour(tellsBrand ? FirmwareLanguage.FromIntLocalized(header.Language) : DetailFigures.NoInfo)),
            new("dive_computer/label_data_format", ApplyValueColour(dive.InterpretedLogData.DiveLogDataFormat)),
            new("dive_details/log_version", Version(logVersion)),
            new("dive_details/db_version", Version((int)dive.DbVersion)),
        ]);
    }

    /// <summary>
    /// Type 0 means that no battery type is known, so GetBatteryType isn't asked then. The start
    /// voltage comes from the header and the end voltage from the footer.
    /// </summary>
    private static DetailSection Battery(DiveLog dive) => new("dc_bt/battery",
    [
        new("dive_details/battery_type", ApplyValueColour(dive.DiveLogHeader.BatteryType == 0 ? DetailFigures.NoInfo : DiveLogBatteryUtil.GetBatteryType(dive.DiveLogHeader))),
        new("dive_details/bat_start", Volts(dive.DiveLogHeader.InternalBatteryVoltage)),
        new("dive_details/bat_end", Volts(dive.DiveLogFooter.InternalBatteryVoltage)),
    ]);

    /// <summary>
    /// Dividing by 60f rather than 60 keeps part hours: 330 minutes become 5.5 h. Daylight saving
    /// has three outcomes: on, off, and "--" when the dive doesn't tell.
    /// </summary>
    private static DetailSection DateAndTime(DiveLog dive) => new("dive_stats/date_time",
    [
        new("dive_details/timezone_offset", Value(ToldValues.TimeZoneOffsetInMinutes(dive) / 60f, "h")),
        new("dive_details/daylight_savings", ApplyValueColour(
            ToldValues.DaylightSaving(dive) is { } isOn ? Get(isOn ? "common/on" : "common/off") : DetailFigures.NoInfo)),
    ]);

    private static DetailSection Dive(DiveLog dive)
    {
        var header = dive.DiveLogHeader;
        var logVersion = DiveLogMetaDataResolver.GetLogVersion(dive);
        // Several rows need a check before their value means anything. The mode name depends on
        // the log version, so version 0 gives "--". The recorded units need both a known setting
        // and a known depth unit. A surface interval of 0 minutes that counts as known is still
        // passed to the formatter, because only null means unknown.
        return new DetailSection("dive_common/dive",
        [
            new("dive_details/mode", ApplyValueColour(
                logVersion == 0 ? DetailFigures.NoInfo : DiveLogModeUtils.GetModeName(header.DisplayMode, header.OCRecSubMode, logVersion))),
            new("dive_details/sample_rate", header.SampleRateMs <= 0 ? DetailFigures.NoInfo : Value(UnitConverter.MsToSeconds(header.SampleRateMs), "s")),
            new("dive_computer/recorded_units_label", ApplyValueColour(
                ToldValues.Setting(dive, header.DepthUnitSystem) is null || !DiveLogDepthUtil.IsUnitKnown(dive) ? DetailFigures.NoInfo : Get(DiveLogDepthUtil.DepthUnitsAreMetric(dive) ? "settings/metric" : "settings/imperial"))),
            new("dive_computer/salinity_setting_label", ApplyValueColour(DiveLogEnvironmentUtils.GetSalinityString(header.Salinity))),
            new("dive_details/surface_pressure", DetailFigures.SurfacePressure(dive)),
            new("dive_details/surface_interval",
                ToldValues.Setting(dive, header.SurfaceTime) is { } minutes ? UnitFormatter.GetSurfaceIntervalStringInColour(minutes) : ApplyValueColour(DetailFigures.NoInfo)),
        ]);
    }

    /// <summary>
    /// The two CNS rows are always there, and the mode decides about the rest. A freedive adds only
    /// the surface gradient factor, a PPO2 display dive adds only the deco model, and any other
    /// mode adds both and the conservatism, which makes five rows.
    /// </summary>
    private static DetailSection Decompression(DiveLog dive)
    {
        var (header, told) = (dive.DiveLogHeader, new ToldValues(dive, dive.DiveLogSamples));
        var rows = new List<DetailRow>
        {
            new("dive_details/cns_start", Value(told.StartCns, "")),
            new("dive_details/cns_end", Value(told.EndCns, "")),
        };
        if (header.DisplayMode != DiveLogModeUtils.MODE_FREEDIVE)
            rows.Add(new("dive_details/deco_model", ApplyValueColour(DecoModelUtil.DecoModelString(header.DecoModel))));
        if (header.DisplayMode != DiveLogModeUtils.MODE_PPO2_DISPLAY)
            rows.Add(new("dive_details/end_surface_gf", Value(ToldValues.EndGradientFactor(dive), "%")));

        if (header.DisplayMode is not (DiveLogModeUtils.MODE_PPO2_DISPLAY or DiveLogModeUtils.MODE_FREEDIVE))
            rows.Add(new("dive_details/conservatism", DecoModelUtil.GetConservatismString(dive)));
        return new DetailSection("dive_computer/deco", rows);
    }

    /// <summary>Dives of other programs often lack such a number. It is then 0 or less.</summary>
    private static string Version(int number)
        => number > 0 ? ApplyUnitsColour("v") + ApplyValueColour(number.ToString(CultureInfo.InvariantCulture)) : ApplyValueColour(DetailFigures.NoInfo);

    /// <summary>
    /// Zero or less counts as not recorded. Two decimals are always written, so 3.7 reads 3.70,
    /// with the decimal sign of the current culture.
    /// </summary>
    private static string Volts(float volts)
        => volts > 0 ? ApplyValueColour(volts.ToString("0.00", CultureInfo.CurrentCulture)) + ApplyUnitsColour("v") : ApplyValueColour(DetailFigures.NoInfo);

    /// <summary>
    /// Only null is unknown here. Zero is a real value and is shown, unlike in Version and Volts,
    /// so a CNS of 0 reads "0". An empty unit adds nothing behind the number.
    /// </summary>
    private static string Value(float? number, string unit) => number is { } known
        ? ApplyValueColour(known.ToString(CultureInfo.CurrentCulture)) + (unit.Length > 0 ? ApplyUnitsColour(unit) : "")
        : ApplyValueColour(DetailFigures.NoInfo);
}
