using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class SyncDiagnosticUtilTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly AccountSession _session;

    public SyncDiagnosticUtilTests()
    {
        PersistentData.Folder = _folder.Path;
        _session = new ServiceCredentials("ines@example.com", "identity", "", null).OpenSession();
        Directory.CreateDirectory(_session.Account.Config.DataPath);
    }

    private string Report => Path.Combine(_session.Account.Config.DataPath, "SyncReport.txt");

    public void Dispose()
    {
        _session.Dispose();
        PersistentData.Folder = null;
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void The_last_run_can_be_read_in_the_account_s_folder()
    {
        _loop.PumpUntil(SyncDiagnosticUtil.WriteReportLogs(NewRun()));
        var run = NewRun();
        run.DetailPlanningReport = ["piece by ", "piece"];
        run.DeleteReport = ["Remote Delete Report", "\nnone"];
        run.SyncV3Result.StatusCode = 3;
        SyncDiagnosticUtil.Log("a line", run);
        SyncDiagnosticUtil.Log("and another", run);
        _loop.PumpUntil(SyncDiagnosticUtil.WriteReportLogs(run));

        var now = $"{_loop.Clock.GetUtcNow():yyyy-MM-dd HH:mm:ss}";
        var report = File.ReadAllText(Report);
        Assert.StartsWith($"SyncReport\nStarted At:        2026-05-03 12:00:00\nCompleted At:      {now}\nRemote UTC Time:   {now}\nRemote Local Time: ", report, StringComparison.Ordinal);
        Assert.Contains("\nUser:              ines@example.com [identity]\n\n--------------\nDive Log Planning Report ", report, StringComparison.Ordinal);
        Assert.Contains($"\n--------------\nDelete Planning Report {now} \nRemote Delete Report\n\nnone\n\n--------------\nDetail Planning Report {now} \npiece by piece\n", report, StringComparison.Ordinal);
        Assert.Contains("\n  \"StatusCode\": 3,\n", report, StringComparison.Ordinal);
        Assert.EndsWith($"\n--------------\nOutput Logs {now} \na line\nand another\n\n--------------\nOrrery Sync Report {now} \n\n", report, StringComparison.Ordinal);
        Assert.Single(Directory.GetFiles(Path.GetDirectoryName(Report)!));
    }

    [Fact]
    public void A_report_that_cannot_be_written_stops_nothing()
    {
        Directory.CreateDirectory(Report);
        _loop.PumpUntil(SyncDiagnosticUtil.WriteReportLogs(NewRun()));
    }

    private SyncProcessContext NewRun() => new(_session, new MemoryCache(), null!, null!, null!) { SyncedAt = OneDive.At(0) };
}
