/*
 * Checks that dives, samples and details survive the way into database rows and back, and that
 * rows of older versions are still understood. The round trips build a value, send it through
 * DiveLogMapping in both directions and compare the two ends, as JSON or by way of Members, which
 * leaves out what a row cannot hold. Other tests hand over a row and state the values that must
 * come out of it. The last one compares freshly created tables with a list of columns that is kept
 * beside the tests.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

public class DiveLogMappingTests
{
    /// <summary>What the row has no column for, or only one for both ends of the dive.</summary>
    private static readonly string[] Lost =
    [
        "DiveLogHeader.ProductVersion", "DiveLogHeader.ComputerSerialString", "DiveLogHeader.DisplayMode", "DiveLogHeader.DiveSampleUnitSystem",
        "DiveLogFooter.DiveNumber", "DiveLogFooter.VpmbConservatism", "DiveLogFooter.FirmwareVersion", "FinalLog.NextEEPROMAddress", "FinalLog.ModelNumberAscii",
        "FinalLog.ComputerSerialNum",
    ];

    /// <summary>
    /// These are beginnings of names, which Members compares with StartsWith in whichever part they
    /// occur. "Gnss" therefore covers each member whose name starts so.
    /// </summary>
    private static readonly string[] LostAtBothEnds = ["Avelo", "Gnss", "LastGnss", "EndLocation"];

    /// <summary>
    /// Members with these names get the same value, 14, wherever they occur. The counter would give
    /// the header and the footer different numbers, and a single column could not bring both back.
    /// </summary>
    private static readonly string[] Shared = ["GradientFactorLow", "GradientFactorHigh", "DecoModel", "SensorDisplay", "LogVersion", "TempUnitSystem"];

    [Fact]
    public void A_dive_comes_back_from_its_row_with_every_member()
    {
        // The counter gives the members different numbers from 11 on, so that two columns that are
        // mixed up show as a difference. With equal or default values such a mistake would pass.
        var dive = new DiveLog { DiveLogHeader = new(), DiveLogFooter = new(), FinalLog = new(), DbVersion = 12 };
        var next = 10;
        object[] parts = [dive.DiveLogHeader, dive.DiveLogFooter, dive.FinalLog];
        foreach (var part in parts)
        {
            // Properties without a setter can't be filled, but Members still compares them.
            foreach (var member in part.GetType().GetProperties().Where(member => member.CanWrite))
            {
                next++;
                // The order of the arms matters: a shared name must be caught before its type is
                // looked at. The last arm turns the counter into whatever number type the member
                // has. A list of flags differs with the counter too: 11 gives false, false, true
                // and 12 gives true, true, true.
                member.SetValue(part, member.PropertyType switch
                {
                    _ when Shared.Contains(member.Name) => 14,
                    var type when type == typeof(bool) => true,
                    var type when type == typeof(string) => $"text {next}",
                    var type when type == typeof(IReadOnlyList<bool>) => new[] { next % 2 == 0, next % 3 == 0, true },
                    var type => Convert.ChangeType(next, type),
                });
            }
        }

        dive.DiveLogHeader.Co2TempGender = dive.DiveLogFooter.Co2TempGender = 1;
        // This time is larger than an int can hold, so a signed conversion on the way would show.
        // The start is then set to the end minus the length, because the numbers of the counter
        // would contradict each other.
        dive.DiveLogFooter.Timestamp = 0xF000_0000;
        dive.DiveLogHeader.Timestamp = dive.DiveLogFooter.Timestamp - (uint)dive.DiveLogFooter.DiveTimeInSeconds;

        // The row also passes through JSON here, so a column that gets lost there fails the test
        // as well.
        var stored = DiveLogMapping.ToDiveLog(DiveLogMapping.ToDBLogs(dive).ToJson().FromJson<dive_logs>()!);

        Assert.Equal(Members(dive), Members(stored));
    }

    [Fact]
    public void Samples_come_back_from_their_rows()
    {
        foreach (var log in (DiveLog[])[SampleDives.SidemountCave(), SampleDives.RebreatherWall()])
        {
            var dive = LogDataCreation.CreateLogData("cv-qnf", NativeLogWriter.Write(log), "log").Dive;
            var rows = DiveLogMapping.ToDBRecords(dive).ToList();
            var stored = DiveLogMapping.ToDiveLogRecords(rows, dive.DiveLogHeader.SampleRateMs);

            // The older tables have no column for the solenoid's count, and the log no place for the gas time.
            Assert.Equal(
                dive.DiveLogSamples.Select(sample => sample with { SolenoidFiredCount = 0 }).ToJson(),
                stored.Select(sample => sample with { gasTimeData = 0 }).ToJson());
        }
    }

    [Fact]
    public void Words_of_the_transmitters_are_put_together_again()
    {
        // The pressure is stored in steps of 2 PSI below the battery's bits: 3,001 / 2 gives 1,500
        // without the remainder, and 32,768 + 1,500 = 34,268. The breathing rate counts
        // hundredths, so 12.35 becomes 1,235. A time before the start becomes 0.
        var sample = DiveLogMapping.ToDiveLogRecord(new()
        {
            currentTime = -5, aiSensor0_BatteryLevel = 32_768, aiSensor0_PressurePSI = 3_001, RespiratoryMinuteVolume = 12.35f, gasTime = 44,
        });
        Assert.Equal((0, 34_268, 1_235, 44), (sample.Time, sample.sensor0_data, sample.sac_data, sample.gasTimeData));
    }

    [Fact]
    public void Rows_of_older_versions_are_read_by_the_columns_that_they_have()
    {
        // The row leaves out the newer columns, so the depth comes from the whole number in
        // maxDepth and the sample rate falls back to 10,000 ms. The set point is kept in
        // hundredths: 70 is read as 0.7.
        var dive = DiveLogMapping.ToDiveLog(new() { maxDepth = 41, surfaceMins = 95, startLowSetPoint = 70, HeaderMode = DiveLogModeUtils.MODE_FREEDIVE, imperialUnits = 1 });

        Assert.Equal((41f, 95, 10_000), (dive.DiveLogFooter.MaxDiveDepth, dive.DiveLogHeader.SurfaceTime, dive.DiveLogHeader.SampleRateMs));
        Assert.Equal(0.7f, dive.DiveLogHeader.LowPPO2Setpoint);
        Assert.Equal((DiveLogHeader.DEPTH_UNITS_MILLIBARS, FinalLog.UNKNOWN_PRODUCT), (dive.DiveLogHeader.DiveSampleUnitSystem, dive.FinalLog.Product));
    }

    /// <summary>
    /// Up to which log version the bytes are turned round is pinned between 9 and 10 for the first
    /// product. The last case has no serial number from the start of the dive, so computerSerial,
    /// 77, takes its place.
    /// </summary>
    [Theory]
    [InlineData(FinalLog.HESSIK_PRODUCT, 9, 0x12345678, 0x78563412u)]
    [InlineData(FinalLog.HESSIK_PRODUCT, 10, 0x12345678, 0x12345678u)]
    [InlineData(FinalLog.QUILLET_PRODUCT, 9, 0, 77u)]
    public void The_serial_number_is_read_as_the_computer_meant_it(int product, int logVersion, long serial, uint expected)
        => Assert.Equal(expected, DiveLogMapping.GetPreferedSerialNumber(new() { product = product, logVersion = logVersion, startComputerSerialNumber = serial, computerSerial = 77 }));

    [Fact]
    public void Details_come_back_from_their_row_without_their_edit_times()
    {
        var details = new DiveLogDetails("123") { DataVersion = 3, DiveDate = new(2024, 5, 1, 9, 30, 0, DateTimeKind.Utc), Timestamp = new(2024, 5, 2, 0, 0, 0, DateTimeKind.Utc) };
        foreach (var field in DetailsField.All) field.Set(details, new($"my {field.Name}"));
        (details.FileName, details.Depth, details.SerialNumber, details.DiveLengthTime) = ("file", "30.5", "1A2B", "3600");

        Assert.Equal(details.ToJson(), DiveLogMapping.ToDiveLogDetails(DiveLogMapping.ToDBDetails(details)).ToJson());
    }

    [Fact]
    public void Details_learn_from_the_summary_what_they_lack()
    {
        // The depth is in feet here and the details want metres: 100 / 3.28 = 30.487806. The
        // serial number is written as hexadecimal and filled up to eight digits.
        var summary = new dive_logs { diveId = "7", imperialUnits = 1, maxDepthFloat = 100, number = 12, startComputerSerialNumber = 0x1A2B, startTimestamp = 1_700_000_000 };
        var made = DiveLogMapping.ToDiveLogDetails(null, summary);
        Assert.Equal(("7", "30.487806", "12", "00001A2B"), (made.DiveID, made.Depth, made.DiveNumber.Value, made.SerialNumber));

        // A number that the diver's details already have wins over the 12 of the summary, while
        // the missing date is still filled in from startTimestamp.
        var kept = DiveLogMapping.ToDiveLogDetails(new dive_details { DiveId = "7", DiveNumber = "12b" }, summary);
        Assert.Equal(("12b", DateTime.UnixEpoch.AddSeconds(1_700_000_000)), (kept.DiveNumber.Value, kept.DiveDate));
    }

    [Fact]
    public void Choices_of_the_older_desktop_application_become_texts()
    {
        // The choices are positions in lists. 10 and -1 lie outside of theirs and must give an
        // empty text instead of an exception.
        var details = DiveLogMapping.ToDiveLogDetails(new dive_info
        {
            diveId = 5, environment = 3, platform = 10, problems = -1, notes = "Nice", custom2 = "two", timestamp = 1_682_935_200,
        });
        Assert.Equal(("River/Spring", "", ""), (details.Environment.Value, details.Platform.Value, details.Problems.Value));
        Assert.Equal(("5", "Nice\ntwo", "05/01/2023 10:00:00"), (details.DiveID, details.Notes.Value, details.DateAndTime.Value));
    }

    [Fact]
    public void Details_that_lost_their_date_are_made_again_from_the_dive()
    {
        // Only the second dive is to be mended: the first has a sound date, and the third has lost
        // its date but has no start time from which to make a new one.
        var (sound, broken, withoutClock) = (SampleDives.UnderIce(), SampleDives.KelpForest(), SampleDives.TrimixWreck());
        sound.DiveLogDetails = new("1") { DiveDate = new(2026, 2, 21) };
        broken.DiveLogDetails = new("2") { DiveDate = DateTime.UnixEpoch, Site = new("Kelp") };
        withoutClock.DiveLogDetails = new("3") { DiveDate = DateTime.UnixEpoch };
        withoutClock.DiveLogHeader.Timestamp = 0;

        Assert.Equal([broken], DetailsFixer.FixBrokenDetails([sound, broken, withoutClock], 1970));
        var details = broken.DiveLogDetails;
        Assert.Equal(("2025-10-19T08:58:02.0000000Z", "305", "31F4A82C", "Kelp"), (details.DateAndTime.Value, details.DiveNumber.Value, details.SerialNumber, details.Site.Value));
        Assert.Equal(broken.DiveLogFooter.MaxDiveDepth / 3.28f, float.Parse(details.Depth, CultureInfo.InvariantCulture), 0.01f);
    }

    /// <summary>Installations of every age read and write these tables in each other's files.</summary>
    [Theory]
    [InlineData(typeof(dive_logs))]
    [InlineData(typeof(dive_log_records))]
    [InlineData(typeof(dive_details))]
    [InlineData(typeof(log_data))]
    public void Tables_keep_their_columns(Type rowType)
    {
        using var folder = new TemporaryFolder();
        using var connection = new DatabaseConnection(folder.File("new.db"));
        connection.CreateTable(rowType);
        var text = connection.QueryValues<string>("SELECT sql FROM sqlite_master WHERE name = ?", rowType.Name)[0]!;
        var known = File.ReadLines(Path.Combine(Checkout.Root, "tests", "Corvane.LogBook.Tests", "Store", "Tables.txt")).First(line => line.StartsWith($"{rowType.Name}: ", StringComparison.Ordinal));
        // The column definitions stand between the first bracket and the last character. Splitting
        // at commas works as long as no definition contains one. The order of the columns is
        // compared too.
        var columns = text[(text.IndexOf('(', StringComparison.Ordinal) + 1)..^1].Split(',').Select(column => column.Replace("\"", "").Trim());
        Assert.Equal(known.Split(": ")[1].Split(", "), columns);
    }

    /// <summary>
    /// Each line begins with the part and the member, so a failed comparison names what was lost.
    /// </summary>
    private static IEnumerable<string> Members(DiveLog dive) =>
        from part in (object[])[dive.DiveLogHeader, dive.DiveLogFooter, dive.FinalLog]
        from member in part.GetType().GetProperties()
        let name = $"{part.GetType().Name}.{member.Name}"
        where !Lost.Contains(name) && !LostAtBothEnds.Any(member.Name.StartsWith)
        select $"{name} = {member.GetValue(part).ToJson()}";
}
