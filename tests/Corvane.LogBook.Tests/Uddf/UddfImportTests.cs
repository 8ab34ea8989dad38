using System.Globalization;
using System.Text;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Uddf;

/// <summary>Files as other programs write them.</summary>
public sealed class UddfImportTests : IDisposable
{
    private static readonly ForeignUddf Usual = new();

    private readonly FreshSettings _settings = new();

    public static TheoryData<string, ForeignUddf, string[]> Programs => new()
    {
        { "no namespace", Usual with { Namespace = "", Version = "3.1.0" }, [] },
        { "3.0 with a prefix", Usual with { Namespace = "http://www.streit.cc/uddf/3.0/", Prefix = "u", Version = "3.0.0" }, [] },
        { "3.3", Usual with { Namespace = "http://www.streit.cc/uddf/3.3/", Version = "3.3.1" }, [] },
        { "another namespace", Usual with { Namespace = "http://www.streit.cc/uddf", Version = "3.2.2" }, [] },
        { "dives before gases", Usual with { DivesComeFirst = true }, [] },
        { "ISO-8859-1", Usual with { Encoding = Encoding.Latin1 }, [] },
        { "windows-1252", Usual with { Encoding = CodePagesEncodingProvider.Instance.GetEncoding(1252)! }, [] },
        { "UTF-16", Usual with { Encoding = Encoding.Unicode }, [] },
        { "oxygen in pascal", Usual with { HasPascalPPO2 = true }, [] },
        { "uneven intervals", Usual with { HasUnevenIntervals = true }, ["Interval"] },
        { "no tanks", Usual with { HasTanks = false }, ["Tanks"] },
        { "no temperatures", Usual with { HasTemperatures = false }, ["Water", "Air"] },
        { "typed", Usual with { HasProfile = false }, ["Interval", "Water", "Profile"] },
        { "an older installation", Usual with { IsOlderInstallation = true }, ["Computer"] },
    };

    public void Dispose() => _settings.Dispose();

    [Theory]
    [MemberData(nameof(Programs))]
    public void Each_program_brings_the_same_dives_but_for_what_it_does_not_write(string program, ForeignUddf file, string[] missing)
    {
        _ = program;
        var expected = Import(Usual).ConvertAll(Facts);
        var dives = Import(file).ConvertAll(Facts);
        Assert.Equal(20, dives.Count);
        foreach (var (one, other) in expected.Zip(dives))
        {
            foreach (var fact in missing)
            {
                Assert.NotEqual(one[fact], other[fact]);
                (one[fact], other[fact]) = ("", "");
            }

            // There is one more point between the others, and how long it goes on at the surface is not known.
            if (file.HasUnevenIntervals) other["Profile"] = string.Join('\n', other["Profile"].Split('\n').Intersect(one["Profile"].Split('\n')));
            Assert.Equal(one, other);
        }
    }

    [Fact]
    public void What_a_file_tells_stands_where_the_diver_looks_for_it()
    {
        var dive = Import(Usual)[0];
        var details = dive.DiveLogDetails;
        Assert.Equal(new DateTime(2025, 10, 19, 8, 58, 2), details.DiveDate);
        Assert.Equal(("1", "Steinbruch Horka", "Sachsen", "Jörg Müller"), (details.DiveNumber.Value, details.Site.Value, details.Location.Value, details.Buddy.Value));
        Assert.Equal(("Great dive no. 1. Gas: 31 %", "", "25", "12"), (details.Notes.Value, details.GasNotes.Value, details.AirTemperature.Value, details.TankSize.Value));
        Assert.Equal("Lake/Quarry", details.Environment.Value);
        Assert.Equal(51.2969, MapWaypointSerializer.ConvertStringToMapWaypoint(details.GnssEntryLocation.Value)!.Latitude);
        // Nothing was said of these, so nothing is claimed.
        Assert.All([details.Dress, details.Apparatus, details.Platform, details.Weight, details.Problems, details.Symptoms], text => Assert.Equal("", text.Value));
        Assert.Equal(31, dive.DiveLogSamples[0].CurrentGasO2Percent);
    }

