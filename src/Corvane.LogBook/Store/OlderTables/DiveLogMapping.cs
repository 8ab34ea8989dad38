/*
 * Converts between a DiveLog and the flat dive_logs row in two stages. Summaries copies the
 * columns that lead to a member by prefix or mark, and separate assignments then handle those that
 * are shared, scaled or derived. These must come after the copy, since they overwrite its results
 * or build on them. Fill does the writing for both kinds of summary row, and ToDiveLog does the
 * reading.
 */
using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Turns dives into the rows of the older tables and back.</summary>
internal static partial class DiveLogMapping
{
    private const int SampleRateMsOfOldRows = 10_000;
    private const int FirstVersionWithPlainSerial = 10;

    private static readonly (string Prefix, string Part)[] Prefixes =
    [
        ("Header", nameof(DiveLog.DiveLogHeader)), ("start", nameof(DiveLog.DiveLogHeader)),
        ("Footer", nameof(DiveLog.DiveLogFooter)), ("end", nameof(DiveLog.DiveLogFooter)),
    ];

    /// <summary>
    /// HeaderMode, for example, becomes DiveLogHeader.Mode. A column with no known prefix gives an
    /// empty path, which finds no member, so the map skips it.
    /// </summary>
    private static readonly RowMap<dive_logs, DiveLog> Summaries = new(column =>
        Prefixes.Where(known => column.StartsWith(known.Prefix, StringComparison.Ordinal))
            .Select(known => $"{known.Part}.{column[known.Prefix.Length..]}").FirstOrDefault(""));

    public static dive_logs ToDBLogs(DiveLog dive) => Fill(new dive_logs(), dive);

    /// <summary>The dive without samples and details.</summary>
    public static DiveLog ToDiveLog(dive_logs row)
    {
        // The parts must exist before Read, which assigns to their members. The dive keeps these
        // same objects, so the later assignments reach it.
        var (header, footer, finalLog) = (new DiveLogHeader(), new DiveLogFooter(), new FinalLog());
        var dive = new DiveLog { DiveLogHeader = header, DiveLogFooter = footer, FinalLog = finalLog, DbVersion = (uint)row.dbVersion };
        Summaries.Read(row, dive);

        // The columns that header and footer share.
        (header.GradientFactorLow, header.GradientFactorHigh) = (row.gfMin, row.gfMax);
        (footer.DecoModel, footer.SensorDisplay) = (row.decoModel, row.sensorDisplay);

        header.TempUnitSystem = decideTempUnitSystem(row.FooterTempUnitSystem, row.imperialUnits);
        header.DiveSampleUnitSystem = header.Mode == DiveLogModeUtils.MODE_FREEDIVE ? DiveLogHeader.DEPTH_UNITS_MILLIBARS : row.imperialUnits;
        if (header.SampleRateMs == 0) header.SampleRateMs = SampleRateMsOfOldRows;
        (header.LowPPO2Setpoint, header.HighPPO2Setpoint) = (row.startLowSetPoint / 100f, row.startHighSetPoint / 100f);
        (footer.LowPPO2Setpoint, footer.HighPPO2Setpoint) = (row.endLowSetPoint / 100f, row.endHighSetPoint / 100f);
        footer.MaxDiveDepth = MaxDepth(row);
        finalLog.ComputerSerialNum = GetPreferedSerialNumber(row);
        if (row.product <= 0 && row.computerSoftwareVersion <= 0) finalLog.Product = FinalLog.UNKNOWN_PRODUCT;
        // Callers get the resolver's answer, so further changes to the dive belong before this
        // line.
        return DiveLogMetaDataResolver.EnsureDiveTimeIsInSeconds(dive);
    }

    public static uint GetPreferedSerialNumber(dive_logs row)
    {
        if (row.startComputerSerialNumber <= 0) return (uint)row.computerSerial;
        var serial = (uint)row.startComputerSerialNumber;
        // With log version 9 this product's serial number is reversed, with 10 it is taken as it
        // stands.
        return row is { product: FinalLog.HESSIK_PRODUCT, logVersion: < FirstVersionWithPlainSerial } ? DiveLogSerialNumberUtil.ReverseSerial(serial) : serial;
    }

    /// <summary>Older dive computers leave the unit of temperatures to the unit of depths.</summary>
    public static int decideTempUnitSystem(int tempUnitSystem, int depthUnitSystem)
        => tempUnitSystem >= DiveLogHeader.TEMP_UNITS_CELSIUS ? tempUnitSystem
            : depthUnitSystem == DiveLogHeader.DEPTH_UNITS_METRIC ? DiveLogHeader.TEMP_UNITS_CELSIUS : DiveLogHeader.TEMP_UNITS_FAHRENHEIT;

    /// <summary>
    /// Header, footer and final record must not be null, since the compiled copy follows them
    /// unchecked. T keeps the caller's row type, while Summaries fills only the columns of
    /// dive_logs.
    /// </summary>
    private static T Fill<T>(T row, DiveLog dive)
        where T : dive_logs
    {
        var (header, footer) = (dive.DiveLogHeader, dive.DiveLogFooter);
        Summaries.Write(dive, row);

        row.diveId = DiveLogSerialNumberUtil.GetDiveID(dive);
        row.PrimaryKey = DiveLogSerialNumberUtil.GetPrimaryKey(dive);
        row.computerSerial = (int)DiveLogSerialNumberUtil.GetSerialNumber(dive);
        row.dbVersion = (int)dive.DbVersion;
        // Replaces the final record's version that the copy just wrote, so that all three columns
        // agree.
        row.logVersion = row.startLogVersion = row.endLogVersion = DiveLogMetaDataResolver.GetLogVersion(dive);
        row.startDate = header.Timestamp.ToString(CultureInfo.InvariantCulture);
        row.endDate = footer.Timestamp.ToString(CultureInfo.InvariantCulture);
        // Not a duration, in spite of its name.
        row.maxTime = (int)footer.Timestamp;
        row.maxDepth = (int)footer.MaxDiveDepth;
        row.FooterTempUnitSystem = decideTempUnitSystem(header.TempUnitSystem, header.DepthUnitSystem);
        (row.startLowSetPoint, row.startHighSetPoint) = (ToHundredths(header.LowPPO2Setpoint), ToHundredths(header.HighPPO2Setpoint));
        (row.endLowSetPoint, row.endHighSetPoint) = (ToHundredths(footer.LowPPO2Setpoint), ToHundredths(footer.HighPPO2Setpoint));
        return row;
    }

    /// <summary>
    /// A row without a fractional depth has 0 there: 0 and 42 give 42, while 42.5 and 42 give 42.5.
    /// </summary>
    private static float MaxDepth(dive_logs row) => row.maxDepthFloat > 0 ? row.maxDepthFloat : row.maxDepth;

    /// <summary>
    /// Cuts off what is below a hundredth: 0.756 gives 75.
    /// </summary>
    private static int ToHundredths(double bar) => (int)(bar * 100);
}
