/*
 * Tests OrrerySQL against a real SQLite file in a temporary folder, first by itself and then as
 * the last step of an OrreryStorePipeline. The constructor opens the file and creates the tables,
 * which has to happen before the first commit. Commit and Names wrap the store's calls, and Names
 * sorts what it returns, so the tests do not depend on the order of rows.
 */
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.SyncFramework.Tests;

public sealed class OrrerySQLTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();
    private readonly DatabaseConnection _file;
    private readonly OrrerySQL _store;

    public OrrerySQLTests()
    {
        _file = new(_folder.File("records.db"));
        _store = new(_file);
        OrrerySQL.EnsureTables(_file, typeof(TestSite), typeof(StoreDelta));
    }

    /// <summary>
    /// The connection is closed before its folder is deleted, since an open database file cannot be
    /// removed on every platform.
    /// </summary>
    public void Dispose()
    {
        _file.Dispose();
        _log.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task Records_come_back_by_their_ids_and_by_conditions()
    {
        var told = new List<StoreResult>();
        _store.StoreObserver.AddOnEventListener(told.Add);
        // The apostrophe would end a string literal if an id were pasted into the SQL as it is, so
        // this id has to survive the commit, both queries and the deletion.
        await Commit(new() { Id = "Devil's Den", Name = "a" }, new() { Id = "2", Name = "b" });
        var result = await Commit(new() { Id = "2", Name = "c" }, new() { Id = "3", Name = "c" });

        Assert.Equal(("3", "2"), (((TestSite)result.Added!.Single()).Id, ((TestSite)result.Updated!.Single()).Id));
        Assert.Equal(result, told[1]);
        Assert.Equal(["a", "c"], await Names(["Devil's Den", "2", "unknown"]));
        Assert.Equal(["c"], await Names(["Devil's Den", "2"], new WhereClauses("Name = ?") { Values = ["c"] }));
        // One value serves two clauses, because only the first has a placeholder. Both records
        // named c have the default latitude of 0, so both ids come back.
        Assert.Equal(["2", "3"], await _store.GetNIds(typeof(TestSite), new WhereClauses("Name = ?", "Latitude = 0") { Values = ["c"] }));
        // Only Id and Latitude are selected, so all three records come back with Name still null.
        Assert.Equal([null, null, null], await Names(null, new FieldQuery("Id", "Latitude")));
        // An empty list of ids finds nothing, whereas null stands for every record.
        Assert.Empty(await Names([]));

        Assert.Equal(["Devil's Den"], (await _store.DeleteAsync(typeof(TestSite), ["Devil's Den", "unknown"])).NIds);
        Assert.Equal(["c", "c"], await Names(null));
    }

    [Fact]
    public async Task Work_belongs_to_the_transaction_of_its_caller_and_a_failure_reaches_him()
    {
        // The record can be read inside the transaction but is gone after the exception, so the
        // commit has joined the caller's transaction instead of finishing one of its own.
        await Assert.ThrowsAsync<IOException>(() => _file.RunInTransaction(async () =>
        {
            await Commit(new TestSite { Id = "1" });
            Assert.Single(await Names(null));
            throw new IOException();
        }));
        Assert.Empty(await Names(null));

        _file.DropTable<TestSite>();
        await Assert.ThrowsAsync<SqliteException>(() => Commit(new TestSite { Id = "1" }));
    }

    [Fact]
    public async Task A_pipeline_stamps_and_stores_and_does_not_pass_a_failure_for_a_success()
    {
        var store = new OrreryStorePipeline(new(new OrreryObjectTimeUpdateBehaviour(() => 1_700_000_000), new OrreryStoreBehavior(_store)));
        var (told, steps) = (new List<ActionType>(), new List<int>());
        store.StoreObserver.AddOnEventListener(result => told.Add(result.ActionType));
        store.PipelineEventObserver.AddOnEventListener(progress => steps.Add(progress.CurrentProgress));

        // The clock is fixed. The first record has no creation time and gets both stamps; the
        // second keeps its 5 and only its modification time is set.
        await store.CommitAsync(typeof(TestSite), [new TestSite { Id = "1" }, new TestSite { Id = "2", CreatedAt = 5 }]);
        var stored = (await store.GetAsync(typeof(TestSite), ids: null)).ItemsAs<TestSite>();
        Assert.Equal([(1_700_000_000, 1_700_000_000), (5, 1_700_000_000)], stored.Select(site => (site.CreatedAt, site.ModifiedAt)));
        Assert.Equal(["2"], (await store.DeleteAsync(typeof(TestSite), ["2"])).NIds);
        // Each of the three operations reports progress 0 and then 2, and tells the store's
        // observer of two results.
        Assert.Equal([0, 2, 0, 2, 0, 2], steps);
        Assert.Equal([ActionType.Commit, ActionType.Commit, ActionType.Get, ActionType.Get, ActionType.Delete, ActionType.Delete], told);

        _file.DropTable<TestSite>();
        // The same missing table gives a SqliteException when the store is called directly;
        // through the pipeline it arrives as an InvalidOperationException.
        await Assert.ThrowsAsync<InvalidOperationException>(() => store.CommitAsync(typeof(TestSite), [new TestSite { Id = "3" }]));
    }

    private Task<StoreResult> Commit(params TestSite[] sites) => _store.CommitAsync(typeof(TestSite), sites);

    private async Task<IEnumerable<string?>> Names(string[]? ids, params object[] otherData)
        => (await _store.GetAsync(typeof(TestSite), ids, otherData)).ItemsAs<TestSite>().Select(site => site.Name).Order();
}