    [Theory]
    [InlineData("Buy a new mask.", "UDDF_XML_ERROR", null)]
    [InlineData("", "UDDF_XML_ERROR", null)]
    [InlineData("<gpx version='1.1' xmlns='http://www.topografix.com/GPX/1/1'/>", "UDDF_XML_ERROR", null)]
    [InlineData("<uddf version='3.2.0'><profiledata><repetitiongroup></profiledata></uddf>", "UDDF_XML_INVALID_END_TAG", null)]
    [InlineData("<uddf version='3.2.0'><profiledata><repetitiongroup><dive id='1'><inform", "UDDF_XML_ERROR", null)]
    [InlineData("<uddf version='3.2.0'/><uddf version='3.2.0'/>", "UDDF_MULTIPLE_UDDF_ROOT_ELEMENTS", null)]
    [InlineData("<uddf version='3.2.0'><generator/></uddf>", "UDDF_XML_NO_DIVES_IDENTIFIED", null)]
    [InlineData("<uddf version='2.2.0'><profiledata/></uddf>", "UDDF_UNSUPORTED_VERSION", "2.2.0")]
    [InlineData("<uddf xmlns='http://www.streit.cc/uddf/2.2/'/>", "UDDF_UNSUPORTED_VERSION", "2.2")]
    [InlineData("<!DOCTYPE u [<!ENTITY a 'lol'><!ENTITY b '&a;&a;&a;'>]><uddf version='3.2.0'><generator><name>&b;</name></generator></uddf>", "UDDF_XML_ERROR", null)]
    public void An_unsound_file_says_what_is_wrong_before_anything_is_stored(string text, string code, string? info)
    {
        var error = Assert.Throws<InvalidDataException>(() => new UDDFFormatSplitter(() => new MemoryStream(Encoding.UTF8.GetBytes(text))));
        Assert.Equal((code, info), (error.Message, error.Data["info"]));
    }

    [Fact]
    public void A_file_of_nothing_but_levels_ends_no_program()
    {
        var text = "<uddf version='3.2.0'>" + string.Concat(Enumerable.Repeat("<a>", 200_000));
        Assert.Throws<InvalidDataException>(() => new UDDFFormatSplitter(() => new MemoryStream(Encoding.UTF8.GetBytes(text))));
    }

    [Theory]
    [InlineData("2026-05-03T09:12:40", "2026-05-03T09:12:40", 1777792360)]
    [InlineData("2026-05-03T09:12:40.123Z", "2026-05-03T11:12:40", 1777799560)]
    [InlineData("2026-05-03T09:12:40+04:00", "2026-05-03T09:12:40", 1777785160)]
    [InlineData("5/3/2026 9:12 AM -05:00", "2026-05-03T09:12:00", 1777817520, "en-US")]
    [InlineData("2026-05-03 09:12", "2026-05-03T09:12:00", 1777792320)]
    [InlineData("2026-05-03T", "2026-05-03T00:00:00", 1777759200)]
    [InlineData("03.05.2026 09:12", "2026-05-03T09:12:00", 1777792320)]
    [InlineData("5/3/2026 9:12 AM", "2026-05-03T09:12:00", 1777792320, "en-US")]
    [InlineData("03/05/2026 9:12 PM", "2026-05-03T21:12:00", 1777835520, "th-TH")]
    public void Dates_are_read_as_their_writer_meant_them(string text, string clockTime, long start, string culture = "de-DE")
    {
        using var zone = new LocalTimeZone("Europe/Berlin");
        var former = CultureInfo.CurrentCulture;
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo(culture);
        try
        {
            var (document, logId) = Split(new UddfText { Start = text }).Single();
            Assert.Contains($"<datetime>{clockTime}</datetime>", Encoding.UTF8.GetString(document));
            Assert.Equal($"dive-{start}", logId);
        }
        finally
        {
            CultureInfo.CurrentCulture = former;
        }
    }

