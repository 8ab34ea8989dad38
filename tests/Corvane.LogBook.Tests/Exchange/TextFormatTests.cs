/*
 * Exports sample dives as comma-separated tables, DL7 and XML, then takes the texts apart to check
 * field counts, escaping, units, dates and unknown values. xUnit makes a new instance for each
 * test, so the constructor sets the German culture and an awkward dive number anew, and Dispose
 * puts the former culture back. Table and Xml turn an export into rows or a document, while DL7
 * text is split inside the tests.
 */
using System.Globalization;
using System.Text;
using System.Xml.Linq;
using System.Xml.Schema;
using Corvane.Dives;
using Corvane.LogBook.Exchange;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Exchange;

/// <summary>Files for other programs, made by a diver whose language has a decimal comma and who numbers dives in an odd way.</summary>
public sealed class TextFormatTests : IDisposable
{
    /// <summary>
    /// Tests pick dives by index, so the order counts: the first come from ReefDives, and the last
    /// is the one from UnderIce.
    /// </summary>
    private static readonly DiveLog[] Dives = [.. SampleDives.ReefDives(), SampleDives.TrimixWreck(), SampleDives.RebreatherWall(), SampleDives.Freedives(),
        SampleDives.SidemountCave(), SampleDives.KelpForest(), SampleDives.PartnerReef(), SampleDives.UnderIce()];

    /// <summary>
    /// Field initializers run before the constructor body, so this holds the culture from before
    /// the switch to German.
    /// </summary>
    private readonly CultureInfo _former = CultureInfo.CurrentCulture;
    private readonly DiveLog[] _dives = [.. Dives.Select(StoredDives.Of)];

    public TextFormatTests()
    {
        CultureInfo.CurrentCulture = new("de-DE");
        // Holds what the formats use themselves: the comma splits a table, the bar splits DL7,
        // angle brackets and the ampersand are XML markup, and U+0001 may not stand in XML 1.0 at
        // all.
        foreach (var dive in _dives) dive.DiveLogDetails.DiveNumber = new("\"12,5|^~<>{}&\r\n\u0001\u2028b 🐟");
        _dives[0].DiveLogHeader.DecoModel = DiveLogHeader.DECO_MODEL_DCIEM;
    }

    public void Dispose() => CultureInfo.CurrentCulture = _former;

    [Fact]
    public void Each_row_of_a_table_has_as_many_fields_as_there_are_labels()
    {
        foreach (var dive in _dives)
        {
            var table = Table(dive);
            // The table of the DCIEM dive lacks two columns, in its labels and its values alike.
            var about = dive == _dives[0] ? 28 : 30;
            Assert.Equal([about, about, 29], table.Take(3).Select(row => row.Length));
            // Samples begin at the fourth row. A line break at the end of the table would add a
            // row of one empty field and fail here.
            Assert.All(table[3..], row => Assert.Equal(29, row.Length));
            // The quote becomes an apostrophe and the comma a point, and the four characters
            // between the ampersand and the b leave three blanks.
            Assert.Equal("'12.5|^~<>{}&   b 🐟", table[1][0].Trim());
            Assert.Equal(30, DiveLogToCsv.ToSummaryCsvString(dive).Split(',').Length);
        }

        // Unlike the table, the summary keeps its 30 columns for the DCIEM dive and leaves the
        // second and third empty.
        Assert.Equal(["", ""], DiveLogToCsv.ToSummaryCsvString(_dives[0]).Split(',')[1..3]);
    }

    /// <summary>
    /// A leading =, + or @ gets an apostrophe, even behind a tab, but a negative number such as
    /// -12.5 stays a number. The semicolon becomes a point, since a program that splits there would
    /// find a formula at the start of a field.
    /// </summary>
    [Theory]
    [InlineData("=HYPERLINK(\"http://a.example\")", "'=HYPERLINK('http://a.example')")]
    [InlineData("\t@SUM(A1)", "' @SUM(A1)")]
    [InlineData("+1-1", "'+1-1")]
    [InlineData("7;=HYPERLINK(A1;B1)", "7.=HYPERLINK(A1.B1)")]
    [InlineData("-12,5", "-12.5")]
    [InlineData("12-5", "12-5")]
    [InlineData("--", "--")]
    public void A_spreadsheet_finds_no_formula_in_a_table(string number, string field)
    {
        _dives[1].DiveLogDetails.DiveNumber = new(number);
        Assert.Equal(field, DiveLogToCsv.ToSummaryCsvString(_dives[1]).Split(',')[0]);
    }

