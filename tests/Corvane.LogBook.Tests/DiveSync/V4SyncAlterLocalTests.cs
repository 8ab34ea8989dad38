/*
 * Runs whole syncs of two installations of one account, _boat and _home, against the same local
 * cloud, and compares what each ends up with. A dive travels by a run of the one that has it and
 * then a run of the other, so the order of the arguments to Sync matters. In between, the tests
 * damage rows or cloud records, stage faults, or hold a call while the diver does something. Each
 * test ends with AssertQuiet, which shows that the two have settled and do not go on sending.
 */
using Corvane.Dives;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.DiveSync;

/// <summary>What a run takes in from the cloud, and what it answers.</summary>
public sealed class V4SyncAlterLocalTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly LocalCloud _cloud;
    /// <summary>
    /// The account's records in the cloud itself, read and changed here without a run.
    /// </summary>
    private readonly CloudRecords _inCloud;
    private readonly SyncedInstallation _boat;
    private readonly SyncedInstallation _home;

    public V4SyncAlterLocalTests()
    {
        _cloud = new LocalCloud(_folder.File("cloud"));
        var account = _cloud.SignIn("ines@example.com");
        _inCloud = _cloud.RecordsOf(account.IdentityId!);
        _boat = new(_cloud, account, _folder.File("boat"), _loop, _settings);
        _home = new(_cloud, account, _folder.File("home"), _loop, _settings);
    }

    public void Dispose()
    {
        _boat.Dispose();
        _home.Dispose();
        _settings.Dispose();
        _cloud.Dispose();
        _loop.Dispose();
        _log.Dispose();
        _folder.Dispose();
    }

    /// <summary>Copies by their number of samples: the dive computer's own bytes count more than a transcript, and the whole log most.</summary>
    [Theory]
    [InlineData(TrialDives.Whole, 3)]
    [InlineData(3, TrialDives.Whole)]
    [InlineData(3, 5)]
    [InlineData(5, 3)]
    [InlineData(TrialDives.Transcript, 2)]
    [InlineData(2, TrialDives.Transcript)]
    public void The_best_copy_of_a_log_gets_everywhere(int first, int second)
    {
        TakeIn(_boat, first);
        Sync(_boat);
        // Makes the second copy the later one. With 5 and then 3 samples the newer copy is the
        // worse, so a rule that prefers the latest would fail.
        _loop.Advance(TimeSpan.FromMinutes(1));
        TakeIn(_home, second);
        Sync(_home, _boat, _home);

        // The larger number is the better copy only because the constants of TrialDives fit in
        // with the sample counts: Transcript lies below 2 and Whole above 3.
        var best = LogState.Of(CopyOf(Math.Max(first, second))).Hash;
        Assert.All([_boat, _home], installation => Assert.Equal(best, LogState.Of(LogOf(installation)).Hash));
        Assert.Equal(best, Assert.Single(LogBookState.Read(_inCloud).Dives.Values).Log!.Hash);
        AssertQuiet();
    }

    [Fact]
    public void A_damaged_copy_gives_way_on_either_side()
    {
        TakeIn(_boat, TrialDives.Whole);
        Sync(_boat, _home);
        var (id, good) = (TrialDives.NameOf(0), LogState.Of(LogOf(_boat)).Hash);

        // This goes past the cache, which would still know the good log; hence the rebuild, and
        // Use before it because the cache is called directly.
        _home.Store.Connection.Execute("UPDATE log_data SET data_bytes_1=x'00' WHERE log_id=?", id);
        _home.Use();
        _loop.PumpUntil(_home.Cache.RebuildCacheAsync());
        Sync(_home);
        Assert.Equal(good, LogState.Of(LogOf(_home)).Hash);

        // Both installations hold the good log now, and the damaged record in the cloud bears a
        // later time than theirs. It must be replaced, not fetched.
        var record = JObject.Parse(_inCloud.Find(DiveKinds.RawLogs, id)!.Body);
        (record["data_bytes_1"], record["created_unixtime"]) = ("AAAA", (uint)record["created_unixtime"]! + 100);
        _inCloud.Put(DiveKinds.RawLogs, id, record);
        Sync(_boat, _home);
        Assert.All([_boat, _home], installation => Assert.Equal(good, LogState.Of(LogOf(installation)).Hash));
        Assert.Equal(good, LogBookState.Read(_inCloud).Dives[id].Log!.Hash);
        AssertQuiet();
    }

    [Fact]
    public void Dives_come_with_their_notes_some_at_a_time_and_what_has_come_stays()
    {
        var ids = _boat.Import(SampleDives.Daily(170));
        _boat.Note(ids[5], details => Write(details.Notes, "Turtles"));
        Sync(_boat);
        // Counted after the run of _boat, whose own calls would otherwise shift the one that is to
        // fail.
        var calls = _cloud.Calls.Count(call => call.Contains("GetLogData", StringComparison.Ordinal));
        // The listing comes first, then 80 dives with each call.
        _cloud.Faults.Stage("GetLogData", "400", calls + 3);
        var announced = new List<int>();
        _home.Cache.Invalidated += (_, change) => announced.Add(change.NewIds.Count);

        var run = _home.Sync();
        Assert.NotNull(run.SyncV3Result.LocalChangeReport.LogDataFailureReason);
        Assert.NotEqual(SyncV3Result.STATUS_SUCCESS, run.SyncV3Result.StatusCode);
        // The 170 dives make calls of 80, 80 and 10. Call 1 is the listing, call 2 brings 80, call
        // 3 fails, and call 4 still brings the last 10, so 90 dives are there. The next run
        // fetches the missing 80.
        Assert.Equal([80, 10], announced);
        Assert.Equal(90, _home.Dives.Count);

        Sync(_home);
        Assert.Equal(ids.Order(), _home.Dives.Select(dive => dive.DiveID).Order());
        Assert.Equal("Turtles", _home.Cache.GetDiveLog(ids[5])!.DiveLogDetails.Notes.Value);
        AssertQuiet();
    }

    /// <summary>While a dive is on the line, the diver notes something about one that is to go, and deletes one that is to come.</summary>
    [Fact]
    public void What_the_diver_does_meanwhile_counts()
    {
        var ids = _boat.Import(SampleDives.Daily(2));
        Sync(_boat, _home);
        _loop.Advance(TimeSpan.FromMinutes(1));
        _boat.Use();
        _loop.PumpUntil(_boat.Cache.DeleteAsync([ids[0]]));
        _boat.Import(SampleDives.Daily(1, firstDay: 7));
        Sync(_boat);

        _loop.Advance(TimeSpan.FromMinutes(1));
        // The listing is the first call from here and the new dive's log the second. When that one
        // is held, _home has already seen in the cloud that ids[0] is deleted, but the run is not
        // over.
        var held = _cloud.Faults.Hold("GetLogData", _cloud.Calls.Count(call => call.Contains("GetLogData", StringComparison.Ordinal)) + 2);
        var run = _home.Begin();
        _loop.PumpUntil(held.Ready);
        _home.Note(ids[0], details => Write(details.Notes, "Turtles"));
        // Needs no Use of its own, since Note has just made _home the current installation.
        _loop.PumpUntil(_home.Cache.DeleteAsync([ids[1]]));
        held.LetGo();
        _loop.PumpUntil(() => run.ProcessMessageStatus is not null && _home.Controller.ActiveSyncContextCount == 0);
        Assert.Equal("Turtles", _home.Cache.GetDiveLog(ids[0])?.DiveLogDetails.Notes.Value);

        Sync(_home, _boat, _home);
        foreach (var installation in new[] { _boat, _home })
        {
            Assert.Equal("Turtles", installation.Cache.GetDiveLog(ids[0])?.DiveLogDetails.Notes.Value);
            Assert.Null(installation.Cache.GetDiveLog(ids[1]));
            // These are ids[0], whose note is later than its deletion, and the dive of day 7;
            // ids[1] is gone from both.
            Assert.Equal(2, installation.Dives.Count);
        }

        AssertQuiet();
    }

    [Fact]
    public void Records_that_cannot_be_read_are_named_and_stop_no_others()
    {
        var ids = _boat.Import(SampleDives.Daily(5));
        Sync(_boat);
        // What the cloud lists cannot be read there either.
        Change(DiveKinds.RawLogs, ids[4], record => record["created_unixtime"] = "yesterday");
        Change(DiveKinds.RawLogs, ids[0], record => record["data_bytes_1"] = "AAAA");
        Change(DiveKinds.RawLogs, ids[1], record => record["format_version"] = "the latest");
        Change(DiveKinds.Details, ids[2], record => record["DataVersion"] = "the third");

        var run = _home.Sync();
        // Unreadable records count neither as a failure nor as unprocessed, so the run succeeds.
        // Of five dives, 0, 1 and 4 have no usable log, which leaves 2 and 3.
        Assert.Equal((0, 0), (run.SyncV3Result.StatusCode, run.UnprocessedIds.Count));
        // Without its notes, since nobody will ever be able to read them.
        Assert.Equal([ids[2], ids[3]], _home.Dives.Select(dive => dive.DiveID).Order());
        Assert.Contains(run.Logs, line => line.StartsWith($"The dive {ids[0]} is left out", StringComparison.Ordinal));
        Assert.Contains(run.Logs, line => line.Contains($"details of the dive {ids[2]}", StringComparison.Ordinal));
        Assert.All([ids[1], ids[4]], id => Assert.Contains(_log.Lines, line => line.Contains($"record of {id} cannot be read", StringComparison.Ordinal)));

        // Nobody here knows whether these are worse than what would replace them.
        Sync(_boat);
        // The run before this may still send something, as _boat has good copies of all five.
        // After it, nothing may be put again, even for records that stay unreadable.
        AssertQuiet();

        // Puts the changed body back under the metadata it had. An empty metadata text is no JSON
        // and would not parse, so null is passed instead.
        void Change(string kind, string id, Action<JObject> change)
        {
            var record = _inCloud.Find(kind, id)!;
            var body = JObject.Parse(record.Body);
            change(body);
            _inCloud.Put(kind, id, body, record.Metadata.Length > 0 ? JObject.Parse(record.Metadata) : null);
        }
    }

    private static log_data CopyOf(int copy) => TrialDives.Log(0, copy).Open(1).Row;

    private static log_data LogOf(SyncedInstallation installation) => installation.Store.LogDataTablePersistence.GetLogData(TrialDives.NameOf(0))!;

    /// <summary>
    /// Brings in one copy of dive 0, the same dive for every copy, so that copies taken in by two
    /// installations compete.
    /// </summary>
    private void TakeIn(SyncedInstallation installation, int copy)
    {
        installation.Use();
        Assert.Empty(_loop.PumpUntil(installation.Cache.UpsertLogDataAsync([copy], copy => [TrialDives.Log(0, copy)], DiveOrigin.File)).Failures);
    }

    /// <summary>
    /// Moves the clock before stamping, so that the text is later than anything written until now
    /// and wins by its time.
    /// </summary>
    private void Write(XMLNode text, string value)
    {
        _loop.Advance(TimeSpan.FromSeconds(2));
        text.Value = value;
        text.UpdateTimestamp();
    }

    /// <summary>
    /// Runs the installations one after the other, each to its end, and fails at the first that
    /// does not succeed.
    /// </summary>
    private static void Sync(params IEnumerable<SyncedInstallation> installations)
    {
        foreach (var installation in installations)
        {
            var result = installation.Sync().SyncV3Result;
            // A good run has a reason too, one that prints as "(0)".
            Assert.Equal((0, "(0)"), (result.StatusCode, $"{result.SyncFailReason}".Trim()));
        }
    }

    /// <summary>Another run of each finds nothing to do.</summary>
    private void AssertQuiet()
    {
        // Only calls from here on count, and of those only the ones that put something; asking the
        // cloud what it has belongs to any run.
        var calls = _cloud.Calls.Count;
        Sync(_boat, _home);
        Assert.All(_cloud.Calls.Skip(calls), call => Assert.DoesNotContain("Put", call, StringComparison.Ordinal));
    }
}
