/*
 * Builds the DL7 text of one dive in memory: header lines, one line for each sample between ZDP{
 * and ZDP}, and a closing line with the greatest depth and the end time. Values are converted to
 * the units that the ZRH line names, and a value that is unknown leaves its field empty so that
 * the later fields keep their places.
 */
using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// A dive as DAN DL7: a segment in each line, its fields between bars. The line that begins with ZRH names the units: metres,
/// degrees Celsius and bar.
/// </summary>
internal static partial class DL7
{
    /// <summary>These characters separate the fields and their parts, so no text may contain one.</summary>
    private const string Separators = "|^~<>{}";

    public static string ConvertToDL7(DiveLog dive)
    {
        // Keeps the decimal point and the date digits the same whatever language the system uses.
        var culture = CultureInfo.InvariantCulture;
        var number = Clean(DiveLogMetaDataResolver.GetDiveNumber(dive));
        var isUnitKnown = DiveLogDepthUtil.IsUnitKnown(dive);
        var told = new ToldValues(dive, dive.DiveLogSamples);
        // Without a known unit the number cannot be converted, so the field stays empty rather
        // than holding a depth that may be in feet.
        float? maxDepth = isUnitKnown && ToldValues.GreatestDepth(dive) is { } greatest
            ? UnitConverter.ConvertDepth(greatest, dive.DiveLogHeader.DepthUnitSystem, DiveLogHeader.DEPTH_UNITS_METRIC)
            : null;
        var text = new StringBuilder()
            .AppendLine(culture, $"FSH{Separators}|CVRa02^CVC{SystemInformation.ApplicationVersion}^C|ZXU|{MachinePorts.Clock.GetUtcNow():yyyyMMddHHmmss}|")
            .AppendLine(culture, $"ZRH{Separators}|{Clean(DiveLogProductUtil.FriendlyProductName(dive.FinalLog))}|{Clean(dive.DiveLogDetails.SerialNumber)}|MFWG|ThM|C|bar|L|")
            .AppendLine("ZAR{}")
            .AppendLine(culture, $"ZDH|1|{number}|I|Q10S|{dive.DiveLogDetails.DiveDate:yyyyMMddHHmmss}||||||")
            .AppendLine("ZDP{");
        // Samples that carry raw bytes are records kept undecoded, so they get no line.
        foreach (var recorded in dive.DiveLogSamples.Where(sample => sample.RawBytes is null))
        {
            DiveLogSample? converted = isUnitKnown ? DiveLogSampleUnitConverter.ToSIUnits(recorded, dive) : null;
            float? depth = DiveLogDepthUtil.AreSamplesReadable(dive) ? DiveLogDepthUtil.GetDepthInMetres(recorded, dive.DiveLogHeader) : null;
            // The recorded sample decides whether there is a value at all, and the converted one
            // supplies the number. Testing only the converted sample would lose that distinction.
            var ceiling = told.DecoCeiling(recorded) is null ? null : converted?.DecoCeiling;
            var water = DiveLogEnvironmentUtils.GetWaterTemperature(dive, recorded) is null ? null : converted?.WaterTemperature;
            // A null is formatted as nothing, so the count of bars is the same in each line.
            text.AppendLine(culture, $"|{recorded.TimeSinceStartInSeconds / 60}|{depth}|||||{ceiling}|{water}|||||{told.Cns(recorded)}|||");
        }

        return text
            .AppendLine("ZDP}")
            .AppendLine(culture, $"ZDT|1|{number}|{maxDepth}|{DiveLogMetaDataResolver.GetEnd(dive):yyyyMMddHHmmss}|||")
            .ToString();
    }

    /// <summary>
    /// Replaces with a space instead of removing, so that words on both sides stay apart: "a|b"
    /// becomes "a b".
    /// </summary>
    private static string Clean(string text) => Forbidden().Replace(text, " ");

    /// <summary>
    /// The pair \r\n comes first so that it becomes one space, not two. The separators are pasted
    /// into a character class, where the ^ is literal only because it is not first; adding a ] or a
    /// backslash to them would change the pattern.
    /// </summary>
    [GeneratedRegex($@"\r\n|[\p{{Cc}}\u2028\u2029{Separators}]")]
    private static partial Regex Forbidden();
}
