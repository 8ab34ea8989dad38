using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.DiveSync;

public sealed class V4SyncPlannerTests : IDisposable
{
    private readonly AccountSession _session = new ServiceCredentials("ines@example.com", "", "", null).OpenSession();
    private readonly SyncProcessContext _context;

    public V4SyncPlannerTests() => _context = new(_session, new MemoryCache(), null!, null!, null!) { SyncedAt = OneDive.At(60), LastKnownSyncTime = OneDive.At(20) };

    public void Dispose() => _session.Dispose();

    /// <param name="here">See <see cref="OneDive"/>.</param>
    /// <param name="moves">What comes from the cloud, and what goes there.</param>
    [Theory]
    [InlineData("", "", "")]
    [InlineData("gone:5", "dive:5", "gone>")]
    [InlineData("qnf:1-5", "qnf:1-5 dive:5", "")]
    [InlineData("qnf:1-5", "", "dive> log>")]
    [InlineData("", "qnf:1-5 dive:5", "<log")]
    [InlineData("", "dive:5", "<dive")]
    // The better format stands. Of two of the same format the cloud's is looked at first, whichever is the later.
    [InlineData("qnf:1-5", "clouddb:2-5 dive:5", "log>")]
    [InlineData("clouddb:2-5", "qnf:1-5 dive:5", "<log")]
    [InlineData("clouddb:1-5", "clouddb:1-7 dive:5", "")]
    [InlineData("clouddb:2-5", "clouddb:1-5 dive:5", "<log")]
    [InlineData("clouddb:1-5", "clouddb:2-5 dive:5", "<log")]
    // One that is damaged here stands nowhere.
    [InlineData("qnf:1-5", "later:2-5 dive:5", "")]
    [InlineData("later:1-5", "qnf:2-5 dive:5", "")]
    [InlineData("qnf:1-5 damaged", "clouddb:1-5 dive:5", "<log")]
    [InlineData("qnf:1-5 damaged", "", "")]
    // The records of details.
    [InlineData("notes:5A", "notes:5A", "")]
    [InlineData("notes:5A", "notes:5B", "<notes")]
    [InlineData("notes:5A", "notes:7A", "<notes")]
    [InlineData("notes:7A", "notes:5A", "<notes notes>")]
    [InlineData("notes:7A gone:7", "notes:5A gone:7", "")]
    // An edit that no run has seen yet, one that an earlier run has seen, and one ahead of the clock.
    [InlineData("qnf:1-5 notes:30A edit:30", "qnf:1-5 dive:5 notes:40A", "<notes notes>")]
    [InlineData("qnf:1-5 notes:30A edit:20", "qnf:1-5 dive:5 notes:40A", "<notes")]
    [InlineData("qnf:1-5 notes:30A edit:99", "qnf:1-5 dive:5 notes:30A", "")]
    // Nobody has deleted the dive here yet: it is planned for the dive and for its log.
    [InlineData("qnf:1-3", "qnf:1-3 dive:3 gone:5", "<gone <gone")]
    [InlineData("qnf:1-9", "qnf:1-3 dive:3 gone:5", "dive> log>")]
    public void The_last_change_moves(string here, string there, string moves)
    {
        V4SyncPlanner.PlanSyncWithContext(_context, new(OneDive.Here(here), OneDive.There(there), []));
        Assert.Equal(moves, Moves());
    }

    [Fact]
    public void Details_that_go_to_the_cloud_have_the_time_of_the_run_on_both_sides_and_the_cloud_s_own_is_still_known()
    {
        var (here, there) = (OneDive.Here("notes:7A"), OneDive.There("notes:5B"));
        V4SyncPlanner.PlanSyncWithContext(_context, new(here, there, []));
        Assert.All(here.Details.Concat(there.Details), record => Assert.Equal(_context.SyncedAt, record.LastModifiedServerTime));
        Assert.True(_context.CloudDetails[OneDive.Id].IsInStepWith(OneDive.There("notes:5B").Details[0]));
    }