    /// <summary>Each is no sound XML, and what its program wrote all the same.</summary>
    [Theory]
    [InlineData("utf-16", "utf-8", "Süß")]
    [InlineData("utf-16", "utf-16", "Süß")]
    [InlineData("UTF-8", "iso-8859-1", "Süß")]
    [InlineData("UTF-8", "windows-1252", "Süß – “Ōkami”")]
    [InlineData("ISO-8859-1", "windows-1252", "“Süß”")]
    [InlineData("utf8", "utf-8", "Süß 海")]
    [InlineData("UTF-8", "utf-8", "Sü\u0001ß")]
    [InlineData("UTF-8", "utf-8", "Sü&#x1;ß")]
    [InlineData("UTF-8", "utf-8", "Süß", "\r\n \n")]
    public void A_text_is_read_as_what_it_is(string declared, string encoding, string text, string before = "")
    {
        var file = $"{before}<?xml version=\"1.0\" encoding=\"{declared}\"?>{new UddfText { Shared = $"<maker a='{text}'>{text}</maker>", After = $"<notes><para>{text}</para></notes>" }}";
        var writer = CodePagesEncodingProvider.Instance.GetEncoding(encoding) ?? Encoding.GetEncoding(encoding);
        byte[] bytes = [.. writer.GetPreamble(), .. writer.GetBytes(file)];
        var expected = writer.GetString(writer.GetBytes(text)).Replace("\u0001", "").Replace("&#x1;", "");
        var document = OlderInstallation.Read(new UDDFFormatSplitter(() => new MemoryStream(bytes)).Split().Single().Document);
        Assert.Equal([expected, expected], document.Descendants().Where(element => element.Name.LocalName is "maker" or "para").Select(element => element.Value));
    }

    [Fact]
    public void Dives_without_ids_and_times_of_day_stay_apart_and_only_a_repeated_one_is_the_same()
    {
        using var zone = new LocalTimeZone("UTC");
        var file = new UddfText { Start = "2026-05-03" }.ToString().Replace(" id=\"dive\"", "");
        var dive = file[file.IndexOf("<dive>", StringComparison.Ordinal)..file.IndexOf("</repetitiongroup>", StringComparison.Ordinal)];
        file = file.Replace(dive, dive + dive.Replace("</informationafterdive>", "<greatestdepth>12</greatestdepth></informationafterdive>") + dive);

        var dives = new UDDFFormatSplitter(() => new MemoryStream(Encoding.UTF8.GetBytes(file))).Split().ToArray();

        Assert.Equal(["-1777766400", "_2-1777766400", "-1777766400"], dives.Select(split => split.LogId));
        // Each also by itself, when it has left the log book as a file.
        Assert.All(dives, split => Assert.Equal(split.LogId, new UDDFFormatSplitter(() => new MemoryStream(split.Document)).Split().Single().LogId));
    }

    /// <summary>Else a log book with thousands of dives and sites would hold each site thousands of times.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_dive_is_stored_with_its_own_part_of_what_the_file_shares(bool sharedComesFirst)
    {
        const string shared = """
            <diver><owner id="me"><personal><firstname>Owner</firstname></personal><equipment>
              <divecomputer id="dc"><name>Computer</name></divecomputer><camera id="cam"><name>Camera</name></camera></equipment></owner>
              <buddy id="b1"><personal><firstname>Ana</firstname></personal></buddy><buddy id="b2"><personal><firstname>Ben</firstname></personal></buddy>
              <buddy id="b3"><personal><firstname>Cleo</firstname></personal></buddy></diver>
            <divesite><site id="a&amp;&quot;b"><name>Reef</name></site><site id="c"><name>Wreck</name></site><site><name>Cave</name></site></divesite>
            <gasdefinitions><mix id="air"><name>Air</name></mix></gasdefinitions><decomodel><vpm id="v"/></decomodel>
            <tablegeneration><calculateprofile><profile id="p1"><density>1001</density></profile><profile id="p2"><density>1002</density></profile></calculateprofile></tablegeneration>
            """;
        var file = new UddfText
        {
            Before = """<link ref="a&amp;&quot;b"/><link ref="b3"/><link ref="p2"/><link ref="b1"/><equipmentused><link ref="dc"/></equipmentused>""",
            After = "<notes><para>No ref=\"</para></notes>",
        }.ToString();
        file = sharedComesFirst ? file.Replace("<profiledata>", shared + "<profiledata>") : file.Replace("</profiledata>", "</profiledata>" + shared);

        var document = new UDDFFormatSplitter(() => new MemoryStream(Encoding.UTF8.GetBytes(file))).Split().Single().Document;

        string[] texts = [.. OlderInstallation.Read(document).DescendantNodes().OfType<System.Xml.Linq.XText>().Select(text => text.Value.Trim())];
        Assert.Equal(["1002", "Air", "Ana", "Cleo", "Computer", "Owner", "Reef"], texts.Except(["2026-05-03T09:12:40", "No ref=\""]).Order(StringComparer.Ordinal));
    }

