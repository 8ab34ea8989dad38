/*
 * Checks LocalCache together with a real database file: what it holds in memory, what it writes
 * and when, and what it announces. The tests drive the main loop and its clock themselves.
 * PumpUntil runs the loop until a task or condition is done, and Advance lets waiting periods
 * pass. The constructor loads an empty log book and then records announcements as texts in
 * _events. Store and Import bring dives in, Edit and SaveDiveLogDetails change them, and then
 * Details shows the cache's version and Stored that of the file. Several tests hold back one
 * import so that a load can't end before they have acted.
 */
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

public sealed class LocalCacheTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly SQLiteConnectionReference _connection = new();
    /// <summary>
    /// The announcements in the order in which they came. Tests clear the list after their
    /// preparations, so that these don't count.
    /// </summary>
    private readonly List<string> _events = [];
    private readonly LocalCache _cache;

    public LocalCacheTests()
    {
        _connection.ChangePath(_folder.File("dives.db"));
        _cache = new LocalCache(new DataService(_connection));
        // The cache counts as loading from the beginning, until the first load has been pumped
        // through. The listeners are added only after that, so this load leaves nothing in
        // _events.
        Assert.True(_cache.IsLoading);
        _loop.PumpUntil(_cache.DataServiceUpdatedAsync());
        _cache.Invalidated += (_, e) =>
        {
            // Invalidated must come on the main thread and outside of a load. The cache catches
            // what a listener throws, so a failure here shows as an entry missing from _events.
            Assert.Equal((true, false), (_loop.IsMainThread, _cache.IsLoading));
            // A change without an origin, such as an edit or a deletion, gives an empty text
            // before the colon.
            var what = e.InvalidateAll ? "all" : $"{e.Origin}";
            _events.Add($"{what}: {string.Join(',', e.Ids)}" + (e.NewIds.Count > 0 ? $", new {string.Join(',', e.NewIds)}" : ""));
        };
        _cache.OnLoadingProgressError += report => _events.Add($"error: {report.Exception!.GetType().Name}");
        _cache.OnLoadingProgressFinished += report => _events.Add($"finished: {report.DiveLogCount} of which {report.FailedCount} damaged");
    }

    public void Dispose()
    {
        // The connection is closed first and the folder goes last, because the database file lies
        // in it.
        _connection.Dispose();
        _ports.Dispose();
        _log.Dispose();
        _settings.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void Every_change_is_seen_at_once_and_announced()
    {
        var (wreck, kelp) = (Store(SampleDives.TrimixWreck()), Store(SampleDives.KelpForest()));
        // The dives come in the order in which they were asked for, and an unknown id is passed
        // over without an exception.
        Assert.Equal([kelp, wreck], _cache.GetDiveLogsByIds([kelp, "unknown", wreck]).Select(dive => dive.DiveID));
        Assert.InRange(_cache.GetDisplayableDiveLogRecords(wreck).Count, 100, _cache.GetRawDiveLogRecords(wreck).Count);

        _loop.PumpUntil(_cache.RebuildCacheAsync());
        _loop.PumpUntil(_cache.DeleteAsync([wreck]));
        // The wreck is already deleted when it is asked for again. It is still named in the
        // announcement, but doesn't come back into the list.
        _loop.PumpUntil(_cache.ReloadDivesAsync([wreck, kelp], [], InvalidateEvent.NoneReplaced, DiveOrigin.OtherLogBook));

        Assert.Equal(
            [
                $"DiveComputer: {wreck}, new {wreck}", $"DiveComputer: {kelp}, new {kelp}",
                $"all: {wreck},{kelp}", "finished: 2 of which 0 damaged",
                $": {wreck}",
                $"OtherLogBook: {wreck},{kelp}",
            ],
            _events);
        Assert.Equal([kelp], _cache.GetDiveLogList().Select(dive => dive.DiveID));
    }

    [Fact]
    public void Many_edits_in_a_row_are_written_once()
    {
        var id = Store(SampleDives.TrimixWreck());
        _events.Clear();
        // The waiting time starts again with each edit. The five letters take 250 ms and nothing
        // is written, because the last one is only 50 ms old. Another 50 ms make it 100, and one
        // write covers them all.
        foreach (var letter in "wreck")
        {
            Edit(Details(id).Notes, Details(id).Notes.Value + letter);
            Details(id).SaveDiveLogDetails!();
            _loop.Advance(TimeSpan.FromMilliseconds(50));
        }

        Assert.Empty(_events);
        _loop.Advance(TimeSpan.FromMilliseconds(50));
        _loop.PumpUntil(() => _events.Count > 0);

        Assert.Equal([$": {id}"], _events);
        Assert.Equal("wreck", Stored(id).Notes.Value);
    }

    [Fact]
    public void An_edit_and_a_change_from_elsewhere_keep_the_newer_of_each_text()
    {
        var id = Store(SampleDives.TrimixWreck());
        var open = Details(id);
        Edit(open.Notes, "Typed here");
        open.SaveDiveLogDetails!();

        _loop.PumpUntil(_cache.FlushAsync());
        // The minute makes the change from elsewhere newer than the typed notes, as the times of
        // the edits decide between two versions of a text.
        _loop.Clock.Advance(TimeSpan.FromMinutes(1));
        var synced = Stored(id);
        Edit(synced.Site, "Written elsewhere");
        // This store writes past the cache, as another program would. The cache learns of it only
        // through the reload.
        _loop.PumpUntil(new DataService(_connection).AddOrUpdateDiveLogDetailsAsync(synced));
        _loop.PumpUntil(_cache.ReloadDivesAsync([id], [], InvalidateEvent.NoneReplaced, DiveOrigin.OtherLogBook));

        // The screen still holds what it showed before.
        Edit(open.Buddy, "Ama");
        // The object in "open" has no site, for it is older than the change. Saving it must bring
        // in the new buddy without emptying the site.
        open.SaveDiveLogDetails!();
        _loop.PumpUntil(_cache.FlushAsync());

        Assert.Equal(("Typed here", "Written elsewhere", "Ama"), Texts(Details(id)));
        Assert.Equal(("Typed here", "Written elsewhere", "Ama"), Texts(Stored(id)));
    }

    [Fact]
    public void Notes_that_an_import_brings_stay_when_the_diver_goes_on_editing()
    {
        var id = Store(SampleDives.TrimixWreck());
        var open = Details(id);

        // The imported notes are set without the edit time that Edit would give them, while "open"
        // still has empty notes. Saving the latter must not take the empty text for a deletion.
        Import(new(id) { Notes = new("From an older program") });
        Edit(open.Buddy, "Ama");
        open.SaveDiveLogDetails!();
        _loop.PumpUntil(_cache.FlushAsync());

        Assert.Equal(("From an older program", "", "Ama"), Texts(Details(id)));
        Assert.Equal(("From an older program", "", "Ama"), Texts(Stored(id)));
    }

    /// <summary>Where a dive takes the place of its copy, edits are written before the end.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_edit_during_an_import_keeps_what_that_has_stored(bool replacesCopy)
    {
        var id = Store(SampleDives.TrimixWreck());
        if (replacesCopy)
        {
            // This puts in a copy of the second dive from a file. The import below then delivers
            // the same dive as a native log, which replaces the copy, so two dives remain and not
            // three.
            _loop.PumpUntil(UddfCopy.Write(_folder.File("copy.uddf"), SampleDives.UnderIce()));
            _loop.PumpUntil(_cache.UpsertLogDataAsync([_folder.File("copy.uddf")], path => ImportDiveUtil.ReadUDDF(path), DiveOrigin.File));
        }

        var start = new DateTime(2025, 1, 2, 3, 4, 5, DateTimeKind.Utc);
        var saved = Task.CompletedTask;
        Import(new(id) { Notes = new("From an older program"), DiveDate = start }, beforeTheEnd: () =>
        {
            var store = new DataService(_connection);
            // This runs while the import is still being read. It waits until the notes are in the
            // file, so that the edit falls between their storing and the end of the import.
            SpinWait.SpinUntil(() => store.GetDiveLogDetailsByIdsAsync([id]).Result[0].Notes.Value?.Length > 0, Patience.Longest);
            // The edit has to run on the main loop, which the test pumps meanwhile. The reader
            // waits for it, so the import can't end earlier.
            EventProcessor.instance.Run(EditAtOnce).Wait();
        }, replacesCopy ? [SampleDives.UnderIce()] : []);
        Assert.Equal(replacesCopy ? 2 : 1, _cache.GetDiveLogList().Count);
        _loop.PumpUntil(saved);
        Assert.Equal(("From an older program", "", "Ama"), Texts(Details(id)));
        Assert.Equal(("From an older program", "", "Ama"), Texts(Stored(id)));
        Assert.Equal((start, start), (Details(id).DiveDate, Stored(id).DiveDate));

        Task EditAtOnce()
        {
            Edit(Details(id).Buddy, "Ama");
            Details(id).SaveDiveLogDetails!();
            // The flush is only started here and is awaited after the import. Were it awaited in
            // this place, the reader would be held up until the write is done.
            saved = _cache.FlushAsync();
            return Task.CompletedTask;
        }
    }

    [Fact]
    public void An_edit_stays_that_ends_while_the_log_book_is_read_anew()
    {
        var id = Store(SampleDives.TrimixWreck());
        var load = _cache.RebuildCacheAsync();
        // The cache is empty as soon as the load begins, so the edit has no dive in memory to go
        // to. It must be accepted all the same and appear when the load has ended.
        Assert.Null(_cache.GetDiveLog(id));
        Assert.True(DiveEdits.Apply(_cache, [id], details => details.Notes, "Not lost"));
        _loop.PumpUntil(load);
        _loop.PumpUntil(_cache.FlushAsync());
        Assert.Equal(("Not lost", "Not lost"), (Details(id).Notes.Value, Stored(id).Notes.Value));
    }

    [Fact]
    public void A_note_that_comes_while_the_log_book_is_read_anew_is_seen_at_once()
    {
        var id = Store(SampleDives.TrimixWreck());
        var selection = new SelectionState();
        selection.SelectOnly(id);
        using var panels = new DiveDisplayPanelController(_cache, selection);
        var panel = new NotesPanel();
        panels.Join(panel);
        _loop.Advance(TimeSpan.FromMinutes(1));
        var notes = new DiveLogDetails(id);
        Edit(notes.Notes, "A turtle");
        var import = _cache.UpsertLogDataAsync([notes], details => [new("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", Details: details)], DiveOrigin.File);
        // The load waits for this one.
        using var hasSeen = new ManualResetEventSlim();
        // ReadLater blocks until hasSeen is set. The load can't finish before that, so the panel
        // must have got the note while IsLoading was still true.
        var next = _cache.UpsertLogDataAsync([hasSeen], ReadLater, DiveOrigin.File);
        var load = _cache.RebuildCacheAsync();
        _loop.PumpUntil(import);
        Assert.Equal((true, "A turtle"), (_cache.IsLoading, panel.Notes));
        hasSeen.Set();
        _loop.PumpUntil(Task.WhenAll(next, load));
    }

    /// <summary>Screens hear of the import only when the load has ended. Until then they hold the dives from before it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_diver_types_on_where_they_stopped_while_an_import_ends_during_a_load(bool replacesCopy)
    {
        // With a copy, the dive on the screen comes from a file and is replaced by the computer's
        // log under another id. Without one, the same dive arrives again under its own id. The
        // text typed must end up with the dive that remains in both cases.
        _loop.PumpUntil(UddfCopy.Write(_folder.File("copy.uddf"), SampleDives.TrimixWreck()));
        var shown = replacesCopy
            ? _loop.PumpUntil(_cache.UpsertLogDataAsync([_folder.File("copy.uddf")], path => ImportDiveUtil.ReadUDDF(path), DiveOrigin.File)).Ids[0]
            : Store(SampleDives.TrimixWreck());
        var notes = new EditableText(dive => dive.DiveLogDetails.Notes.Value ?? "", (ids, text) => DiveEdits.Apply(_cache, ids, details => details.Notes, text));
        Store(SampleDives.KelpForest());
        var selection = new SelectionState();
        using var controller = new SelectionStateController(selection, _cache);
        selection.OnDivesSelected += ids => notes.Show(_cache.GetDiveLogsByIds(ids));
        selection.SelectOnly(shown);
        // Text not yet committed is written before its dive may go.
        _cache.DivesMayGo += EditableText.CommitAbout;
        // This stands for a diver who types at the very moment when the load ends. The words are
        // lost if the screen then shows an older text.
        _cache.OnLoadingProgressFinished += _ => notes.Edit(notes.Text + " on a rock");

        var import = _cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.DiveComputer);
        // The load waits for this one, and so for the diver.
        using var hasTyped = new ManualResetEventSlim();
        var next = _cache.UpsertLogDataAsync([hasTyped], ReadLater, DiveOrigin.File);
        var load = _cache.RebuildCacheAsync();
        var id = _loop.PumpUntil(import);
        Assert.Equal((true, replacesCopy), (_cache.IsLoading, id != shown));
        // One piece of text is committed during the load and the next is still open when it ends,
        // so the two ways in which a text can get lost are both tried.
        notes.Edit("A turtle");
        notes.Commit();
        notes.Edit(notes.Text + " and a seal");
        hasTyped.Set();
        _loop.PumpUntil(Task.WhenAll(next, load));

        notes.Commit();
        _loop.PumpUntil(_cache.FlushAsync());
        const string Whole = "A turtle and a seal on a rock";
        Assert.Equal((Whole, Whole), (Details(id).Notes.Value, Stored(id).Notes.Value));
    }

    [Fact]
    public void What_cannot_be_written_waits_and_keeps_the_log_book_open()
    {
        var id = Store(SampleDives.TrimixWreck());
        // The trigger makes SQLite refuse each new row of details, as a full disk might, while
        // reading still works.
        _connection.Connection!.Execute("CREATE TRIGGER full BEFORE INSERT ON dive_details BEGIN SELECT RAISE(ABORT, 'The disk is full.'); END");
        Edit(Details(id).Notes, "Not lost");
        Details(id).SaveDiveLogDetails!();
        _loop.Advance(TimeSpan.FromSeconds(1));
        _loop.PumpUntil(() => _log.Lines.Any(line => line.Contains("Exception when processing DiveLogDetails: ")));
        // Closing has to write the waiting edit first. As that fails, the exception reaches the
        // caller and the dives stay in memory, so the edit can still be saved later.
        Assert.Throws<SqliteException>(() => _loop.PumpUntil(_cache.CloseAsync()));
        Assert.Equal("Not lost", Details(id).Notes.Value);

        _connection.Connection!.Execute("DROP TRIGGER full");
        _loop.PumpUntil(_cache.CloseAsync());
        Assert.Empty(_cache.GetDiveLogList());
        // Closing the cache has closed the connection too, so it is opened again for Stored.
        _connection.Open();
        Assert.Equal("Not lost", Stored(id).Notes.Value);
    }

    /// <summary>A screen may answer to the first of them with another.</summary>
    [Fact]
    public void An_edit_that_comes_while_the_last_ones_are_written_is_stored_before_the_log_book_closes()
    {
        var id = Store(SampleDives.TrimixWreck());
        _cache.Invalidated += (_, _) =>
        {
            // The condition on "First" ends the exchange: the answer changes the text to "Last",
            // and the announcement of that one is passed over.
            if (_cache.GetDiveLog(id) is not { DiveLogDetails: { Notes.Value: "First" } details }) return;
            Edit(details.Notes, "Last");
            details.SaveDiveLogDetails!();
        };
        Edit(Details(id).Notes, "First");
        Details(id).SaveDiveLogDetails!();

        _loop.PumpUntil(_cache.CloseAsync());

        _connection.Open();
        Assert.Equal("Last", Stored(id).Notes.Value);
    }

    [Fact]
    public void What_cannot_be_written_is_tried_again_and_a_notice_stays_until_it_is()
    {
        var id = Store(SampleDives.TrimixWreck());
        // Without its table no edit can be written. Renaming it keeps the rows, so the fault can
        // be taken away later.
        _connection.Connection!.Execute("ALTER TABLE dive_details RENAME TO hidden");
        Edit(Details(id).Notes, "Not lost");
        Details(id).SaveDiveLogDetails!();
        // After 0.1, 1, 3 and 7 seconds.
        for (var attempts = 1; attempts <= 4; attempts++)
        {
            // The first write waits 0.1 seconds, and the pauses after failures double: 1, 2 and 4
            // seconds, then the 8 that are passed below.
            _loop.Advance(TimeSpan.FromSeconds(attempts == 1 ? 0.1 : 1 << (attempts - 2)));
            _loop.PumpUntil(() => _log.Lines.Count(line => line.Contains("Exception when processing DiveLogDetails: ")) == attempts);
        }

        // Four failures give one notice, not four. Its task While stays open as long as the
        // changes are unsaved and ends with the write that succeeds.
        var notice = Assert.Single(_ports.Notices);
        Assert.StartsWith("Your last changes are not saved yet.", notice.Text);
        Assert.False(notice.While.IsCompleted);
        _connection.Connection!.Execute("ALTER TABLE hidden RENAME TO dive_details");
        _loop.Advance(TimeSpan.FromSeconds(8));
        _loop.PumpUntil(notice.While);
        Assert.Equal("Not lost", Stored(id).Notes.Value);
    }

    [Fact]
    public void Another_process_may_write_to_the_same_log_book()
    {
        var id = Store(SampleDives.TrimixWreck());
        var import = DoomedProcess.Run("import a few", _folder.File("dives.db"));
        for (var i = 0; !import.IsCompleted; i++)
        {
            Edit(Details(id).Notes, $"{i}");
            Details(id).SaveDiveLogDetails!();
            // A second on the test's clock is longer than the waiting time of an edit, so writes
            // fall into the other process's import. The sleep is in real time and lets that
            // process get on.
            _loop.Advance(TimeSpan.FromSeconds(1));
            Thread.Sleep(20);
        }

        _loop.PumpUntil(_cache.FlushAsync());
        // The cache doesn't notice by itself what another process has stored. After the rebuild
        // there are the 200 dives of the import and the one from here.
        _loop.PumpUntil(_cache.RebuildCacheAsync());
        Assert.Equal(201, _cache.GetDiveLogList().Count);
        Assert.NotEqual("", Stored(id).Notes.Value);
        Assert.Equal(Details(id).Notes.Value, Stored(id).Notes.Value);
    }

    [Fact]
    public void A_damaged_dive_stays_among_the_others_until_it_is_deleted()
    {
        var (wreck, kelp) = (Store(SampleDives.TrimixWreck()), Store(SampleDives.KelpForest()));
        // 300 zero bytes take the place of the raw log, which can't be decoded any more. The row
        // itself remains, so the dive is still listed, with an unknown product and without
        // samples.
        _connection.Connection!.Execute("UPDATE log_data SET data_bytes_1=zeroblob(300) WHERE log_id=?", wreck);
        _events.Clear();

        _loop.PumpUntil(_cache.RebuildCacheAsync());
        Assert.Equal([$"all: {wreck},{kelp}", "finished: 2 of which 1 damaged"], _events);
        Assert.Equal(FinalLog.UNKNOWN_PRODUCT, _cache.GetDiveLog(wreck)!.FinalLog.Product);
        Assert.Empty(_cache.GetDisplayableDiveLogRecords(wreck));

        _loop.PumpUntil(_cache.DeleteAsync([wreck]));
        _loop.PumpUntil(_cache.RebuildCacheAsync());
        Assert.Equal([kelp], _cache.GetDiveLogList().Select(dive => dive.DiveID));
    }

    [Fact]
    public void An_edit_that_waits_goes_with_its_dive()
    {
        var wreck = Store(SampleDives.TrimixWreck());
        var details = _cache.GetDiveLog(wreck)!.DiveLogDetails;
        details.Notes = new("The bell is gone.");
        // The edit is queued but not yet written. If the deletion left it in the queue, the flush
        // would put details back for a dive that is gone.
        _cache.UpdateDiveLogDetails(details);
        _loop.PumpUntil(_cache.DeleteAsync([wreck]));
        _loop.PumpUntil(_cache.FlushAsync());
        Assert.Empty(_connection.Connection!.QueryValues<string>("select Notes from dive_details"));
    }

    [Fact]
    public void A_listener_that_throws_stops_no_other()
    {
        var heard = 0;
        // The broken listener is added before the counting one, so the count shows that the cache
        // goes on to the next after an exception.
        _cache.Invalidated += (_, _) => throw new InvalidOperationException("I am broken.");
        _cache.Invalidated += (_, _) => heard++;
        Store(SampleDives.TrimixWreck());
        Assert.Equal(1, heard);
        Assert.Contains(_log.Lines, line => line.Contains("I am broken."));
    }

    [Fact]
    public void A_load_that_another_follows_says_nothing()
    {
        Store(SampleDives.TrimixWreck());
        _events.Clear();
        var first = _cache.RebuildCacheAsync();
        Assert.Empty(_cache.GetDiveLogList());
        // The second load starts before the first has been pumped to its end. Both tasks complete,
        // but only one "finished" is recorded. The entry before it, for the cleared list, is
        // skipped.
        _loop.PumpUntil(Task.WhenAll(first, _cache.RebuildCacheAsync()));
        Assert.Equal(["finished: 1 of which 0 damaged"], _events[1..]);
    }

    [Theory]
    [InlineData("dives.db", 1)]
    [InlineData("another.db", 0)]
    public void What_was_read_ahead_is_shown_only_when_its_file_is_still_open(string opened, int count)
    {
        Store(SampleDives.TrimixWreck());
        using var connection = new SQLiteConnectionReference(_folder.File("dives.db"));
        var cache = new LocalCache(new DataService(connection));
        cache.ReadAhead();
        // In the second case the file is changed between the reading ahead and its use. The dive
        // read from the old file must then not appear in the new, empty one.
        if (connection.Connection!.DatabasePath != _folder.File(opened)) connection.ChangePath(_folder.File(opened));

        _loop.PumpUntil(cache.DataServiceUpdatedAsync());

        Assert.Equal(count, cache.GetDiveLogList().Count);

        var hasProgress = false;
        // A later rebuild still reports its progress, even for a log book without dives.
        cache.OnLoadingProgressUpdate += (_, _) => hasProgress = true;
        _loop.PumpUntil(cache.RebuildCacheAsync());
        Assert.True(hasProgress);
    }

    [Fact]
    public void A_load_that_fails_says_so_and_loses_no_edit()
    {
        var id = Store(SampleDives.TrimixWreck());
        Edit(Details(id).Notes, "On its way");
        Details(id).SaveDiveLogDetails!();
        _events.Clear();
        _connection.Connection!.Execute("ALTER TABLE dive_logs RENAME TO hidden");
        Assert.Throws<SqliteException>(() => _loop.PumpUntil(_cache.RebuildCacheAsync()));
        // A failed load also ends with "all" and "finished", so that screens don't wait for it,
        // but names no dives.
        Assert.Equal(["error: SqliteException", "all: ", "finished: 0 of which 0 damaged"], _events);
        Assert.Empty(_cache.GetDiveLogList());

        _connection.Connection!.Execute("ALTER TABLE hidden RENAME TO dive_logs");
        _loop.PumpUntil(_cache.RebuildCacheAsync());
        // The waiting edit has outlived the failed load and is laid over the details read from the
        // file, before the flush has written it.
        Assert.Equal("On its way", Details(id).Notes.Value);
        _loop.PumpUntil(_cache.FlushAsync());
        Assert.Equal("On its way", Stored(id).Notes.Value);
    }

    [Theory]
    [InlineData(DiveOrigin.DiveComputer)]
    [InlineData(DiveOrigin.File)]
    [InlineData(DiveOrigin.OtherLogBook)]
    [InlineData(DiveOrigin.Cloud)]
    public void Dives_that_arrive_are_announced_once_with_where_they_come_from_and_which_are_new(DiveOrigin origin)
    {
        var wreck = Store(SampleDives.TrimixWreck());
        _events.Clear();
        _loop.Advance(TimeSpan.FromMinutes(1));
        _loop.PumpUntil(Bring(origin, [.. new[] { SampleDives.TrimixWreck(), SampleDives.KelpForest() }.Select(dive => new DeliveredLog("cv-qnf", NativeLogWriter.Write(dive), "log"))]));

        var kelp = DiveLogSerialNumberUtil.GetDiveID(SampleDives.KelpForest());
        // The wreck is there already and is named only among the changed dives, while the kelp
        // dive is also named as new. Both come in one announcement, whatever the way in.
        Assert.Equal([$"{origin}: {wreck},{kelp}, new {kelp}"], _events);
    }

    [Fact]
    public void A_dive_that_arrives_as_a_load_begins_is_told_after_it()
    {
        var storing = _cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", DiveOrigin.DiveComputer);
        _loop.PumpUntil(Task.WhenAll(storing, _cache.RebuildCacheAsync()));
        var id = _loop.PumpUntil(storing);
        // The load already contains the dive, yet its own announcement still follows with the
        // origin and the mark as new.
        Assert.Equal([$"all: {id}", "finished: 1 of which 0 damaged", $"DiveComputer: {id}, new {id}"], _events);
    }

    /// <summary>
    /// The time of the edit goes with the text. Setting the value alone would leave the old time,
    /// by which versions of a text are compared.
    /// </summary>
    private static void Edit(XMLNode text, string value)
    {
        text.Value = value;
        text.UpdateTimestamp();
    }

    private static (string?, string?, string?) Texts(DiveLogDetails details) => (details.Notes.Value, details.Site.Value, details.Buddy.Value);

    /// <summary>
    /// Brings the dive in as from a dive computer and returns its id. When it returns, the
    /// announcement has been made.
    /// </summary>
    private string Store(DiveLog dive) => _loop.PumpUntil(_cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(dive), "log", DiveOrigin.DiveComputer));

    /// <summary>
    /// The notes travel with the wreck's log, after any other dives. Read is an iterator, so
    /// beforeTheEnd runs when that last log has been taken and the import asks for more, which is
    /// before it can finish.
    /// </summary>
    private void Import(DiveLogDetails notes, Action? beforeTheEnd = null, params DiveLog[] others)
    {
        _loop.PumpUntil(_cache.UpsertLogDataAsync([notes], Read, DiveOrigin.File));

        IEnumerable<DeliveredLog> Read(DiveLogDetails details)
        {
            foreach (var other in others) yield return new("cv-qnf", NativeLogWriter.Write(other), "log");
            yield return new("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log", Details: details);
            beforeTheEnd?.Invoke();
        }
    }

    /// <summary>
    /// Holds up the thread that reads until the test gives the sign, then delivers a dive. If the
    /// sign doesn't come in time, the assertion fails instead of waiting forever.
    /// </summary>
    private static IEnumerable<DeliveredLog> ReadLater(ManualResetEventSlim isTime)
    {
        Assert.True(isTime.Wait(Patience.Longest));
        yield return new("cv-qnf", NativeLogWriter.Write(SampleDives.TrimixWreck()), "log");
    }

    private async Task Bring(DiveOrigin origin, params DeliveredLog[] logs)
    {
        // Each way in gets the same logs through the code that the origin uses. The readers given
        // to the first two ignore their input, so the empty response and the name "dives" have no
        // meaning.
        switch (origin)
        {
            case DiveOrigin.DiveComputer:
                await _cache.Store(new DeviceResponse<byte[]>(), _ => logs);
                break;
            case DiveOrigin.File:
                await FileImporterUtil.ImportFilesAsync(_cache, ["dives"], (_, _) => logs, [], CancellationToken.None);
                break;
            case DiveOrigin.OtherLogBook:
                // The other log book is filled and closed before the import opens its file.
                using (var other = LogBookFile.Open(_folder.File("other.db"))) await other.UpsertLogDataAsync(logs, log => [log]);
                using (var sites = new DiveSiteRepository())
                    await LogBookImport.ImportCorvaneCloudDb(_folder.File("other.db"), _folder.File("dives.db"), sites, _cache, CancellationToken.None);
                break;
            case DiveOrigin.Cloud:
                var now = RemoteDateTime.UtcNow.ToUnixTimeStamp();
                // The logs are first turned into rows and then into the form in which the cloud
                // delivers dives.
                await ((ILocalCache)_cache).TakeInAsync(new() { Dives = [.. logs.Select(log => CloudDive.Decode(log.Open(now).Row))] });
                break;
        }
    }

    /// <summary>
    /// Throws when the cache doesn't hold the dive, as is the case during a load.
    /// </summary>
    private DiveLogDetails Details(string diveId) => _cache.GetDiveLog(diveId)!.DiveLogDetails;

    /// <summary>
    /// A new DataService reads from the file, so the result shows what is stored and not what the
    /// cache holds.
    /// </summary>
    private DiveLogDetails Stored(string diveId) => _loop.PumpUntil(new DataService(_connection).GetDiveLogDetailsByIdsAsync([diveId]))[0];

    private sealed class NotesPanel : IWannaDisplayTheseDives
    {
        public string? Notes { get; private set; }

        /// <summary>
        /// Only the text is kept, not the dive. Notes therefore changes when the dives are
        /// displayed again and not through an edit of the same object.
        /// </summary>
        public void DisplayDives(IReadOnlyList<DiveLog> dives) => Notes = dives[0].DiveLogDetails.Notes.Value;

        public void HideDisplay() => Notes = null;
    }
}