    [Fact]
    public void Each_line_of_DL7_has_the_fields_of_its_segment()
    {
        // Counts the bars in a line by the text before its first bar. Sample lines begin with a
        // bar, hence the empty key; a segment that isn't listed throws and fails the test.
        var bars = new Dictionary<string, int> { ["FSH"] = 5, ["ZRH"] = 9, ["ZAR{}"] = 0, ["ZDH"] = 11, ["ZDP{"] = 0, [""] = 16, ["ZDP}"] = 0, ["ZDT"] = 7 };
        foreach (var dive in _dives)
        {
            // The text ends with a line break, so the split leaves an empty last piece, which is
            // dropped.
            var lines = DL7.ConvertToDL7(dive).Split(Environment.NewLine)[..^1];
            Assert.All(lines, line => Assert.Equal(bars[line.Split('|')[0]], line.Count(character => character == '|')));
            Assert.Equal(dive.DiveLogSamples.Count(sample => sample.RawBytes is null), lines.Count(line => line.StartsWith('|')));
        }
    }

    [Fact]
    public void DL7_has_no_depths_whose_unit_is_not_known()
    {
        var dive = _dives[2];
        dive.DiveLogHeader.DepthUnitSystem = 7;
        var lines = DL7.ConvertToDL7(dive).Split(Environment.NewLine)[..^1];
        // A sample line begins with a bar, so field 0 is empty and the depth is field 2.
        Assert.All(lines.Where(line => line.StartsWith('|')).Select(line => line.Split('|')), fields => Assert.Equal(("", "", ""), (fields[2], fields[7], fields[8])));
        Assert.Equal("", lines[^1].Split('|')[3]);
    }

    [Fact]
    public void The_older_XML_keeps_to_its_schema()
    {
        var schemas = new XmlSchemaSet();
        schemas.Add(null, Path.Combine(Checkout.Root, "tests", "Corvane.LogBook.Tests", "Exchange", "dive.xsd"));
        foreach (var dive in _dives) Xml(dive).Validate(schemas, (_, problem) => Assert.Fail(problem.Message));
        // U+0001 is dropped, but the carriage return survives. A parser turns a bare one into a
        // line feed, so it has to be written as a character reference.
        Assert.Equal("\"12,5|^~<>{}&\r\n\u2028b 🐟", Xml(_dives[0]).Descendants("number").Single().Value);
        Assert.Equal([0, 1], new[] { _dives[0], _dives[1] }.Select(dive => Xml(dive).Descendants("gfMin").Count()));
    }

    /// <summary>Some dives are recorded in feet, and freedives in millibars.</summary>
    [Fact]
    public void Every_profile_reaches_the_depth_of_its_dive()
    {
        foreach (var dive in _dives)
        {
            var deepest = dive.DiveLogFooter.MaxDiveDepth;
            // The table and the older XML keep the recorded unit, while DL7 is in metres: 100 feet
            // would be 30.5 there.
            var metres = DiveLogDepthUtil.DepthUnitsAreMetric(dive) ? deepest : deepest / 3.28f;
            Assert.Equal(deepest, Table(dive)[3..].Max(row => Number(row[1])), 0.5f);
            Assert.Equal(deepest, Xml(dive).Descendants("currentDepth").Max(depth => Number(depth.Value)), 0.5f);
            Assert.Equal(metres, DL7.ConvertToDL7(dive).Split(Environment.NewLine).Where(line => line.StartsWith('|')).Max(line => Number(line.Split('|')[2])), 0.5f);
        }
    }

    [Fact]
    public void A_carbon_dioxide_reading_stands_in_the_rows_after_it_and_the_dives_end_is_the_tables()
    {
        var dive = _dives[^1];
        var samples = dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Take(70).Select((sample, index) => index < 60 ? sample : sample with { Depth = 0 }).ToList();
        // Bytes 10 and 11, 0x7530, make the 30000 that is passed to GetCo2Mbar below. The record
        // goes in behind ten samples, so the first ten rows have no reading yet.
        samples.Insert(10, new() { RawBytes = [0, 29, 0, 0, 0, 0, 0, 0, 0, 0, 0x75, 0x30] });
        (dive.DiveLogSamples, dive.DiveLogFooter.DiveTimeInSeconds, dive.DiveLogHeader.SampleRateMs) = (samples, 600, 10_000);

        var rows = Table(dive)[3..];

        // The raw record gets no row, and of the 70 samples seven are cut off, as the dive time of
        // 600 seconds at ten seconds a sample ends before them.
        Assert.Equal(63, rows.Length);
        Assert.All(rows[..10], row => Assert.Equal("", row[28]));
        var reading = GasUtil.GetCo2Mbar(dive, 30_000, samples[9].Depth).ToString(CultureInfo.InvariantCulture);
        Assert.All(rows[10..], row => Assert.Equal(reading, row[28]));
        Assert.StartsWith("3", reading);
    }