    /// <summary>A file of a few megabytes mustn't become a log book of many hundreds.</summary>
    [Fact]
    public void What_a_file_shares_is_not_stored_with_each_dive_when_it_is_long()
    {
        var note = string.Concat(Enumerable.Repeat("🐟", 500_000));
        var trips = string.Concat(Enumerable.Repeat("<trip><name>Far</name></trip>", 10_000));
        var gases = string.Concat(Enumerable.Range(1, 10_000).Select(i => $"<mix id='m{i}'><name>Mix {i}</name><o2>0.21</o2></mix>"));
        var shared = $"""
            <generator x="{note}"><name>Another</name><version>{note}</version></generator><maker><notes><para>Small</para></notes></maker><divetrip>{trips}</divetrip>
            <divesite><site id="s"><name>Reef {note}</name></site></divesite><gasdefinitions>{gases}</gasdefinitions>
            """;

        var document = Split(new UddfText { Shared = shared, Before = "<link ref='s'/>", Tanks = "<tankdata><link ref='m9999'/></tankdata>" }).Single().Document;

        Assert.InRange(document.Length, 0, 100_000);
        string[] texts = [.. OlderInstallation.Read(document).Descendants().Where(element => !element.HasElements).Select(element => element.Value)];
        Assert.Equal(["Another", "Small", "Mix 1", "Mix 9999"], texts.Intersect(["Another", "Small", "Far", "Mix 1", "Mix 5000", "Mix 9999"]));
        Assert.Single(texts, text => text.StartsWith("Reef 🐟"));
    }

    [Fact]
    public void A_dive_before_of_which_only_the_name_is_known_is_no_dive()
    {
        var file = new UddfText().ToString().Replace("<dive id=\"dive\">", "<dive id=\"before\"><informationbeforedive/></dive><dive id=\"dive\">");
        Assert.StartsWith("dive-", new UDDFFormatSplitter(() => new MemoryStream(Encoding.UTF8.GetBytes(file))).Split().Single().LogId);
    }

