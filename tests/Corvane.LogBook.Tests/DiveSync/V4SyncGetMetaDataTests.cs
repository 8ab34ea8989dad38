/*
 * Checks the two steps that collect what a sync compares: GatherRemoteData lists what the cloud
 * has, GetLocalData what the log book has. The tests call them directly with a context from
 * NewRun, on a cache in memory, so no installation or main loop is needed. The tests of the
 * cloud's side pass no store, while the local one opens a database and fills it by hand.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class V4SyncGetMetaDataTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly ServiceCredentials _account;
    private readonly AccountSession _session;

    public V4SyncGetMetaDataTests()
    {
        _cloud = new LocalCloud(_folder.File("cloud"));
        _account = _cloud.SignIn("ines@example.com");
        _session = _account.OpenSession();
    }

    public void Dispose()
    {
        _session.Dispose();
        _cloud.Dispose();
        _folder.Dispose();
    }

    /// <summary>The first failure is the one to tell of.</summary>
    [Theory]
    [InlineData("""{"errorMessage":"No."}""", """{"errorMessage":"No."}""", "{}", 2)]
    [InlineData(null, """{"errorMessage":"No."}""", """{"ErrorCode":7,"ErrorMessage":"Closed"}""", 3)]
    [InlineData(null, null, """{"ErrorCode":7,"ErrorMessage":"Closed"}""", 10)]
    [InlineData(null, null, "null", 10)]
    public async Task A_cloud_that_does_not_tell_everything_is_not_taken_for_an_empty_one(string? details, string? deletes, string rawLogs, int status)
    {
        // Null leaves the cloud's own answer in place. In the first row details and deletions both
        // fail, and status 2 is that of the details; in the second, deletions and raw logs fail,
        // and 3 is that of the deletions. Only when raw logs fail alone is it 10.
        _cloud.Record("GetDiveLogDetailsSyncV3MetaDataSince:PROD-1-4-2").OtherAnswer = details;
        _cloud.Record("GetDeleteSyncV3MetaDataSince:PROD").OtherAnswer = deletes;
        _cloud.Record("GetLogData:PROD-2-8-4").OtherAnswer = rawLogs;
        var run = NewRun(new MemoryCache(), null!);
        Assert.Null(await V4SyncGetMetaData.GatherRemoteData(run, default));
        Assert.Equal(status, run.SyncV3Result.StatusCode);
        // The text null is valid JSON but holds no answer, which gives the parse error 3020. An
        // error the cloud states itself is passed on with its code and message.
        if (status == 10) Assert.Equal(rawLogs == "null" ? new(3020, "GETLOGDATA_PARSE_ERROR") : new SyncFailureReason(7, "Closed"), run.SyncV3Result.SyncFailReason);
    }

    [Fact]
    public async Task A_raw_log_that_comes_while_the_cloud_is_asked_is_not_missed()
    {
        var records = _cloud.RecordsOf(_account.IdentityId!);
        records.Put(DiveKinds.DiveLogs, OneDive.Id, "", OneDive.There("dive:5").DiveLogs[0]);
        var listed = _cloud.Faults.Hold("GetLogData", call: 1);
        // Not awaited here, because it cannot finish before LetGo. The raw log is put in while the
        // call is held.
        var gathering = V4SyncGetMetaData.GatherRemoteData(NewRun(new MemoryCache(), null!), default);
        await listed.Ready;
        records.Put(DiveKinds.RawLogs, OneDive.Id, OneDive.There("qnf:1-5").RawLogs[0]);
        listed.LetGo();
        Assert.Equal(OneDive.UnixTimeAt(1), (await gathering)!.RawLogs.Single().created_unixtime);
    }

    [Fact]
    public async Task Dives_that_are_never_synced_stay_out_but_not_their_deletions()
    {
        using var store = LogBookFile.Open(_folder.File("dives.db"));
        store.LogDataTablePersistence.WriteLogData(new log_data { log_id = "1" }, new log_data { log_id = "2" }, new log_data { log_id = "not in the cache" });
        SyncV3Metadata[] records = [new() { Id = "1" }, new() { Id = "2" }];
        store.Connection.InsertOrReplaceAll(records.Select(record => record.To<SyncV3MetadataDiveDetail>()));
        DataService.AddOrUpdateDeletions(store.Connection, records);
        var run = NewRun(new MemoryCache(Dive("1", mode: 0), Dive("2", mode: 8)), store);

        var local = await V4SyncGetMetaData.GetLocalData(run);
        // Dive 1 has mode 0 and stays. Dive 2, with mode 8, is left out of raw logs and details,
        // and so is the row that the cache does not know. Both deletions are listed, the one of
        // dive 2 included.
        Assert.Equal(("1", "1", 2), (local.RawLogs.Single().log_id, local.Details.Single().Id, local.Deletes.Count));

        static DiveLog Dive(string id, byte mode) => new() { DiveID = id, DiveLogHeader = new() { Mode = mode }, DiveLogDetails = new(id) };
    }

    private SyncProcessContext NewRun(MemoryCache cache, DataService store)
    {
        var cloud = new SyncCloud(new(_cloud.Deployment));
        return new(_session, cache, store, cloud.DivesOf(_session), cloud.RawLogsOf(_session));
    }
}
