/*
 * Checks the upgrade of log book files to version 12 by DataService.UpdateDbToMinVersionAsync.
 * OldLogBook writes files as earlier versions had them, the test opens and upgrades them, and
 * AssertWhole compares the dives with the ones put in. Further tests interrupt the upgrade by a
 * killed process, a full disk or a lock, or begin with a file that is damaged, foreign, newer or
 * holds orphaned rows. Some failures come back as a code in the report, while a lock and a full
 * disk are thrown as SqliteException.
 */
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

public sealed class DataServicePatcherTests : IDisposable
{
    /// <summary>
    /// The order matters: AssertWhole expects the dive at index i to carry the note "Note i".
    /// </summary>
    private static readonly DiveLog[] Dives = [.. SampleDives.ReefDives(), SampleDives.RebreatherWall(), SampleDives.KelpForest()];

    private readonly TemporaryFolder _folder = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();

    private string Path => _folder.File("dives.db");

    public void Dispose()
    {
        _log.Dispose();
        _settings.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task A_new_file_has_every_table_and_all_versions()
    {
        using var store = new DataService(Path);
        // A file without tables has version 0 and does not count as needing an update, yet the
        // call below still sets it up.
        Assert.Equal((0, false), (store.GetDBVersion(), store.DatabaseNeedsUpdating()));

        var report = await store.UpdateDbToMinVersionAsync();

        Assert.Equal((0, "", 12, "ok", DataServicePatcher.ReportActions.Migrate), (report.Code, report.Message, report.LastPatched, report.IntegrityResult, report.ReportAction));
        Assert.Equal((Path, "dives.db", _folder.Path), (report.DbFilePath, report.DbFileName, report.FolderPath));
        // The thirteen entries are 0 for the base tables and then the steps 1 to 12.
        Assert.Equal(Enumerable.Range(0, 13), report.VersionUpdates);
        // Each step leaves its own row, with its version and the one before it: the row of step 5
        // reads 5, 5, 4.
        Assert.Equal(
            Enumerable.Range(1, 12).Select(version => (version, version, version - 1)),
            store.Connection.Query<CVC_TableVersion>("SELECT * FROM CVC_TableVersion").Select(row => (row.Id, row.DbVersion, row.Updated)));
        Assert.All(DataServicePatcher.DatabaseTables, table => Assert.True(store.Connection.DoesTableExist(table.Name)));

        // A second run finds nothing to migrate. Only the 0 is reported again, so running the
        // upgrade on a current file is harmless.
        report = await store.UpdateDbToMinVersionAsync();
        Assert.Equal((0, 0, DataServicePatcher.ReportActions.None), (report.Code, report.LastPatched, report.ReportAction));
        Assert.Equal([0], report.VersionUpdates);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(5)]
    [InlineData(6)]
    [InlineData(7)]
    [InlineData(8)]
    [InlineData(9)]
    [InlineData(10)]
    [InlineData(11)]
    public async Task Files_of_earlier_versions_keep_every_dive_and_note(int version)
    {
        OldLogBook.Create(Path, version, Dives);
        using var store = new DataService(Path);
        // Version 0 is the exception: such a file has dives but no version, and
        // DatabaseNeedsUpdating is false for it although the upgrade does run all steps.
        Assert.Equal((version, version > 0), (store.GetDBVersion(), store.DatabaseNeedsUpdating()));

        var report = await store.UpdateDbToMinVersionAsync();

        Assert.Equal((0, null), (report.Code, report.Exception));
        // Only the missing steps run. From version 4 these are 12 - 4 = 8 numbers starting at 5,
        // after the 0 for the base tables.
        Assert.Equal([0, .. Enumerable.Range(version + 1, 12 - version)], report.VersionUpdates);
        await AssertWhole(store, Dives);
        // The time of the note is compared only for files older than version 10.
        if (version >= 10) return;
        Assert.All(await store.GetDiveLogsWithRawAsync(), dive => Assert.Equal(OldLogBook.Edited, dive.DiveLogDetails.Notes.Timestamp));
    }

    [Fact]
    public async Task A_process_killed_in_the_middle_leaves_a_file_that_the_next_start_upgrades_whole()
    {
        DiveLog[] dives = [.. SampleDives.Daily(50)];
        foreach (var version in (int[])[4, 11])
        {
            var path = _folder.File($"{version}.db");
            OldLogBook.Create(path, version, dives);

            // The upper limit for the life of the process, in milliseconds. It starts at 0, so the
            // first process is killed at once, and grows by 200 after each failure until one run
            // gets to its end. Each new process meets the file as the killed one left it, so many
            // points of interruption are tried.
            var life = 0;
            while (!await DoomedProcess.Run("upgrade", path, TimeSpan.FromMilliseconds(Random.Shared.Next(life)))) life += 200;

            using var store = new DataService(path);
            // The upgrade is complete by now; this further run must leave the dives as they are.
            await store.UpdateDbToMinVersionAsync();
            await AssertWhole(store, dives);
        }
    }

    [Fact]
    public async Task A_full_disk_ends_the_upgrade_and_harms_nothing()
    {
        OldLogBook.Create(Path, 7, Dives);
        using (var store = new DataService(Path))
        {
            // Room for the base tables, but not for what the steps add.
            store.Connection.Execute($"pragma max_page_count={store.Connection.QueryValues<int>("pragma page_count")[0] + 9}");
            // 13 is SQLite's code for a full database. It is thrown and not turned into a report
            // of damage.
            Assert.Equal(13, (await Assert.ThrowsAsync<SqliteException>(store.UpdateDbToMinVersionAsync)).SqliteErrorCode);
            // The step from 7 to 8 still found room and stays, and the step that failed has not
            // raised the version. The next run can go on from there.
            Assert.Equal(8, store.GetDBVersion());
        }

        // The page limit belongs to the connection and not to the file, so a new store is free of
        // it.
        using var again = new DataService(Path);
        Assert.Equal(0, (await again.UpdateDbToMinVersionAsync()).Code);
        await AssertWhole(again, Dives);
    }

    [Fact]
    public async Task A_file_that_another_program_holds_is_busy_and_not_damaged()
    {
        OldLogBook.Create(Path, 9, Dives);
        using var store = new DataService(Path);
        using (var program = new SqliteConnection($"Data Source={Path};Pooling=False"))
        {
            program.Open();
            using var command = program.CreateCommand();
            // An exclusive transaction keeps other connections from reading as well as writing, so
            // the upgrade cannot even look at the version.
            command.CommandText = "begin exclusive";
            command.ExecuteNonQuery();
            // 5 is SQLite's code for busy. Reported as damage, a passing lock would look like a
            // lost log book.
            Assert.Equal(5, (await Assert.ThrowsAsync<SqliteException>(store.UpdateDbToMinVersionAsync)).SqliteErrorCode);
        }

        // The other connection is closed, which ends its transaction, and the same store can now
        // do the upgrade without being opened again.
        Assert.Equal(0, (await store.UpdateDbToMinVersionAsync()).Code);
        await AssertWhole(store, Dives);
    }

    /// <summary>
    /// The content is the same in both cases. A journal beside the file is what turns the report
    /// from damage, code 3, into a locked journal, code 2.
    /// </summary>
    [Theory]
    [InlineData(false, 3, "MSG_DB_CORRUPT")]
    [InlineData(true, 2, "MSG_DB_JOURNAL_LOCKED")]
    public async Task A_file_that_is_no_database_stays_as_it_is(bool hasJournal, int code, string message)
    {
        var text = string.Concat(Enumerable.Repeat("Not a database. ", 100));
        await File.WriteAllTextAsync(Path, text, TestContext.Current.CancellationToken);
        if (hasJournal) await File.WriteAllTextAsync(Path + "-journal", "", TestContext.Current.CancellationToken);
        using (var store = new DataService(Path))
        {
            var report = await store.UpdateDbToMinVersionAsync();
            // 26 is SQLite's code for a file that is no database. Here the exception is handed
            // over in the report and not thrown.
            Assert.Equal((code, message, 26), (report.Code, report.Message, Assert.IsType<SqliteException>(report.Exception).SqliteErrorCode));
        }

        // The store has been disposed of by now, so this reads what it finally left on disk.
        Assert.Equal(text, await File.ReadAllTextAsync(Path, TestContext.Current.CancellationToken));
    }

    [Fact]
    public async Task A_file_without_a_possible_version_counts_as_damaged()
    {
        OldLogBook.Create(Path, 11, Dives);
        using var store = new DataService(Path);
        // As a number of 32 bits it is negative.
        store.Connection.Execute("UPDATE CVC_TableVersion SET DbVersion=2147483648");

        // The pattern "is var" matches any value and serves only to name the report within the
        // expression, so the default is never used.
        Assert.Equal((3, "MSG_DB_CORRUPT"), (await store.UpdateDbToMinVersionAsync()) is var report ? (report.Code, report.Message) : default);
    }

    [Fact]
    public async Task A_damaged_page_costs_the_dive_that_lies_on_it_and_nothing_else()
    {
        OldLogBook.Create(Path, 11, Dives);
        string damaged;
        using (var file = new DatabaseConnection(Path))
        {
            // The second dive is chosen. Its id is kept before the damage, since it is the one
            // that must be missing later.
            var row = file.Query<log_data>("SELECT * FROM log_data")[1];
            damaged = row.log_id;
            LogBookFile.DamagePageOf(Path, row.data_bytes_1!);
        }

        using var store = new DataService(Path);
        var report = await store.UpdateDbToMinVersionAsync();

        // Damage to a page does not make the upgrade fail: the code is 0 and all steps have run.
        // It shows in the integrity result and in the log instead.
        Assert.Equal((0, 12), (report.Code, report.LastPatched));
        Assert.NotEqual("ok", report.IntegrityResult);
        Assert.Contains(_log.Lines, line => line.StartsWith($"[ERROR]: {Path} is damaged: "));
        var (dives, load) = await store.GetDiveLogsAsync(await store.GetAllIdsAsync());
        // Exactly the dive from the damaged page fails to load, and all others come back.
        Assert.Equal([damaged], load.FailedIds);
        Assert.Equal(Dives.Length - 1, dives.Count);
        // The notes lie in another table, so even the note of the lost dive is still there.
        Assert.Equal(Dives.Length, store.Connection.QueryValues<string>("SELECT Notes FROM dive_details WHERE Notes LIKE 'Note %'").Count);
    }

    [Fact]
    public async Task A_file_of_a_later_version_is_left_alone()
    {
        // This makes a file as a later version might leave it: a column unknown here, details
        // without a dive and a version row of 13.
        using (var store = new DataService(Path))
        {
            await store.UpdateDbToMinVersionAsync();
            store.Connection.Execute("ALTER TABLE dive_details ADD COLUMN Mood varchar");
            store.Connection.Insert(new dive_details { DiveId = "kept elsewhere" });
            store.Connection.Insert(new CVC_TableVersion { DbVersion = 13, Updated = 12 });
        }

        // The comparison is byte by byte, so even clearing away the orphaned details or writing a
        // version row would be noticed.
        var before = await File.ReadAllBytesAsync(Path, TestContext.Current.CancellationToken);
        using (var store = new DataService(Path))
        {
            var report = await store.UpdateDbToMinVersionAsync();
            // The code is 0 because a later version is no error, and LastPatched is 0 because no
            // step ran.
            Assert.Equal((0, 0, 13, false), (report.Code, report.LastPatched, store.GetDBVersion(), store.DatabaseNeedsUpdating()));
        }

        Assert.Equal(before, await File.ReadAllBytesAsync(Path, TestContext.Current.CancellationToken));
    }

    [Fact]
    public async Task What_is_left_of_dives_that_are_gone_goes_too()
    {
        OldLogBook.Create(Path, 11, Dives);
        using var store = new DataService(Path);
        // These rows refer to a dive that is not in the file. The file is at version 11, so a
        // single step is enough to clear them away.
        store.Connection.Insert(new dive_details { DiveId = "gone" });
        store.Connection.Insert(new SyncV3MetadataDiveDetail { Id = "gone" });
        store.Connection.Insert(new SyncV3MetadataDiveLog { Id = "gone" });

        await store.UpdateDbToMinVersionAsync();

        await AssertWhole(store, Dives);
        Assert.Null(store.Connection.Find<dive_details>("gone"));
        Assert.Null(store.Connection.Find<SyncV3MetadataDiveDetail>("gone"));
        Assert.Single(store.Connection.QueryValues<string>("SELECT Id FROM SyncV3MetadataDiveLog"));
        // The count of 1 shows that only the inserted details were removed and none that belong to
        // a dive.
        Assert.Contains("[GENERAL]: Table dive details culled 1 orphaned records.", _log.Lines);
    }

    /// <summary>
    /// Asserts that the file is at version 12 and sound, and that each expected dive is there once.
    /// The dives are matched by their notes, because their order in the store is not relied on; two
    /// equal notes would make ToDictionary throw.
    /// </summary>
    private static async Task AssertWhole(DataService store, DiveLog[] expected)
    {
        Assert.Equal((12, "ok"), (store.GetDBVersion(), store.Connection.IntegrityCheck().Info));
        var dives = (await store.GetDiveLogsWithRawAsync()).ToDictionary(dive => dive.DiveLogDetails.Notes.Value!);
        Assert.Equal(expected.Length, dives.Count);
        for (var i = 0; i < expected.Length; i++)
        {
            var dive = dives[$"Note {i}"];
            // Start, length and number of samples stand for the whole dive. The sample count would
            // reveal a profile that was cut short even if the header had survived.
            Assert.Equal(
                (expected[i].DiveLogHeader.Timestamp, expected[i].DiveLogFooter.DiveTimeInSeconds, expected[i].DiveLogSamples.Count),
                (dive.DiveLogHeader.Timestamp, dive.DiveLogFooter.DiveTimeInSeconds, dive.DiveLogSamples.Count));
        }
    }
}