    [Fact]
    public void A_dive_that_one_side_has_twice_ends_the_planning()
    {
        Assert.Throws<ArgumentException>(() => V4SyncPlanner.PlanSyncWithContext(_context, new(OneDive.Here("notes:5A notes:6A"), OneDive.There(""), [])));
        Assert.Throws<ArgumentException>(() => V4SyncPlanner.PlanSyncWithContext(_context, new(OneDive.Here(""), OneDive.There("qnf:1-5 qnf:1-5"), [])));
    }

    [Fact]
    public void Support_reads_what_was_planned()
    {
        V4SyncPlanner.PlanSyncWithContext(_context, new(OneDive.Here("qnf:1-3 notes:7A"), OneDive.There("qnf:1-3 dive:3 notes:5A gone:5"), []));
        Assert.Equal(
            """
            Local       - log_data  [1]
            Localmeta   - DivesLogs [1]
            LocalMeta	- Details   [1]
            LocalMeta	- Deletes   [0]

            Remote    - log_data  [1]
            RemoteMeta- DiveLogs  [1]
            RemoteMeta- Details   [1]
            RemoteMeta- Deletes   [1]

            Download    - log_data  [0]
            Download	- Dives     [0]
            Download	- Details   [1]
            Download	- Deletes   []

            Upload	- log_data     [0]
            Upload	- Dives     [0]
            Upload	- Details   [1]
            Upload	- Deletes   [0]

            """,
            _context.DiveLogPlanningReport);
        Assert.Equal(
            """
            Remote Delete Report

            Remote Alive:  Count 0

            Remote Dead:  Count 1
            Remote Dead:  logTime[2026-05-03 12:00:03] deletedAt[2026-05-03 12:00:05] Id[42]

            Local Delete Report

            Local Alive:  Count 0

            Local Dead:  Count 1
            Local Dead:  logTime[2026-05-03 12:00:03] deletedAt[2026-05-03 12:00:05] Id[42]
            """,
            string.Join('\n', _context.DeleteReport));

        var details = string.Concat(_context.DetailPlanningReport);
        Assert.StartsWith(
            """
            DetailsUpdatePlanList
            42 [ToBoth]
            {"syncMetaUpload":true,"detailChangedUpload":false,"updateToCloud":true,"updateFromCloud":true,"localDetailsLMST":"2026-05-03T12:00:07",
            """,
            details,
            StringComparison.Ordinal);
        Assert.Contains("\n\n\nPlanned\nNote: the meta LastModifiedTimeStamps are mutated in the planning process to ensure the local writes and remote pushes are", details, StringComparison.Ordinal);
        Assert.Contains("So this is easier to to do.\n* Refer to the above detail planning for accurate meta times and below are times used to write local and remote.\nToDownload: [\n", details, StringComparison.Ordinal);
    }

    [Theory]
    [InlineData("42", 5, true)]
    [InlineData("42", 4, false)]
    [InlineData("43", 1, true)]
    [InlineData("uddf-1", 5, false)]
    public void A_log_that_the_cloud_lacks_or_has_in_an_earlier_state_should_go_there(string id, int modified, bool should)
        => Assert.Equal(should, V4SyncPlanner.ShouldPushOnline(new() { log_id = id, modified_unixtime = OneDive.UnixTimeAt(modified) }, OneDive.There("dive:4").DiveLogs));

    private string Moves()
    {
        var (download, insert, upload) = (_context.ToDownloadResource, _context.ToInsertAndUpdateResource, _context.ToUploadResource);
        (string Move, int Count)[] moves =
        [
            ("<dive", download.DiveLogMetas!.Count), ("<log", _context.LogDataListToDownload.Count), ("<notes", download.DetailsMetas!.Count), ("<gone", insert.DeletesMetas!.Count),
            ("dive>", upload.DiveLogMetas!.Count), ("log>", _context.LogDataListToUpload.Count), ("notes>", upload.DetailsMetas!.Count), ("gone>", upload.DeletesMetas!.Count),
        ];
        return string.Join(' ', moves.SelectMany(move => Enumerable.Repeat(move.Move, move.Count)));
    }
}
