/*
 * Runs the account-wide calls of CloudService, and the callers for sync status, single dives and
 * callbacks, against a LocalCloud in a temporary folder. The constructor signs one account in and
 * shares a single login object among the services. Tests prepare the cloud by writing records, by
 * setting OtherAnswer on a recorded function or by staging a fault. They then check what the call
 * returns, which events or callbacks it raised and what the cloud holds or was sent.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

public sealed class CloudServiceTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly LambdAuthLogin _login;
    private readonly CloudService _service;
    private readonly ServiceCredentials _ines;
    private readonly AccountSession _session;

    public CloudServiceTests()
    {
        _cloud = new LocalCloud(_folder.Path);
        _login = new(_cloud.Deployment);
        _service = new(_login, new(_login));
        _ines = _cloud.SignIn("ines@example.com");
        _session = _ines.OpenSession();
    }

    public void Dispose()
    {
        _session.Dispose();
        _cloud.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task The_makers_news_need_no_account()
    {
        // Recording has to start before the call, because the payload checked below is taken from
        // it.
        var status = _cloud.Record("SystemServerStatus2:v1");
        Assert.Equal(60, (await _service.CheckServerStatus2()).data!.serverCheckFrequencyMin);
        Assert.Equal(("ANDROID", CVCApp.AppVersion), ((string?)status.Payloads[0]["os"], (string?)status.Payloads[0]["appVersion"]));

        // A status other than 0 is handed on with its message and without data; an answer that is
        // not JSON becomes status 1 with a message made on this side.
        status.OtherAnswer = """{"status":3,"message":"Closed"}""";
        var refused = await _service.CheckServerStatus2();
        status.OtherAnswer = "<html>";
        var unreadable = await _service.CheckServerStatus2();
        Assert.Equal([(3, "Closed", null), (1, "Serialization failure", null)], new[] { refused, unreadable }.Select(answer => (answer.status, answer.message, answer.data)));
    }

    /// <summary>Neither the other account nor this one's sign-in is touched.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Deleting_goes_on_until_the_cloud_has_no_dive_of_the_account(bool theOlderWay)
    {
        var jo = _cloud.SignIn("jo@example.com");
        foreach (var owner in new[] { _ines, jo })
        {
            // Both accounts get the same 300 ids in four kinds, so a deletion that ignored the
            // owner would empty the other account as well.
            foreach (var kind in new[] { DiveKinds.DiveLogs, DiveKinds.Details, DiveKinds.Deletes, DiveKinds.RawLogs })
                _cloud.RecordsOf(owner.IdentityId!).Write(kind, null, () => Enumerable.Range(0, 300).ToList().ForEach(id => _cloud.RecordsOf(owner.IdentityId!).Put(kind, $"{id}", new { id })));
        }

        if (theOlderWay)
        {
            // Null is the success of this call; a failure comes back as an object, as the next
            // test shows.
            Assert.Null(await _service.WipeUserData(_session.Account));
        }
        else
        {
            // One call may leave records behind, so it is repeated until the answer says it is
            // complete. Four incomplete answers are tolerated; a fifth fails the test instead of
            // looping forever.
            var calls = 0;
            while (!(await _service.DeleteUserDataAsync(_ines.IdentityId, "ines@example.com", _ines.Token, null)).data!.IsComplete) Assert.True(++calls < 5);
            Assert.Empty(_cloud.RecordsOf(_ines.IdentityId!).All(DiveKinds.RawLogs));
        }

        Assert.Empty(new[] { DiveKinds.DiveLogs, DiveKinds.Details, DiveKinds.Deletes }.SelectMany(_cloud.RecordsOf(_ines.IdentityId!).All));
        Assert.Equal(300, _cloud.RecordsOf(jo.IdentityId!).All(DiveKinds.DiveLogs).Count);
        // This call succeeds after the deletion, which shows that the account can still be used.
        Assert.True((await _service.RepairServerSyncV3Metadata(_session.Account)).succeeded);
    }

    [Fact]
    public async Task A_deletion_that_fails_says_so()
    {
        var wipe = _cloud.Record("WipeDataForUser:PROD");
        // Three ways to fail, three codes: an answer that gives a reason is 3, an empty one is 2,
        // and one that never came from the cloud is 1.
        wipe.OtherAnswer = """{"reason":"Locked","failureCode":7}""";
        Assert.Equal(new(3, "Failure in Deserialize: 7 Locked"), await _service.WipeUserData(_session.Account));
        wipe.OtherAnswer = "null";
        Assert.Equal(new(2, "Could not deserialize response: Response null."), await _service.WipeUserData(_session.Account));
        // The fault is staged for any function, so it meets both the wipe and the deletion after
        // it, and it goes before the "null" that is still set.
        _cloud.Faults.Stage("*", CloudFaults.LoginPage);
        Assert.Equal(new(1, "Error calling Invoke Lambda: Network Unavailable"), await _service.WipeUserData(_session.Account));
        Assert.Equal((1, "Serialization failure"), await Delete());

        async Task<(int, string?)> Delete()
        {
            var answer = await _service.DeleteUserDataAsync(_ines.IdentityId, "ines@example.com", _ines.Token, null);
            return (answer.status, answer.message);
        }
    }

    [Fact]
    public async Task An_account_hears_the_clouds_time_and_its_last_change()
    {
        // The handlers share one list, so its final content proves the order of the events and
        // that none was raised twice.
        var told = new List<object>();
        _service.OnVersionCheck += told.Add;
        var sync = new CloudServiceSync(_login);
        sync.OnGetServerSyncStatusSuccess += told.Add;
        sync.OnGetServerSyncStatusFail += (code, message) => told.Add((code, message));
        // The raw log is the account's one record, so its time must be the last change that the
        // status reports.
        _cloud.RecordsOf(_ines.IdentityId!).Put(DiveKinds.RawLogs, "1", "{}");

        var version = (await _service.GetCurrentCloudVersion(_session.Account)).data!;
        var status = (await sync.GetServerSyncStatus(_ines))!;
        Assert.Equal(_cloud.RecordsOf(_ines.IdentityId!).Find(DiveKinds.RawLogs, "1")!.Time, status.LastModifiedDateTimeUTC);
        // A refusal returns null and raises the failure event with code and message, without the
        // success event.
        _cloud.Record("SyncGetUpdateStatus:PROD").OtherAnswer = """{"status":5,"message":"Busy"}""";
        Assert.Null(await sync.GetServerSyncStatus(_ines));
        Assert.Equal([version, status, (5, "Busy")], told);
    }

    [Fact]
    public async Task Single_dives_go_and_come_without_sync()
    {
        var calls = new SingleDiveCalls(_login, _session);
        var dives = SampleDives.Daily(3).ToArray();
        foreach (var dive in dives) dive.DiveLogDetails = new(dive.GetId()) { Notes = { Value = "Seal" } };
        string[] ids = [.. dives.Select(dive => dive.GetId())];
        Assert.Equal(ids, await calls.PutDiveLogs(dives));
        Assert.True(await calls.PutDiveDetails(dives));
        Assert.True(await calls.DeleteDiveLogs([ids[2]]));
        // An empty list counts as done and makes no call; the count at the end finds just the one
        // for the third dive.
        Assert.True(await calls.DeleteDiveLogs([]));

        var received = await calls.GetDiveLogs(ids);
        Assert.Equal(ids[..2], received.Select(dive => dive.GetId()));
        Assert.Equal(dives[0].DiveLogSamples.Count, received[0].DiveLogSamples.Count);
        Assert.Equal(["Seal", "Seal"], (await calls.GetDiveDetails(ids))!.Select(details => details.Notes.Value));
        // The deleted dive no longer comes with its data, but the summaries still list it, marked
        // as deleted.
        Assert.Equal(ids.Select(id => (id, id == ids[2])), (await calls.GetDiveLogSummaries(default))!.Items!.Select(item => (item.DiveID!, item.Deleted)));
        Assert.Equal(1, _cloud.Calls.Count(call => call.StartsWith("DeleteDiveLogs", StringComparison.Ordinal)));
    }

    [Fact]
    public async Task Who_wants_to_be_called_back_is_called_once()
    {
        var (told, sync) = (new List<string>(), new SyncCloudService(_login, _session));
        void Fail(int code, string? message) => told.Add($"{code}");
        // Without metadata nothing is sent, even though a deletion is given: success is told with
        // the default time and no ids.
        await sync.SetDeletes("any", [], [new() { DiveID = "1" }], (time, ids) => told.Add($"{time == default} {ids!.Count}"), Fail);
        Assert.DoesNotContain(_cloud.Calls, call => call.StartsWith("PutDeletes", StringComparison.Ordinal));
        await sync.SetDeletes(null, [new() { Id = "1" }], [new() { DiveID = "1" }], (time, _) => told.Add($"{time == default}"), Fail);
        // A token the cloud does not accept leads to the failure callback with 102, and "taken"
        // must not appear.
        await sync.SetDeletes("old", [new() { Id = "1" }], [], (_, _) => told.Add("taken"), Fail);
        // Finds the deletion that the second SetDeletes stored; the refused third one changed
        // nothing about it.
        await sync.GetDeletesByIds(["1"], deletes => told.Add(deletes.Single().DiveID), Fail);
        Assert.Equal(["True 0", "False", "102", "1"], told);
    }
}
