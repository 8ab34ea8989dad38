/*
 * Turns dives into comma-separated text from two tables of columns, each pairing a label with a
 * function that reads the value. ConvertToCsvString writes one dive with its samples, and
 * ToSummaryCsvString one row that fits under CsvLogHeaderRow. Labels and values come from the same
 * table in the same order, which keeps them aligned. All values end in Field, which makes them
 * text that cannot break a row, and LogRow then blanks zeros of dives that were not recorded.
 * There is no changing state, so calls need no order.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using Corvane.Dives;

namespace Corvane.LogBook.Exchange;

/// <summary>
/// Dives as comma-separated text: a row for each dive, and one for each sample. Depths are in the dive's own unit. No field is quoted,
/// and what the dive doesn't tell is an empty one.
/// </summary>
internal static partial class DiveLogToCsv
{
    /// <summary>
    /// Has no obligatory digit: 3.70 gives "3.7", 0.5 gives ".5", and 0 gives an empty field.
    /// </summary>
    private const string BatteryFormat = "##.###";

    /// <summary>Columns without a value for a dive that was planned with the DCIEM tables.</summary>
    private static readonly string[] GradientFactors = ["GF Minimum", "GF Maximum"];

    /// <summary>
    /// The order here is the order of the fields in both kinds of file. The initializer reads
    /// GradientFactors, and that of CsvLogHeaderRow reads this table; static initializers run from
    /// top to bottom, so the three must keep their sequence. A function that returns null leaves
    /// its field empty but keeps its place.
    /// </summary>
    private static readonly (string Label, Func<DiveLog, object?> Value)[] LogColumns =
    [
        ("Dive Number", DiveLogMetaDataResolver.GetDiveNumber),
        (GradientFactors[0], dive => dive.DiveLogHeader.GradientFactorLow),
        (GradientFactors[1], dive => dive.DiveLogHeader.GradientFactorHigh),
        ("Surface Interval (min)", dive => dive.DiveLogHeader.SurfaceTime),
        ("Imperial Units", dive => !DiveLogDepthUtil.DepthUnitsAreMetric(dive)),
        ("Start Battery Voltage", dive => dive.DiveLogHeader.InternalBatteryVoltage),
        ("Start CNS %", dive => new ToldValues(dive, []).StartCns),
        ("Start Date", dive => dive.DiveLogDetails.DiveDate),
        ("Start External O2 Sensor Status", dive => ToldValues.Setting(dive, dive.DiveLogHeader.O2Sensor1Status)),
        ("Start Low Set Point", dive => ToldValues.Setting(dive, dive.DiveLogHeader.LowPPO2Setpoint)),
        ("Start High Set Point", dive => ToldValues.Setting(dive, dive.DiveLogHeader.HighPPO2Setpoint)),
        ("Computer Firmware Version", dive => ExportedText.Hexadecimal(dive.DiveLogHeader.FirmwareVersion)),
        ("Max Depth", dive => ToldValues.GreatestDepth(dive)),
        ("Max Time", dive => ToldValues.Duration(dive)),
        ("Error History", _ => ""),
        ("End Battery Voltage", dive => dive.DiveLogFooter.InternalBatteryVoltage),
        ("End CNS", dive => new ToldValues(dive, []).EndCns),
        ("End Date", dive => DiveLogMetaDataResolver.GetEnd(dive)),
        ("End External O2 Sensor Status", dive => ToldValues.Setting(dive, dive.DiveLogFooter.O2Sensor1Status)),
        ("End Low Set Point", dive => ToldValues.Setting(dive, dive.DiveLogFooter.LowPPO2Setpoint)),
        ("End High Set Point", dive => ToldValues.Setting(dive, dive.DiveLogFooter.HighPPO2Setpoint)),
        ("Computer Serial Number", dive => ExportedText.Hexadecimal(DiveLogSerialNumberUtil.GetSerialNumber(dive))),
        ("Computer Firmware Version", dive => ExportedText.Hexadecimal(dive.DiveLogHeader.FirmwareVersion)),
        ("Computer Model", dive => ToldValues.Setting(dive, dive.FinalLog.ComputerModel)),
        ("Log Version", dive => DiveLogMetaDataResolver.GetLogVersion(dive)),
        ("Deco Model", dive => DecoModelUtil.DecoModelString(dive.DiveLogHeader.DecoModel)),
        ("VPM-B Conservatism", DecoModelUtil.GetConservatismString),
        ("Start Surface Pressure", dive => dive.DiveLogHeader.SurfacePressure),
        ("End Surface Pressure", dive => ToldValues.Setting(dive, dive.DiveLogFooter.SurfacePressure)),
        ("Product", dive => DiveLogProductUtil.FriendlyProductName(dive.FinalLog)),
    ];

    /// <summary>
    /// Null gives an empty field, so a stop depth or stop time is blank, not 0, when the dive has
    /// no decompression. The tank pressures are asked for without the unit preference, because
    /// their labels promise PSI whatever the diver has chosen.
    /// </summary>
    private static readonly (string Label, Func<Moment, object?> Value)[] SampleColumns =
    [
        ("Time (sec)", at => at.Sample.TimeSinceStartInSeconds),
        ("Depth", at => ExportedText.DepthOf(at.Dive, at.Sample)),
        ("First Stop Depth", at => at.Told.HasDecompression ? at.Sample.NextStopDepth : null),
        ("Time To Surface (min)", at => at.Told.TimeToSurface(at.Sample)),
        ("Average PPO2", at => ToldValues.AveragePPO2(at.Sample)),
        ("Fraction O2", at => at.Sample.FractionO2),
        ("Fraction He", at => at.Sample.FractionHe),
        ("First Stop Time", at => at.Told.HasDecompression ? at.Sample.NextStopTime : null),
        ("Current NDL", at => at.Told.NoDecoLimit(at.Sample)),
        ("Current Circuit Mode", at => at.Sample.CircuitMode),
        ("Current CCR Mode", at => at.Sample.CcrMode),
        ("Water Temp", at => DiveLogEnvironmentUtils.GetWaterTemperature(at.Dive, at.Sample)),
        ("Gas Switch Needed", at => at.Sample.GasSwitchNeeded),
        ("External PPO2", at => at.Sample.ExternalPPO2 == 1),
        ("Set Point Type", at => at.Sample.SetPointType),
        ("Circuit Switch Type", at => at.Sample.CircuitSwitchType),
        ("External O2 Sensor 1 (mV)", at => at.Told.Millivolts(at.Sample).Sensor1),
        ("External O2 Sensor 2 (mV)", at => at.Told.Millivolts(at.Sample).Sensor2),
        ("External O2 Sensor 3 (mV)", at => at.Told.Millivolts(at.Sample).Sensor3),
        ("Battery Voltage", at => at.Sample.BatteryVoltage.ToString(BatteryFormat, CultureInfo.InvariantCulture)),
        ("Tank 1 pressure (PSI)", at => DiveLogGasMessageRetriever.Get_Tank0_Message(at.Sample, applyUnitPref: false)),
        ("Tank 2 pressure (PSI)", at => DiveLogGasMessageRetriever.Get_Tank1_Message(at.Sample, applyUnitPref: false)),
        ("Tank 3 pressure (PSI)", at => DiveLogGasMessageRetriever.Get_Tank2_Message(at.Sample, applyUnitPref: false)),
        ("Tank 4 pressure (PSI)", at => DiveLogGasMessageRetriever.Get_Tank3_Message(at.Sample, applyUnitPref: false)),
        ("Gas Time Remaining", at => at.Told.GasTimeRemaining(at.Sample) is null ? null : DiveLogGasMessageRetriever.Get_GasTime_Message(at.Sample)),
        ("SAC Rate (2 minute avg)", at => DiveLogGasMessageRetriever.Get_SAC_Message(at.Sample, applyUnitPref: false)),
        ("Ascent Rate", at => at.Told.AscentRate(at.Sample)),
        ("Safe Ascent Depth", at => at.Told.SafeAscentDepth(at.Sample)),
        ("CO2mbar", at => at.Co2),
    ];

    /// <summary>The labels above the rows of <see cref="ToSummaryCsvString"/>.</summary>
    public static string CsvLogHeaderRow { get; } = string.Join(',', LogColumns.Select(column => column.Label));

    /// <summary>One dive with its profile: two rows about the dive, then a row of labels and the samples.</summary>
    public static string ConvertToCsvString(DiveLog dive)
    {
        // Here the gradient factors vanish with their labels, so a DCIEM dive has 28 columns
        // instead of 30. The summary can't do that, as its dives share one label row; it leaves
        // the two fields empty.
        var columns = HasGradientFactors(dive) ? LogColumns : [.. LogColumns.Where(column => !GradientFactors.Contains(column.Label))];
        // Rows are made only when they are joined below, so samples beyond the expected number are
        // never formatted.
        var samples = SampleRows(dive).Take(DiveLogSampleTrimmer.GetExpectedNumberOfDiveSamples(dive, dive.DiveLogSamples));
        // The line breaks within the literal are those of the source file, while the samples are
        // joined with the platform's. Making them all alike at the end can't alter a text field,
        // since Field has already replaced the breaks in it.
        return $"""
            {string.Join(',', columns.Select(column => column.Label))}
            {LogRow(columns, dive)}
            {string.Join(',', SampleColumns.Select(column => column.Label))}
            {string.Join(Environment.NewLine, samples)}
            """.ReplaceLineEndings();
    }

    /// <summary>One dive in one row, with a field for every label.</summary>
    public static string ToSummaryCsvString(DiveLog dive) => HasGradientFactors(dive)
        ? LogRow(LogColumns, dive)
        : LogRow([.. LogColumns.Select(column => GradientFactors.Contains(column.Label) ? (column.Label, _ => "") : column)], dive);

    /// <summary>
    /// DCIEM is the one exception: any other model, even an unknown value, counts as having
    /// gradient factors.
    /// </summary>
    private static bool HasGradientFactors(DiveLog dive) => dive.DiveLogHeader.DecoModel != DiveLogHeader.DECO_MODEL_DCIEM;

    private static IEnumerable<string> SampleRows(DiveLog dive)
    {
        // Made once from the whole profile, also from samples that the caller cuts off later, and
        // shared by all rows.
        var told = new ToldValues(dive, dive.DiveLogSamples);
        return GasUtil.WithCo2(dive, dive.DiveLogSamples).Select(at => Row(SampleColumns, new(dive, told, at.Sample, at.Co2)));
    }

    /// <summary>The settings of a dive computer are 0 in a dive that has none.</summary>
    private static string LogRow((string Label, Func<DiveLog, object?> Value)[] columns, DiveLog dive)
        => string.Join(',', columns.Select(column => Field(column.Value(dive))).Select(field => field == "0" && !ToldValues.IsRecorded(dive) ? "" : field));

    /// <summary>
    /// Unlike LogRow, this keeps a 0, which is a real reading in a sample.
    /// </summary>
    private static string Row<T>((string Label, Func<T, object?> Value)[] columns, T of) => string.Join(',', columns.Select(column => Field(column.Value(of))));

    /// <summary>
    /// Separators go first, then Harmless judges the result. So "Reef, 5" becomes "Reef. 5", "=A1"
    /// becomes "'=A1", and "-3,5" becomes "-3.5", which is a number and gets no apostrophe. Values
    /// that are not text skip both steps; the invariant culture gives them a decimal point, as a
    /// decimal comma would split the field. Null becomes an empty text.
    /// </summary>
    private static string Field(object? value) => value switch
    {
        string text => Harmless(Separators().Replace(text, " ").Replace(',', '.').Replace(';', '.').Replace('"', '\'')),
        DateTime date => ExportedText.DateAndTime(date),
        _ => Convert.ToString(value, CultureInfo.InvariantCulture)!,
    };

    /// <summary>A spreadsheet would calculate what begins like a formula, and may open files and pages for it.</summary>
    private static string Harmless(string text)
        => text.TrimStart() is ['=' or '+' or '-' or '@', ..] && text.Any(char.IsLetterOrDigit) && !float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out _) ? "'" + text : text;

    /// <summary>
    /// The pair comes first, so that a Windows line break turns into one space and not two. U+2028
    /// and U+2029 are named because they break lines but are not control characters.
    /// </summary>
    [GeneratedRegex(@"\r\n|[\p{Cc}\u2028\u2029]")]
    private static partial Regex Separators();

    /// <summary>A sample with the last carbon dioxide reading before it.</summary>
    private sealed record Moment(DiveLog Dive, ToldValues Told, DiveLogSample Sample, float? Co2);
}
