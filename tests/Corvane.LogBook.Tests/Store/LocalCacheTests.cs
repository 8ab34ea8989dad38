using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;
using static Corvane.LogBook.Store.InvalidateEvent.ChangeSources;

namespace Corvane.LogBook.Tests.Store;

public sealed class LocalCacheTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly SQLiteConnectionReference _connection = new();
    private readonly List<string> _events = [];
    private readonly LocalCache _cache;

    public LocalCacheTests()
    {
        _connection.ChangePath(_folder.File("a.db"));
        _cache = new LocalCache(new DataService(_connection));
        _loop.PumpUntil(_cache.DataServiceUpdatedAsync());
        _cache.Invalidated += (_, e) =>
        {
            Assert.True(_loop.IsMainThread);
            Assert.False(_cache.IsLoading);
            _events.Add($"{e.ChangeSource} {(e.InvalidateAll ? "all" : e.NumAddedOrDeleted)}: {string.Join(',', e.Ids)}");
        };
    }

    public void Dispose()
    {
        _connection.Dispose();
        _settings.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_stored_log_is_there_at_once_and_after_the_next_load()
    {
        var id = Store(SampleDives.TrimixWreck());
        Assert.Equal([$"Local 0: {id}"], _events);
        Assert.Equal(id, Assert.Single(_cache.GetDiveLogList()).DiveID);
        Assert.NotEmpty(_cache.GetDisplayableDiveLogRecords(id));

        _loop.PumpUntil(_cache.RebuildCacheAsync());
        Assert.Equal([$"Local 0: {id}", $"Remote all: {id}"], _events);
        Assert.Equal(131, _cache.GetDiveLog(id)!.DiveLogHeader.DiveNumber);
    }

    [Fact]
    public void Many_edits_in_a_row_are_written_once()
    {
        var id = Store(SampleDives.TrimixWreck());
        _events.Clear();
        foreach (var letter in "wreck")
        {
            Edit(id, _cache.GetDiveLog(id)!.DiveLogDetails.Notes.Value + letter);
            _loop.Advance(TimeSpan.FromMilliseconds(50));
        }

        Assert.Empty(_events);
        _loop.Advance(TimeSpan.FromMilliseconds(50));
        _loop.PumpUntil(() => _events.Count > 0);

        _loop.PumpUntil(_cache.RebuildCacheAsync());
        Assert.Equal([$"Local 0: {id}", $"Remote all: {id}"], _events);
        Assert.Equal("wreck", _cache.GetDiveLog(id)!.DiveLogDetails.Notes.Value);
    }

    [Fact]
    public void An_edit_outlives_a_load_that_fails()
    {
        var id = Store(SampleDives.TrimixWreck());
        Edit(id, "wreck");
        _connection.Connection!.Execute("ALTER TABLE dive_logs RENAME TO hidden");
        Assert.ThrowsAny<Exception>(() => _loop.PumpUntil(_cache.RebuildCacheAsync()));
        Assert.Empty(_cache.GetDiveLogList());
        _connection.Connection!.Execute("ALTER TABLE hidden RENAME TO dive_logs");

        _loop.PumpUntil(_cache.RebuildCacheAsync());
        _loop.PumpUntil(_cache.FlushAsync());
        _loop.PumpUntil(_cache.RebuildCacheAsync());
        Assert.Equal("wreck", _cache.GetDiveLog(id)!.DiveLogDetails.Notes.Value);
    }

    private string Store(DiveLog dive) => _loop.PumpUntil(_cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(dive), "log"));

    private void Edit(string diveId, string notes)
    {
        var details = _cache.GetDiveLog(diveId)!.DiveLogDetails;
        details.Notes.Value = notes;
        details.Notes.UpdateTimestamp();
        details.SaveDiveLogDetails!();
    }
}
