/*
 * Checks what V4SyncAlterCloud.AlterCloud sends and reports, without the steps that come before it
 * in a whole run. Each test imports dives into _boat, has Plan make a run that lists them for
 * upload, and gives it to Send, which fetches the cloud's tokens and starts the upload. Damage to
 * the store, staged faults and edits by the diver are put in before Send. What arrived is read
 * back through the run's own cloud services.
 */
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class V4SyncAlterCloudTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly LocalCloud _cloud;
    private readonly SyncedInstallation _boat;
    private readonly List<ProgressEvent> _progress = [];

    public V4SyncAlterCloudTests()
    {
        _cloud = new LocalCloud(_folder.File("cloud"));
        _boat = new(_cloud, _cloud.SignIn("ines@example.com"), _folder.File("boat"), _loop, _settings);
    }

    public void Dispose()
    {
        // The installation goes first, since closing it still pumps the loop, and the folder last,
        // since the database and the cloud's files lie in it.
        _boat.Dispose();
        _settings.Dispose();
        _cloud.Dispose();
        _loop.Dispose();
        _log.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void Only_whole_dives_are_sent_and_counted_and_details_go_with_their_own_record()
    {
        var ids = _boat.Import(SampleDives.Daily(3));
        var damaged = _boat.Store.LogDataTablePersistence.GetLogData(ids[1])!;
        // Half the bytes stay, so the row exists but holds no whole log. Plan still lists ids[1],
        // and it is up to AlterCloud to leave it out: of three dives, the first and the third are
        // sent.
        damaged.data_bytes_1 = damaged.data_bytes_1![..(damaged.data_bytes_1!.Length / 2)];
        _boat.Store.LogDataTablePersistence.WriteLogData(damaged);
        var run = Plan(ids);
        // The diver goes on writing while the run is planned.
        _boat.Note(ids[0], details => details.Notes.Value = "Turtles");
        var report = Send(run);

        string[] sent = [ids[0], ids[2]];
        // Null only if all four kinds went through; otherwise the assertion shows the first reason
        // found.
        Assert.Null(report.DiveLogFailureReason ?? report.DetailsFailureReason ?? report.DeletesFailureReason ?? report.LogDataFailureReason);
        Assert.Equal(sent, report.DiveLogsChanged!.Select(record => record.Id));
        Assert.Equal(sent, report.LogDataChanged!.Select(log => log.log_id));
        Assert.Equal(sent, _loop.PumpUntil(run.RawLogs.GetLogDataSyncInfoAsync()).Logs!.Select(log => log.log_id).Order());
        Assert.Equal(sent, _loop.PumpUntil(run.CloudService.GetDiveLogSyncMetadataSinceAsync(default)).SyncV3Metadata!.Select(record => record.Id).Order());
        Assert.Equal("Turtles", _loop.PumpUntil(run.CloudService.GetDiveLogDetailsByIdsAsync([ids[0]])).DiveLogDetails.Single().Notes.Value);
        // Plan stamps its records with the time of planning, and the note comes after that. The
        // store and the cloud must agree on the details records all the same; they are compared as
        // sets because their order does not matter.
        Assert.Equal(
            _loop.PumpUntil(_boat.Store.GetDiveLogDetailsSyncMetadataSinceAsync(default)).ToHashSet(),
            _loop.PumpUntil(run.CloudService.GetDiveLogDetailsSyncMetadataSinceAsync(default)).SyncV3Metadata!.ToHashSet());
        Assert.Equal([0, 20, 30, 40, 50, 60, 70, 100], _progress.Select(progress => (int)(progress.numerator * 100 / progress.denominator)));
    }

    [Fact]
    public void A_log_that_is_too_large_stays_here_and_is_no_failure()
    {
        // Random bytes hardly compress, so these 5,242,880 stay too large even if they are packed.
        // The fixed seed gives the same bytes in each run.
        var noise = new byte[5 * 1024 * 1024];
        new Random(1).NextBytes(noise);
        _boat.Store.LogDataTablePersistence.WriteLogData(new log_data { log_id = "9", format = "of a later version", data_bytes_1 = noise });
        string[] ids = [.. _boat.Import(SampleDives.Daily(1)), "9"];
        var run = Plan(ids);
        var report = Send(run);
        Assert.Null(report.LogDataFailureReason);
        Assert.Equal([ids[0]], report.LogDataChanged!.Select(log => log.log_id));
        Assert.Contains(run.Logs, line => line.StartsWith("The dive 9 is too large", StringComparison.Ordinal));
    }

    /// <summary>
    /// The codes stand in the order dive logs, details, deletions, raw logs, with 0 for no failure:
    /// 0, 3026, 0, 0 means that only the details failed. Plan lists no deletions, yet the fault in
    /// PutDeletes gives 3029, so that call is made even with nothing to delete.
    /// </summary>
    [Theory]
    [InlineData("PutDiveLogs", "500", 3023, 0, 0, 0)]
    [InlineData("PutDiveLogDetails", "500", 0, 3026, 0, 0)]
    [InlineData("PutDeletes", "500", 0, 0, 3029, 0)]
    [InlineData("PutLogdata", "500", 0, 0, 0, 3030)]
    public void A_kind_that_fails_stops_no_other(string function, string fault, params int[] codes)
    {
        _cloud.Faults.Stage(function, fault);
        var run = Plan(_boat.Import(SampleDives.Daily(1)));
        var report = Send(run);
        SyncFailureReason?[] reasons = [report.DiveLogFailureReason, report.DetailsFailureReason, report.DeletesFailureReason, report.LogDataFailureReason];
        Assert.Equal(codes, reasons.Select(reason => reason?.Code ?? 0));
        Assert.Equal(function == "PutLogdata" ? 0 : 1, _loop.PumpUntil(run.RawLogs.GetLogDataSyncInfoAsync()).Logs!.Count);
    }

    [Fact]
    public void What_the_cloud_leaves_out_is_remembered()
    {
        // The answer is a success, with ErrorCode 0, and still names an item it left out. That
        // must not get lost, so the id has to turn up in UnprocessedIds.
        _cloud.Record("PutDiveLogDetails:PROD-1-4-2").OtherAnswer = """{"ErrorCode":0,"Token":"2","UnprocessedItems":["7"]}""";
        var run = Plan(_boat.Import(SampleDives.Daily(1)));
        Send(run);
        Assert.Equal(["7"], run.UnprocessedIds);
    }

    /// <summary>
    /// Fills in by hand what a run would have found out by comparing: every id goes up as dive log,
    /// details and raw log, and none as a deletion. The raw logs' entries are read from the store,
    /// so their rows must be written before this is called.
    /// </summary>
    private SyncProcessContext Plan(IReadOnlyList<string> ids)
    {
        var cloud = new SyncCloud(new(_cloud.Deployment));
        var run = new SyncProcessContext(_boat.Session, _boat.Cache, _boat.Store, cloud.DivesOf(_boat.Session), cloud.RawLogsOf(_boat.Session));
        SyncV3Metadata[] records = [.. ids.Select(id => new SyncV3Metadata { Id = id, LastModifiedServerTime = RemoteDateTime.UtcNow })];
        (run.ToUploadResource.DiveLogMetas, run.ToUploadResource.DetailsMetas, run.ToUploadResource.DeletesMetas) = (records, records, []);
        run.LogDataListToUpload = _loop.PumpUntil(_boat.Store.GetLogDataSyncInfoAsync(ids));
        run.LogDataDTOHeaderModes = ids.ToDictionary(id => id, _ => 3);
        return run;
    }

    private RemoteSyncV3Report Send(SyncProcessContext run)
    {
        var (diveLogs, details, deletes) = (
            run.CloudService.GetDiveLogSyncMetadataSinceAsync(default),
            run.CloudService.GetDiveLogDetailsSyncMetadataSinceAsync(default),
            run.CloudService.GetDeleteSyncMetadataSinceAsync(default));
        // AlterCloud needs the tokens of all three listings. Once this returns the tasks are
        // complete, so reading Result below does not block the thread that pumps the loop.
        _loop.PumpUntil(Task.WhenAll(diveLogs, details, deletes));
        var cloud = new CloudListing { DiveLogToken = diveLogs.Result.Token, DetailsToken = details.Result.Token, DeleteToken = deletes.Result.Token };
        return _loop.PumpUntil(V4SyncAlterCloud.AlterCloud(run, cloud, _progress.Add, default));
    }
}
