/*
 * Imports another log book file into a store and exports dives from one, and checks the merged
 * rows, the report and the files left behind. CreateOther writes the other file in an older form
 * and opens it once as a log book; tests then change it through a connection that is closed before
 * ImportCvcDatabaseAsync reads it. Notes are merged by the time of each field, which Edited sets
 * in minutes. The last tests cover exports that replace, fail or aim at their own source, and how
 * files are told apart.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

public sealed class DiveLogExternalDatabaseUtilTests : IDisposable
{
    /// <summary>
    /// Tests go by position: 0 and 1 are the reef dives, 2 the rebreather dive and 3 the kelp
    /// forest. The notes "Note 0" to "Note 3" follow the same numbers.
    /// </summary>
    private static readonly DiveLog[] Dives = [.. SampleDives.ReefDives(), SampleDives.RebreatherWall(), SampleDives.KelpForest()];

    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly DataService _store;

    public DiveLogExternalDatabaseUtilTests() => _store = LogBookFile.Open(_folder.File("mine.db"));

    private string Other => _folder.File("other.db");

    public void Dispose()
    {
        _store.Dispose();
        _log.Dispose();
        _settings.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task Dives_of_another_log_book_come_in_with_what_is_newer_of_their_notes()
    {
        CreateOther();
        // Here the first dive has a native log; in the other file it stands only in the older
        // tables.
        var mine = await _store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(Dives[0]), "mine"));
        // Each side is newer in one field: the notes here, of minute 9 against 8, and the site
        // there, of minute 2 against 1.
        await Edit(_store, mine, details => (details.Notes, details.Site) = (Edited("Newer", 9), Edited("Old site", 1)));
        using (var other = new DataService(Other))
        {
            await Edit(other, mine, details => (details.Notes, details.Site) = (Edited("Older", 8), Edited("New site", 2)));
            other.Connection.Insert(new StoredDiveComputer { SerialNumber = 5, JsonData = "{}" });
        }

        var gone = DiveLogSerialNumberUtil.GetDiveID(Dives[1]);
        // The second dive was deleted here, by both records of a deletion. Importing it must bring
        // it back and clear both, or it would count as present and deleted at once.
        _store.Connection.Insert(new DeletedLogs { DiveID = gone });
        _store.Connection.Insert(new SyncV3MetadataDelete { Id = gone });

        var heard = new List<(int, int)>();
        var report = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store, (done, all) => heard.Add((done, all)));

        Assert.Equal((0, false, 4), (report.Errors.Count, report.UserCancelled, report.IdsImported.Count));
        // Progress starts at nought with the full number known, and ends with the four dives done.
        Assert.Equal([(0, 4), (4, 4)], [heard[0], heard[^1]]);
        var dives = (await _store.GetDiveLogsWithRawAsync()).ToDictionary(dive => dive.DiveID);
        Assert.Equal(
            Dives.Select(dive => (DiveLogSerialNumberUtil.GetDiveID(dive), dive.DiveLogSamples.Count)).Order(),
            dives.Select(dive => (dive.Key, dive.Value.DiveLogSamples.Count)).Order());
        Assert.Equal(("Newer", "New site", "Note 1"), (dives[mine].DiveLogDetails.Notes.Value, dives[mine].DiveLogDetails.Site.Value, dives[gone].DiveLogDetails.Notes.Value));
        // The first dive of the other file has no log any more; mine has.
        Assert.Equal(["cv-qnf"], _store.LogDataTablePersistence.GetLogDataSyncInfo().Select(log => log.format).Distinct());
        // The dive from the older tables is turned into a log on its way in, so nothing lands in
        // the older table here.
        Assert.Empty(_store.Connection.Query<dive_logs>("SELECT * FROM dive_logs"));
        Assert.Null(_store.Connection.Find<DeletedLogs>(gone));
        Assert.Null(_store.Connection.Find<SyncV3MetadataDelete>(gone));
        Assert.Equal("{}", _store.Connection.Find<StoredDiveComputer>(5L)?.JsonData);
    }

    [Fact]
    public async Task The_dive_computers_of_a_friend_do_nothing_unasked()
    {
        var (older, newer) = (new DateTime(2026, 1, 2), new DateTime(2026, 1, 3));
        CreateOther();
        using (var other = new DataService(Other))
        {
            other.Connection.InsertOrReplaceAll(Enumerable.Range(1, 5).Select(serial => new StoredDiveComputer { SerialNumber = serial, JsonData = "theirs" }));
            // The other file has settings for 1 to 4 and none for 5. Those of 2 are newer than the
            // ones here, the rest older.
            other.Connection.InsertOrReplaceAll(new[] { 1, 2, 3, 4 }.Select(serial => Settings(serial, "Theirs", isOn: 1, serial == 2 ? newer : older)));
        }

        _store.Connection.InsertOrReplaceAll(new[] { 1, 2, 3 }.Select(serial => new StoredDiveComputer { SerialNumber = serial, JsonData = "mine" }));
        // Computer 3 is known here but has no settings, which is a case of its own below.
        _store.Connection.InsertOrReplaceAll([Settings(1, "Mine", isOn: 1, newer), Settings(2, "Mine", isOn: 0, older)]);

        Assert.Empty((await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store)).Errors);

        // The data of a computer known here is not overwritten; only 4 and 5 are added.
        Assert.Equal(
            ["mine", "mine", "mine", "theirs", "theirs"], _store.Connection.Query<StoredDiveComputer>("SELECT * FROM StoredDiveComputer ORDER BY SerialNumber").Select(row => row.JsonData));
        // Computer 1 keeps its newer settings. Computer 3 is already known here, so it takes
        // theirs with the switches on. Computers 4 and 5 are new here and get everything switched
        // off, 5 without a name because the file has no settings for it.
        Assert.Equal(
            [
                """1 v2 {"CustomerComputerName":"Mine","AutoConnect":1,"AutoDownload":1}""",
                // The settings are newer there, but a file switches nothing on.
                """2 v2 {"CustomerComputerName":"Theirs","AutoConnect":0,"AutoDownload":0}""",
                """3 v2 {"CustomerComputerName":"Theirs","AutoConnect":1,"AutoDownload":1}""",
                """4 v2 {"CustomerComputerName":"Theirs","AutoConnect":0,"AutoDownload":0,"BackgroundDownloadEnabled":0}""",
                """5 v2 {"AutoConnect":0,"AutoDownload":0,"BackgroundDownloadEnabled":0}""",
            ],
            _store.Connection.Query<CustomDiveComputer>("SELECT * FROM CustomDiveComputer ORDER BY SerialNumber").Select(row => $"{row.SerialNumber} v{row.Version} {row.JsonData}"));

        static CustomDiveComputer Settings(int serial, string name, int isOn, DateTime edited) => new()
        {
            SerialNumber = serial, Version = 2, UpdateTime = edited, JsonData = $$"""{"CustomerComputerName":"{{name}}","AutoConnect":{{isOn}},"AutoDownload":{{isOn}}}""",
        };
    }

    [Fact]
    public async Task What_a_diver_has_put_right_counts_more_than_the_log()
    {
        var start = new DateTime(2025, 1, 2, 3, 4, 5, DateTimeKind.Utc);
        string[] ids;
        using (var other = LogBookFile.Open(Other))
        {
            ids = [.. (await other.UpsertLogDataAsync(Dives[..2], dive => [new("cv-qnf", NativeLogWriter.Write(dive))])).Ids];
            // The number carries the time of an edit, while the date is simply set to one that
            // differs from the log's.
            foreach (var id in ids) await Edit(other, id, details => (details.DiveNumber, details.DiveDate) = (Edited("500", 3), start));
        }

        // One dive is here already, as its log tells it.
        await _store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(Dives[1])));
        await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store);

        var details = await _store.GetDiveLogDetailsByIdsAsync(ids);
        // Both dives must show the typed date and number: the one that is new here and the one
        // that already had the values of its log.
        Assert.Equal([start, start], details.Select(one => one.DiveDate));
        Assert.Equal(["500", "500"], details.Select(one => one.DiveNumber.Value));

        // The other log book has the same dive from its log, and had it later.
        File.Delete(Other);
        using (var other = LogBookFile.Open(Other)) await other.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(Dives[0])));
        await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store);
        // Nobody typed a number in that file, so the 500 typed earlier stays although the file is
        // younger.
        Assert.Equal("500", (await _store.GetDiveLogDetailsByIdsAsync([ids[0]]))[0].DiveNumber.Value);
    }

    /// <summary>Older versions have no tank profile, which is all that is shown now.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Tank_pressures_typed_in_an_older_log_book_are_shown_after_its_import(bool isHereAlready)
    {
        OldLogBook.Create(Other, 9, Dives[..1]);
        // Written by SQL into the old column, as an older log book would hold it, with no tank
        // profile beside it.
        using (var other = new DatabaseConnection(Other)) other.Execute("UPDATE dive_details SET Tank1PressureStart='2900'");
        if (isHereAlready) await _store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(Dives[0])));

        // Opened only for what opening does to the older file, and closed again before the import.
        LogBookFile.Open(Other).Dispose();
        var report = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store);

        var details = (await _store.GetDiveLogDetailsByIdsAsync(report.IdsImported))[0];
        Assert.Equal("2900", TankProfileSerializer.ConvertStringToTankProfileData(details.TankProfileData.Value)!.TankData[0].StartPressurePSI);
        // The typed pressure keeps the time of its edit. The profile made from it has none, so it
        // does not pass for an edit of its own.
        Assert.Equal((OldLogBook.Edited, default), (details.Tank1PressureStart.Timestamp, details.TankProfileData.Timestamp));
    }

    [Fact]
    public async Task What_is_wrong_with_a_dive_is_reported_and_stops_no_other()
    {
        CreateOther();
        string[] ids = [.. Dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        using (var other = new DatabaseConnection(Other))
        {
            // This dive has two odd things: a text where the bytes of a sample belong, and a time
            // that cannot be read.
            other.Insert(new dive_logs { diveId = "samples", startTimestamp = 1_600_000_000, startComputerSerialNumber = 7, number = 3 });
            other.Execute("INSERT INTO dive_log_records (diveLogId, RawBytes) VALUES ('samples', 'no bytes')");
            other.Execute("INSERT INTO SyncV3MetadataDiveLog (Id, LastModifiedServerTime) VALUES ('samples', 'no time')");
            // No known format has this name, so the log has to be carried over without being
            // decoded.
            other.Execute("UPDATE log_data SET format='cv-next' WHERE log_id=?", ids[1]);
        }

        var report = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store);

        // One error is reported for the whole file. It begins with the id of the dive and the
        // code, and the exception carries the same two apart.
        Assert.StartsWith("samples:ERROR_IMPORT_DATABASE_CORRUPTMETA:[", Assert.Single(report.Errors));
        Assert.Equal(("ERROR_IMPORT_DATABASE_CORRUPTMETA", "samples"), (report.Exceptions[0].Message, report.Exceptions[0].Data["info"]));
        // The four dives and "samples" itself: its error does not keep it out.
        Assert.Equal(5, report.IdsImported.Count);
        Assert.Equal("cv-next", _store.Connection.Find<log_data>(ids[1])?.format);
        Assert.Equal("Note 1", _store.Connection.Find<dive_details>(ids[1])?.Notes);
        Assert.Contains("\"Notes\":", _store.Connection.Find<SyncV3MetadataDiveDetail>(ids[1])?.FieldTimeStampJson);
    }

    [Fact]
    public async Task A_damaged_page_of_the_other_file_costs_only_the_dive_on_it()
    {
        CreateOther();
        string[] ids = [.. Dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        byte[] damaged;
        using (var other = new DatabaseConnection(Other))
        {
            // Long enough for pages that lead to others.
            other.Execute("UPDATE log_data SET data_bytes_4=randomblob(20000) WHERE log_id=?", ids[2]);
            // Read back because the bytes are random, and they are needed to find the page to
            // damage.
            damaged = other.Find<log_data>(ids[2])!.data_bytes_4!;
            other.Execute("UPDATE log_data SET format='cv-next' WHERE log_id=?", ids[1]);
        }

        // Comes after the connection is closed, so that the damage is done to the finished file.
        LogBookFile.DamagePageOf(Other, damaged);
        // The last dive comes after the damaged one and is marked as deleted. That the mark goes
        // shows that the import went on to the end.
        _store.Connection.Insert(new SyncV3MetadataDelete { Id = ids[3] });

        var report = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store);

        Assert.StartsWith($"{ids[2]}:ERROR_IMPORT_DATABASE_DIVELOG:[", Assert.Single(report.Errors));
        // Unlike a bad time in the metadata, a log that cannot be read keeps its dive out of the
        // import.
        Assert.Equal(new[] { ids[0], ids[1], ids[3] }.Order(), report.IdsImported.Order());
        Assert.Equal("cv-next", _store.Connection.Find<log_data>(ids[1])?.format);
        Assert.Null(_store.Connection.Find<SyncV3MetadataDelete>(ids[3]));
    }

    [Fact]
    public async Task A_cancelled_import_leaves_the_rest()
    {
        CreateOther();
        // The token is cancelled before the start, and this is told by the report and not by an
        // exception.
        var report = await DiveLogExternalDatabaseUtil.ImportCvcDatabaseAsync(Other, _store, cancellation: new(canceled: true));
        Assert.True(report.UserCancelled);
        Assert.Empty(await _store.GetAllIdsAsync());
    }

    [Fact]
    public async Task Chosen_dives_are_exported_with_all_that_belongs_to_them()
    {
        OldLogBook.Create(Other, 11, Dives);
        using var source = LogBookFile.Open(Other);
        source.Connection.Insert(new CustomDiveComputer { SerialNumber = 5 });
        source.Connection.Insert(new StoredDiveComputer { SerialNumber = 5 });
        source.Connection.Insert(new IdToDiveComputer { SerialNumber = 5 });
        string[] chosen = [DiveLogSerialNumberUtil.GetDiveID(Dives[0]), DiveLogSerialNumberUtil.GetDiveID(Dives[2])];
        var path = _folder.File("export.db");
        // An export must replace what stands at its path, even if that is no database.
        await File.WriteAllTextAsync(path, "an older export", TestContext.Current.CancellationToken);
        // SQLite looks for a journal of this name when it opens a database, so the leftover must
        // not get in the way of the new file.
        await File.WriteAllTextAsync(path + "-journal", "left by a crash", TestContext.Current.CancellationToken);

        await DiveLogExternalDatabaseUtil.ExportDivesAsDatabase(path, source.Connection, chosen);

        Assert.True(CorvaneDatabaseDescriminator.IsCorvaneCloudDatabase(path));
        Assert.Equal((2, Dives.Length), (DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(path), DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(Other)));
        using (var export = new DataService(path))
        {
            Assert.Equal(12, export.GetDBVersion());
            var dives = await export.GetDiveLogsWithRawAsync();
            Assert.Equal(chosen.Order(), dives.Select(dive => dive.DiveID).Order());
            Assert.Equal(["Note 0", "Note 2"], dives.Select(dive => dive.DiveLogDetails.Notes.Value).Order());
            Assert.All(dives, dive => Assert.NotEmpty(dive.DiveLogSamples));
            // Dive computers belong to no single dive, so an export of chosen dives leaves them
            // out. The full export further down has one row in each of the tables.
            Assert.Equal([0, 0, 0], CountDiveComputers(export));
        }

        // Without ids everything is exported, over the file of the export before.
        await DiveLogExternalDatabaseUtil.ExportDivesAsDatabase(path, source.Connection);
        using var all = new DataService(path);
        Assert.Equal(4, (await all.GetAllIdsAsync()).Length);
        Assert.Equal([1, 1, 1], CountDiveComputers(all));

        static IEnumerable<int> CountDiveComputers(DataService file)
            => DiveLogExternalDatabaseUtil.DiveComputerTables.Select(table => file.Connection.QueryValues<int>($"SELECT count(*) FROM {table.Name}")[0]);
    }

    [Fact]
    public async Task An_export_that_fails_leaves_no_half_file_and_keeps_its_source()
    {
        await _store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(Dives[0]), "mine"));
        // The link leads back to the same folder, so the target is the source under another path.
        // Comparing the two paths as text would miss that, and replacing the target would destroy
        // the log book.
        TemporaryFolder.Link(_folder.File("link"), _folder.Path);
        await Assert.ThrowsAsync<IOException>(() => DiveLogExternalDatabaseUtil.ExportDivesAsDatabase(_folder.File("link", "mine.db"), _store.Connection));

        // Another program holds the log book until the export gives up.
        await File.WriteAllTextAsync(Other, "an older export", TestContext.Current.CancellationToken);
        using (var program = new SqliteConnection($"Data Source={_store.Connection.DatabasePath};Pooling=False"))
        {
            program.Open();
            using var command = program.CreateCommand();
            // An exclusive lock keeps others from reading as well, so the export cannot copy
            // anything.
            command.CommandText = "begin exclusive";
            command.ExecuteNonQuery();
            await Assert.ThrowsAsync<SqliteException>(() => DiveLogExternalDatabaseUtil.ExportDivesAsDatabase(Other, _store.Connection));
        }

        // The older export is still whole, so a target may be replaced only once the new file is
        // complete.
        Assert.Equal("an older export", await File.ReadAllTextAsync(Other, TestContext.Current.CancellationToken));
        // No temporary file or journal is left. The link is a folder and so is not listed.
        Assert.Equal([_folder.File("mine.db"), Other], Directory.GetFiles(_folder.Path).Order());
        Assert.Single(await _store.GetDiveLogsWithRawAsync());
    }

    [Fact]
    public void Files_are_told_apart_by_their_tables()
    {
        using (var desktop = new DatabaseConnection(Other))
        {
            // The older dive tables are there too, so they alone do not make a file one of the
            // cloud kind.
            foreach (var table in (Type[])[typeof(dive_info), typeof(CVC_TableVersion), typeof(dive_logs), typeof(dive_log_records)]) desktop.CreateTable(table);
        }

        File.WriteAllText(_folder.File("text.db"), string.Concat(Enumerable.Repeat("Not a database. ", 100)));
        var log = File.ReadAllBytes(_folder.File("mine.db"));
        // Half a file still has its beginning, which is enough to tell its kind but not to count
        // its dives: the count is null, not nought.
        File.WriteAllBytes(_folder.File("cut.db"), log[..(log.Length / 2)]);
        (bool, bool, int?) Describe(string name) => (
            CorvaneDatabaseDescriminator.IsCorvaneCloudDatabase(_folder.File(name)), CorvaneDatabaseDescriminator.IsCorvaneDesktopDatabase(_folder.File(name)),
            DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(_folder.File(name)));

        Assert.Equal((true, false, 0), Describe("mine.db"));
        Assert.Equal((false, true, 0), Describe("other.db"));
        Assert.Equal((true, false, null), Describe("cut.db"));
        Assert.Equal((false, false, null), Describe("text.db"));
        Assert.Equal(0, DiveLogExternalDatabaseUtil.GetDiveCountFromDatabase(_folder.File("none.db")));
        // SQLite creates a missing file by default when it opens one; asking for the count must
        // not do that.
        Assert.False(File.Exists(_folder.File("none.db")));
    }

    private static XMLNode Edited(string text, int minute) => new(text) { Timestamp = new(2024, 1, 1, 0, minute, 0) };

    private static async Task Edit(DataService store, string id, Action<DiveLogDetails> edit)
    {
        var details = (await store.GetDiveLogDetailsByIdsAsync([id]))[0];
        edit(details);
        await store.AddOrUpdateDiveLogDetailsAsync(details);
    }

    /// <summary>A log book with four dives, of which the first stands only in the older tables.</summary>
    private void CreateOther()
    {
        // Version 11 is an older form; the export test finds version 12 in a file that is written
        // now.
        OldLogBook.Create(Other, 11, Dives);
        LogBookFile.Open(Other).Dispose();
    }
}
