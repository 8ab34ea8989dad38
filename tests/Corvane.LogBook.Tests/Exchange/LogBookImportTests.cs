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

    public void Dispose()
    {
        _sites.Dispose();
        _ports.Dispose();
        _log.Dispose();
        _folder.Dispose();
        _settings.Dispose();
    }

    /// <summary>A file from elsewhere may hold a trigger that counts for ever, and a view in the place of a table that does.</summary>
    [Fact]
    public async Task A_log_book_that_is_never_read_to_its_end_can_be_left()
    {
        const string forever = "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n) SELECT count(*) FROM n";
        var path = _folder.File("other.db");
        using (var other = LogBookFile.Open(path))
        {
            other.Connection.Execute("DELETE FROM CVC_TableVersion WHERE DbVersion=12");
            other.Connection.Execute($"CREATE TRIGGER noted AFTER INSERT ON CVC_TableVersion BEGIN {forever}; END");
        }

        using var cancel = new CancellationTokenSource(TimeSpan.FromSeconds(0.5));
        var report = await Import(cancel.Token);
        Assert.Equal((true, 0), (report.UserCancelled, report.Exceptions.Count));
        Assert.Equal([path], Directory.GetFiles(_folder.Path, "other*"));

        using (var other = new DatabaseConnection(path))
        {
            other.Execute("DROP TRIGGER noted");
            other.Execute("DROP TABLE log_data");
            other.Execute($"CREATE VIEW log_data AS {forever}");
        }

        Assert.Single((await Import(CancellationToken.None)).Exceptions);
        Assert.Equal([path], Directory.GetFiles(_folder.Path, "other*"));

        Task<ImportDiveLogLogDataReport> Import(CancellationToken cancellation)
            => LogBookImport.ImportCorvaneCloudDb(path, _folder.File("mine.db"), _sites, new MemoryCache(), cancellation).WaitAsync(Patience.Longest);
    }

    [Fact]
    public async Task Nothing_lies_beside_the_other_log_book_that_a_crash_could_leave_there()
    {
        var path = _folder.File("trip.db");
        LogBookFile.Open(path).Dispose();

        using var copy = new FileImportSanitizer(path);
        await copy.SanitizeCorvaneCloudDB(CancellationToken.None);

        Assert.Equal([path], Directory.GetFiles(_folder.Path));
    }
}