    /// <summary>The older XML has 0 for them, as its readers expect every element.</summary>
    [Fact]
    public void What_a_dive_does_not_tell_is_an_empty_field()
    {
        var dive = _dives[^1];
        dive.FinalLog.Product = FinalLog.UNKNOWN_PRODUCT;
        (dive.DiveLogHeader.CnsPercent, dive.DiveLogFooter.CnsPercent, dive.DiveLogFooter.MaxDiveDepth, dive.DiveLogFooter.DiveTimeInSeconds) = (0, 0, 0, 0);
        dive.DiveLogSamples = [new() { Depth = 9 }, new() { Depth = 9 }];
        (dive.DiveLogHeader.SurfacePressure, dive.DiveLogHeader.LowPPO2Setpoint, dive.DiveLogHeader.InternalBatteryVoltage) = (0, 0, 0);

        var table = Table(dive);
        // Fields are found by label, so columns may move. A label that is missing gives index -1,
        // which throws.
        Assert.All(new[] { "Start CNS %", "End CNS", "Max Depth", "Max Time", "Start Surface Pressure", "Start Low Set Point", "Start Battery Voltage" }, label => Assert.Equal("", table[1][Array.IndexOf(table[0], label)]));
        Assert.All(
            new[]
            {
                "First Stop Depth", "First Stop Time", "Time To Surface (min)", "Average PPO2", "Current NDL", "Ascent Rate", "Safe Ascent Depth", "Gas Time Remaining", "CO2mbar",
                "External O2 Sensor 1 (mV)", "External O2 Sensor 3 (mV)",
            },
            label => Assert.Equal("", table[3][Array.IndexOf(table[2], label)]));
        var lines = DL7.ConvertToDL7(dive).Split(Environment.NewLine);
        // The pattern matches whatever Split returns and serves to name the fields, so that two of
        // them can be read from one split.
        Assert.Equal(["", ""], lines.First(line => line.StartsWith('|')).Split('|') is var fields ? [fields[7], fields[13]] : []);
        Assert.Equal("", lines.First(line => line.StartsWith("ZDT", StringComparison.Ordinal)).Split('|')[3]);
        Assert.All(new[] { "ttsMins", "averagePPO2", "currentNdl", "maxDepth" }, name => Assert.Equal("0", Xml(dive).Descendants(name).First().Value));
    }

    [Fact]
    public void Dates_and_numbers_are_the_same_in_every_language()
    {
        var dive = _dives[^1];
        // The end is the start plus the difference of the two timestamps: 4600 less 1000 is 3600
        // seconds, so 14:05:07 becomes 15:05:07.
        dive.DiveLogDetails.DiveDate = new(2026, 2, 21, 14, 5, 7, DateTimeKind.Utc);
        (dive.DiveLogHeader.Timestamp, dive.DiveLogFooter.Timestamp) = (1_000, 4_600);
        var summary = DiveLogToCsv.ToSummaryCsvString(dive).Split(',');
        Assert.Equal(("2/21/2026 2:05:07 PM", "2/21/2026 3:05:07 PM"), (summary[7], summary[17]));
        Assert.Equal(("2/21/2026 2:05:07 PM", "2/21/2026 3:05:07 PM"), (Xml(dive).Descendants("startDate").Single().Value, Xml(dive).Descendants("endDate").Single().Value));
        Assert.Contains("|20260221140507|", DL7.ConvertToDL7(dive));
        Assert.Contains("|20260221150507|", DL7.ConvertToDL7(dive));
    }

    /// <summary>
    /// Splits at every comma without regard to quotes, so a comma left in a value shows up as one
    /// field too many.
    /// </summary>
    private static string[][] Table(DiveLog dive) => [.. DiveLogToCsv.ConvertToCsvString(dive).Split(Environment.NewLine).Select(row => row.Split(','))];

    private static XDocument Xml(DiveLog dive)
    {
        using var file = new MemoryStream();
        CorvaneXMLExporter.Write(dive, file);
        // GetString keeps a byte order mark and Parse rejects it, so the export must begin with
        // the XML itself.
        return XDocument.Parse(Encoding.UTF8.GetString(file.ToArray()));
    }

    /// <summary>
    /// The invariant culture takes a comma for a thousands separator: a German 12,5 would read as
    /// 125 and miss the expected depth. An empty field throws.
    /// </summary>
    private static float Number(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
