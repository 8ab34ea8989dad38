/*
 * Imports log books from elsewhere into the diver's own and checks that content made to run for
 * ever, or dives of more than 200,000 samples, cannot hold up the import or keep the good dives
 * out. Each test builds the other file with LogBookFile, alters it by plain SQL, closes it, and
 * then reads the report of ImportCorvaneCloudDb. Files left beside the other log book are found by
 * the beginning of its name.
 */
using System.Text;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Exchange;

public sealed class LogBookImportTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly DiveSiteRepository _sites = new();

    /// <summary>
    /// Creates the diver's own log book and closes it again, so that the import finds a file it can
    /// open.
    /// </summary>
    public LogBookImportTests() => LogBookFile.Open(Mine).Dispose();

    private string Mine => _folder.File("mine.db");

    public void Dispose()
    {
        _sites.Dispose();
        _ports.Dispose();
        _log.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    /// <summary>A file from elsewhere may hold a trigger that counts for ever, a check that does, and a view in the place of a table.</summary>
    [Fact]
    public async Task What_another_log_book_would_have_done_meanwhile_is_not_done()
    {
        // The recursion has no end, so whoever runs this statement never gets a count.
        const string forever = "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n";
        var path = _folder.File("other.db");
        using (var other = LogBookFile.Open(path))
        {
            await other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log"));
            other.Connection.Execute("DROP TABLE CVC_TableVersion");
            other.Connection.Execute("CREATE TABLE CVC_TableVersion (Id integer primary key, DbVersion integer, Updated integer CHECK (Updated < 0))");
            other.Connection.Execute("INSERT INTO CVC_TableVersion VALUES (1, 11, 10)");
            // The trigger's name has an apostrophe and double quotes in it, so SQL that names it,
            // as in a DROP, works only with proper quoting.
            other.Connection.Execute($"CREATE TRIGGER \"it's \"\"noted\"\"\" AFTER INSERT ON CVC_TableVersion BEGIN {forever}; END");
        }

        var report = await Import();
        Assert.Equal((1, 0), (report.NewIds.Count, report.Exceptions.Count));
        Assert.Equal([path], Directory.GetFiles(_folder.Path, "other*"));

        // Now the table of logs itself is a view that never ends. Reading it cannot give a dive,
        // so the import must report one error and return.
        using (var other = new DatabaseConnection(path))
        {
            other.Execute("DROP TABLE log_data");
            other.Execute($"CREATE VIEW log_data AS {forever}");
        }

        Assert.Single((await Import()).Exceptions);
        Assert.Equal([path], Directory.GetFiles(_folder.Path, "other*"));

        // WaitAsync turns an import that hangs into a failed test. It only stops waiting; the
        // import itself would run on.
        Task<ImportDiveLogLogDataReport> Import()
            => LogBookImport.ImportCorvaneCloudDb(path, Mine, _sites, new MemoryCache(), CancellationToken.None).WaitAsync(Patience.Longest);
    }

    /// <summary>Each sample takes memory again whenever the dive is shown, and millions of the same fit into a small file.</summary>
    [Theory]
    [InlineData("cv-qnf")]
    [InlineData("uddf")]
    [InlineData("cv-clouddb")]
    [InlineData("older table")]
    public async Task A_dive_that_is_longer_than_any_stays_out_and_the_others_come(string format)
    {
        var path = _folder.File("other.db");
        using (var other = LogBookFile.Open(path))
        {
            // This dive is sound and has to arrive in all four cases.
            await other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log"));
            var id = await other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(SampleDives.KelpForest()), "long"));
            // Read now, because the older table and the JSON case are built from it after the row
            // is deleted or changed.
            var dive = (await other.GetDiveLogAsync(id))!;
            if (format == "older table")
            {
                other.Connection.Delete<log_data>(id);
                other.Connection.Insert(DiveLogMapping.ToDBLogs(dive));
                // LIMIT ends the recursion after 200,001 rows, each an otherwise empty record that
                // belongs to the dive.
                other.Connection.Execute("WITH n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n LIMIT 200001) INSERT INTO dive_log_records (diveLogId) SELECT ? FROM n", id);
            }
            else
            {
                var row = other.Connection.Find<log_data>(id)!;
                // For this format the last 128 bytes are kept as the end, and 200,001 equal
                // records of 32 bytes go in before them: 6,400,032 bytes that pack into very few.
                // UDDF gets as many empty waypoints, and the JSON case as many empty objects in
                // its second column.
                var log = NativeLogWriter.Write(SampleDives.KelpForest());
                row.format = format;
                (row.data_bytes_1, row.data_bytes_2) = format switch
                {
                    "cv-qnf" => (Pack([.. log[..^128], .. Enumerable.Repeat((byte[])[1, .. new byte[31]], 200_001).SelectMany(record => record), .. log[^128..]]), row.data_bytes_2),
                    "uddf" => (Pack(Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(new ForeignUddf().Write([SampleDives.KelpForest()])).Replace("</samples>", string.Concat(Enumerable.Repeat("<waypoint></waypoint>", 200_001)) + "</samples>"))), null),
                    _ => (Pack(Encoding.UTF8.GetBytes(DiveLogMapping.ToDBLogs(dive).ToJson())), Pack(Encoding.UTF8.GetBytes($"[{string.Join(',', Enumerable.Repeat("{}", 200_001))}]"))),
                };
                // Keeps the id, so the long dive takes the place of the one stored before.
                other.Connection.InsertOrReplace(row);
            }
        }

        var report = await LogBookImport.ImportCorvaneCloudDb(path, Mine, _sites, new MemoryCache(), CancellationToken.None);

        Assert.Single(report.IdsImported);
        // The long dive is reported in the list and not thrown, with the reason in the inner
        // exception.
        Assert.Equal("file/log_too_long", Assert.Single(report.Exceptions).InnerException!.Message);

        static byte[] Pack(byte[] bytes) => bytes.ToCompressedByteArray();
    }

    [Fact]
    public async Task Nothing_lies_beside_the_other_log_book_that_a_crash_could_leave_there()
    {
        var path = _folder.File("trip.db");
        LogBookFile.Open(path).Dispose();

        // Still undisposed when the folder is listed below. Tidying up on Dispose would therefore
        // not be enough: the working copy must not lie there even while it is in use.
        using var copy = new FileImportSanitizer(path);
        await copy.SanitizeCorvaneCloudDB(CancellationToken.None);

        Assert.Equal([path], Directory.GetFiles(_folder.Path, "trip*"));
    }
}
