/*
 * Checks the import from the database of the older desktop application, read by
 * CorvaneDesktopDataService. Create writes a small SQLite file with three dives, and each test
 * adds or leaves out the table dive_info through its second argument. The main test follows the
 * dives from that file through the conversion into a new log book and out again. The others cover
 * a file without dive_info, a missing file and a file without tables.
 */
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

public sealed class CorvaneDesktopDataServiceTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();

    private string Path => _folder.File("dive_book_1.db");

    public void Dispose()
    {
        _log.Dispose();
        _settings.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task Dives_of_the_older_desktop_application_come_in_whole()
    {
        // For the first dive the site here differs from "Beach" in dive_details, which shows that
        // this table is preferred. The second dive has no row here and keeps "Reef".
        Create(Path, """
            CREATE TABLE dive_info (id integer primary key, diveId integer, site text, notes text, environment integer, timestamp integer);
            INSERT INTO dive_info VALUES (1, 4711, 'Wreck', 'Cold', 1, 1500000000);
            """);
        using var desktop = new CorvaneDesktopDataService(Path);
        var failed = new List<string>();
        var dives = desktop.GetCVDDiveLogs(failed);

        // Dive 3 has a text in LastModified that is no time. It is reported by its id and does not
        // stop the other two.
        Assert.Equal(["3"], failed);
        Assert.Equal(2, dives.Count);
        var (first, second) = (dives[0], dives[1]);
        // The timestamps lie 2,700 s apart, which is also the 45 minutes in maxTime. The mode is 4
        // with the circuitSwitchType of 1 in this dive's records, while the second dive, which has
        // no records, gets 5.
        Assert.Equal((2700, 1_500_002_700u, 4, 12), (first.DiveLogFooter.DiveTimeInSeconds, first.DiveLogFooter.Timestamp, first.DiveLogHeader.Mode, first.DiveLogHeader.DiveNumber));
        var details = first.DiveLogDetails;
        // The serial number 42 becomes hexadecimal with eight digits, 0000002A.
        Assert.Equal(("Wreck", "Ocean/Sea", "12", "2700", "0000002A"), (details.Site.Value, details.Environment.Value, details.DiveNumber.Value, details.DiveLengthTime, details.SerialNumber));
        // The records were inserted with the later one first, so they are sorted on reading, and
        // seconds become milliseconds.
        Assert.Equal([0, 10_000], first.DiveLogSamples.Select(sample => sample.Time));
        var sample = first.DiveLogSamples[1];
        // Gas fractions become percentages, 0.32 to 32, and the pressure is held at twice its PSI
        // value, 1,500 as 3,000.
        Assert.Equal((32, 10, 3000, 18.5f), (sample.CurrentGasO2Percent, sample.CurrentGasHePercent, sample.WAISensor0Pressure, sample.Depth));

        Assert.Equal((5, "Reef"), (second.DiveLogHeader.Mode, second.DiveLogDetails.Site.Value));

        using var store = LogBookFile.Open(_folder.File("dives.db"));
        var import = await store.UpsertLogDataAsync(dives, dive => [ImportDiveUtil.ReadDiveLog(dive)]);
        Assert.Empty(import.Failures);
        // The dives are looked up by site because the result need not keep the order of the
        // import.
        var stored = (await store.GetDiveLogsByIdsAsync(import.Ids)).ToDictionary(dive => dive.DiveLogDetails.Site.Value!);
        Assert.Equal((2700, 2, 12), (stored["Wreck"].DiveLogFooter.DiveTimeInSeconds, stored["Wreck"].DiveLogSamples.Count, stored["Wreck"].DiveLogHeader.DiveNumber));
        Assert.StartsWith("Cold", stored["Wreck"].DiveLogDetails.Notes.Value);
    }

    [Fact]
    public void Without_the_table_of_notes_the_newer_one_counts()
    {
        Create(Path, "");
        using var desktop = new CorvaneDesktopDataService(Path);
        // Called without a list for failures, the method still leaves out the third dive and does
        // not throw.
        Assert.Equal(["Beach", "Reef"], desktop.GetCVDDiveLogs().Select(dive => dive.DiveLogDetails.Site.Value));
    }

    [Fact]
    public void A_file_without_dives_is_refused_and_none_is_made()
    {
        // Opening must not create the file, although SQLite does that by default; an empty
        // database would otherwise be left behind.
        Assert.Throws<SqliteException>(() => new CorvaneDesktopDataService(Path));
        Assert.False(File.Exists(Path));
        // This makes an empty database. The service can then be constructed, and the missing
        // tables show only when the dives are read.
        new DatabaseConnection(Path).Dispose();
        using var desktop = new CorvaneDesktopDataService(Path);
        Assert.Throws<SqliteException>(() => desktop.GetCVDDiveLogs());
    }

    /// <summary>Three dives, the last of which cannot be read.</summary>
    internal static void Create(string path, string more)
    {
        // Without pooling the file is released on disposal, so it can be opened afresh and its
        // folder deleted.
        using var connection = new SqliteConnection($"Data Source={path};Pooling=False");
        connection.Open();
        using var command = connection.CreateCommand();
        // All statements run as one command, with the caller's SQL at the end. Dives 2 and 3 have
        // no records.
        command.CommandText = $"""
            CREATE TABLE dive_logs (diveId text, number integer, maxTime integer, maxDepth integer, startTimestamp integer, endTimestamp integer, computerSerial integer);
            INSERT INTO dive_logs VALUES ('1', 12, 45, 20, 1500000000, 1500002700, 42), ('2', 13, 30, 18, 1500090000, 1500091800, 42), ('3', 14, 5, 5, 1500190000, 1500190300, 42);
            CREATE TABLE dive_log_records (diveLogId text, currentTime integer, currentDepth real, fractionO2 real, fractionHe real, aiSensor0_PressurePSI integer, circuitSwitchType integer);
            INSERT INTO dive_log_records VALUES ('1', 10, 18.5, 0.32, 0.1, 1500, 1), ('1', 0, 0, 0.32, 0.1, 1510, 1);
            CREATE TABLE dive_details (DiveId text, Site text, LastModified text);
            INSERT INTO dive_details VALUES ('1', 'Beach', NULL), ('2', 'Reef', NULL), ('3', 'Lost', 'no time');
            {more}
            """;
        command.ExecuteNonQuery();
    }
}