    [Fact]
    public void What_is_stored_can_be_read_by_older_installations_and_keeps_all_else()
    {
        var file = new UddfText
        {
            Shared = """
                <!-- <dive> --><maker xmlns:x="urn:x"><x:logo size="2">a<x:b/>c</x:logo></maker>
                <generator><name>Another</name><type>Logbook</type><datetime>yesterday</datetime></generator>
                <diver>
                  <owner><equipment><rebreather id="rb"><name/></rebreather></equipment></owner>
                  <buddy id="b"><notes><para>Only <b>notes</b></para></notes></buddy>
                </diver>
                <divesite><site id="s"><name>Far</name><environment>unknown</environment><geography><address/><latitude>123</latitude><longitude>8</longitude><altitude/></geography></site></divesite>
                <gasdefinitions><mix><o2>0.21</o2></mix><mix id="air"><o2>21 %</o2><he>0.0</he></mix></gasdefinitions>
                """,
            Before = """
                <link/><link ref="b"/><link ref="s"/><link ref="buehl"/><airtemperature/><surfacepressure>sea level</surfacepressure>
                <equipmentused><leadquantity xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance" xsi:nil="true"/><link ref="rb"/></equipmentused><platform>raft</platform>
                """,
            Samples = """
                <waypoint><divetime>0</divetime><depth/><switchmix/><heading>north</heading></waypoint>
                <waypoint><divetime>10</divetime><depth>1e99</depth><decostop kind="deep" decodepth="x"/><tankpressure ref="t">?</tankpressure><divemode type="hovering"/></waypoint>
                """,
            After = "<greatestdepth>12,5</greatestdepth><problems>sharks</problems><diveduration>60</diveduration><rating><ratingvalue>9</ratingvalue></rating>",
        };

        var (document, logId) = Split(file).Single();

        var root = OlderInstallation.Read(document);
        Assert.Equal("logbook", root.Descendants().Single(element => element.Name.LocalName == "type").Value);
        Assert.Equal("<x:logo size=\"2\" xmlns:x=\"urn:x\">a<x:b />c</x:logo>", root.Descendants("{urn:x}logo").Single().ToString(System.Xml.Linq.SaveOptions.DisableFormatting));
        Assert.Equal("9", root.Descendants().Single(element => element.Name.LocalName == "ratingvalue").Value);
        Assert.Equal(60, LogDataCreation.CreateLogData("uddf", document, "file", logId).Dive.DiveLogFooter.DiveTimeInSeconds);
    }

    [Fact]
    public void Every_document_of_other_programs_can_be_read_by_older_installations()
    {
        foreach (var program in Programs) Assert.All(Split(program.Data.Item2).Select(dive => dive.Document), document => OlderInstallation.Read(document));
    }

    internal static IEnumerable<(byte[] Document, string? LogId)> Split(UddfText file) => new UDDFFormatSplitter(() => new MemoryStream(Encoding.UTF8.GetBytes(file.ToString()))).Split();

    private static IEnumerable<(byte[] Document, string? LogId)> Split(ForeignUddf file)
    {
        var bytes = file.Write(SampleDives.Daily(20));
        return new UDDFFormatSplitter(() => new MemoryStream(bytes)).Split();
    }

    private static List<DiveLog> Import(ForeignUddf file) => [.. Split(file).Select(dive => LogDataCreation.CreateLogData("uddf", dive.Document, "dives.uddf", dive.LogId).Dive)];

    private static Dictionary<string, string> Facts(DiveLog dive)
    {
        var (header, details) = (dive.DiveLogHeader, dive.DiveLogDetails);
        var shown = DiveLogSampleTrimmer.GetDisplayableSamples(dive, dive.DiveLogSamples);
        return new()
        {
            ["Dive"] = $"{details.DiveDate:s} {details.DiveNumber.Value} {dive.DiveLogFooter.DiveTimeInSeconds} s {dive.DiveLogFooter.MaxDiveDepth} m {header.DisplayMode}",
            ["Texts"] = string.Join('|', details.Site.Value, details.Location.Value, details.Buddy.Value, details.Notes.Value, details.GnssEntryLocation.Value),
            ["Computer"] = DiveLogSerialNumberUtil.GetSerialNumberToHex(dive),
            ["Interval"] = $"{header.SampleRateMs}",
            ["Tanks"] = $"{details.Tank1PressureStart.Value} {details.TankSize.Value}",
            ["Air"] = details.AirTemperature.Value!,
            ["Water"] = string.Join(' ', shown.Select(sample => sample.WaterTemperature).Distinct()),
            ["Profile"] = string.Join('\n', shown.Select(sample => FormattableString.Invariant(
                $"{sample.TimeSinceStartInSeconds} s {sample.Depth} m {sample.CurrentGasO2Percent} % {sample.AveragePPO2} bar {sample.CurrentNoDecoLimit} min"))),
        };
    }
}
