/*
 * Runs a DataService on a SQLite file of its own and checks what it stores, merges, reads and
 * deletes, partly through its methods and partly by SQL on the same connection. Asynchronous work
 * goes through Do, which pumps the main loop until the task ends, and tests let time pass with
 * Advance. The helpers at the end put dives in as native logs, as UDDF or straight into the older
 * tables, and give back their ids. Many tests first spoil or age rows by SQL, then call the store
 * and compare the tables. xUnit makes a new instance for each test, so no test sees the rows of
 * another.
 */
using System.Text;
using System.Text.RegularExpressions;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

public sealed class DataServiceTests : IDisposable
{
    /// <summary>
    /// The time that new rows bear until a test calls Advance. In Unix seconds it is 1,717,243,200,
    /// the number expected in created_unixtime and modified_unixtime below.
    /// </summary>
    private static readonly DateTime Start = new(2024, 6, 1, 12, 0, 0);

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _mainLoop = new();
    private readonly FreshSettings _settings = new();
    private readonly CapturedLog _log = new();
    private readonly DataService _store;

    public DataServiceTests() => _store = LogBookFile.Open(_folder.File("dives.db"));

    private DatabaseConnection Database => _store.Connection;

    /// <summary>
    /// Queries anew at each use. This table is apart from the deletions that sync reads with
    /// GetDeleteSyncMetadataSinceAsync, so tests check the two separately.
    /// </summary>
    private IEnumerable<string?> DeletedHere => Database.QueryValues<string>("SELECT DiveID FROM DeletedLogs");

    public void Dispose()
    {
        // The store goes first and the folder last, because the open database file lies in that
        // folder.
        _store.Dispose();
        _log.Dispose();
        _settings.Dispose();
        _mainLoop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_dive_comes_in_with_its_details()
    {
        // The dive counts as deleted here before it arrives, so that storing it has a mark to
        // clear.
        Database.Insert(new DeletedLogs { DiveID = DiveLogSerialNumberUtil.GetDiveID(SampleDives.UnderIce()) });

        var id = Store(SampleDives.UnderIce());

        Assert.Empty(DeletedHere);
        Assert.Equal((5u, 1_717_243_200u), (LogOf(id)!.table_version, LogOf(id)!.created_unixtime));
        var dive = Do(_store.GetDiveLogAsync(id))!;
        Assert.Equal((5u, dive.DiveLogHeader.DiveNumber.ToString()), (dive.DiveLogDetails.DataVersion, dive.DiveLogDetails.DiveNumber.Value));
        Assert.Equal(SampleDives.UnderIce().DiveLogSamples.Count, dive.DiveLogSamples.Count);
        // A native log lives in log_data alone; a row in the older table as well would keep the
        // dive twice.
        Assert.Equal(0, Database.QueryValues<int>("SELECT count(*) FROM dive_logs")[0]);
    }

    [Fact]
    public void A_dive_that_comes_again_keeps_what_the_diver_wrote()
    {
        var id = Store(SampleDives.UnderIce());
        // Setting DataVersion back to 1 gives the second arrival something to renew. It must rise
        // to 5 again while the typed site stays.
        Edit(id, details => (details.Site.Value, details.DataVersion) = ("Hole", 1));
        // An hour passes so that a new time stamp would show: the metadata must still say one
        // second after Start, not 13:00.
        _mainLoop.Advance(TimeSpan.FromHours(1));
        Assert.Equal(id, Store(SampleDives.UnderIce()));

        Assert.Equal(("Hole", 5u), (DetailsOf(id).Site.Value, DetailsOf(id).DataVersion));
        var metadata = Assert.Single(Do(_store.GetDiveLogDetailsSyncMetadataSinceAsync(default)));
        // The edit came in the same second as the dive. That this came again has told nothing new.
        Assert.Equal((Start, Start.AddSeconds(1)), (metadata.CreatedTime, metadata.LastModifiedServerTime));
    }

    [Fact]
    public void A_dive_whose_unit_of_depth_is_unknown_comes_in_without_made_up_depths()
    {
        var dive = SampleDives.KelpForest();
        dive.DiveLogHeader.DepthUnitSystem = 7;

        var details = DetailsOf(Store(dive));

        // With unit 7 the depth cannot be converted, so the text stays empty and the mean depth of
        // each gas is NaN instead of a plausible wrong number.
        Assert.Equal("", details.Depth);
        Assert.All(TankProfileSerializer.ConvertStringToTankProfileData(details.TankProfileData.Value)!.GasProfiles, gas => Assert.True(float.IsNaN(gas.AverageDepthInMeters)));
    }

    [Fact]
    public void A_log_that_does_not_decode_changes_nothing()
    {
        var log = NativeLogWriter.Write(SampleDives.UnderIce());
        var id = Store(SampleDives.UnderIce());
        var before = LogOf(id)!.ToJson();

        // Without its last 300 bytes this log makes the upsert throw. The test of damaged logs
        // cuts 128 bytes from another dive, and there the log is accepted and listed in CutLogs.
        Assert.ThrowsAny<Exception>(() => Do(_store.UpsertLogDataAsync(new("cv-qnf", log[..^300], "cut"))));
        Assert.Equal(before, LogOf(id)!.ToJson());
    }

    [Fact]
    public void A_copy_from_elsewhere_brings_notes_but_replaces_no_better_log()
    {
        var dive = SampleDives.UnderIce();
        var id = Store(dive);
        // The days decide the merge field by field. The site of day 5 beats the copy's of day 4,
        // and the buddy of day 7 loses to day 8.
        Edit(id, details => (details.Site, details.Buddy) = (Edited("Hole", 5), Edited("Ann", 7)));
        var copy = new DeliveredLog(
            "cv-clouddb",
            CVLogCloudDBFormatHandler.GetStorableBytes(DiveLogMapping.ToDBLogs(dive), DiveLogMapping.ToDBRecords(dive)),
            "copy",
            Details: new(id) { Site = Edited("Old hole", 4), Buddy = Edited("Ann and Bo", 8), Notes = new("Cold"), DiveNumber = new("77") });

        // Notes has no time in the copy, but nothing is written here, so it fills the gap.
        // DiveNumber has no time either and must not displace the number that came from the better
        // log.
        Assert.Equal(id, Do(_store.UpsertLogDataAsync(copy)));
        Assert.Equal("cv-qnf", LogOf(id)!.format);
        var details = DetailsOf(id);
        Assert.Equal(("Hole", "Ann and Bo", "Cold"), (details.Site.Value, details.Buddy.Value, details.Notes.Value));
        Assert.NotEqual("77", details.DiveNumber.Value);

        // A log that can no longer be read is not the better one.
        Database.Execute("UPDATE log_data SET data_bytes_1=x'00'");
        Do(_store.UpsertLogDataAsync(copy));
        Assert.Equal("cv-clouddb", LogOf(id)!.format);

        // After the deletion there is nothing left to compare with, so the copy's own values
        // count, even the site of day 4 and the number 77.
        Do(_store.RemoveDiveLogsByIdsAsync([id]));
        Do(_store.UpsertLogDataAsync(copy));
        Assert.Equal(("Old hole", "77"), (DetailsOf(id).Site.Value, DetailsOf(id).DiveNumber.Value));
    }

    /// <summary>Logs are named by the number of their samples; one with an asterisk lacks its last records.</summary>
    [Theory]
    [InlineData("60", "40*", "60")]
    [InlineData("40*", "60", "60")]
    [InlineData("60*", "40", "40")]
    [InlineData("40*", "60*", "60*")]
    [InlineData("60*", "40*", "60*")]
    [InlineData("60", "61", "60")]
    [InlineData("40 copied", "60 copied", "60 copied")]
    [InlineData("60 copied", "40 copied", "60 copied")]
    [InlineData("60 copied", "40*", "60 copied")]
    [InlineData("40*", "60 copied", "60 copied")]
    [InlineData("60 copied", "40", "40")]
    public void A_damaged_log_does_not_replace_a_better_one(string stored, string arrived, string kept)
    {
        // The cases give an order. A whole native log beats a cut or copied one whatever its
        // length, as 40 replaces "60*" and "60 copied". Between two whole ones the stored one
        // stays, so 61 does not replace 60. Among cut and copied ones the one with more samples
        // wins, whichever came first.
        Do(_store.UpsertLogDataAsync(Log(stored)));
        var import = Do(_store.UpsertLogDataAsync([arrived], name => [Log(name)]));

        // The name tells both expectations: "60*" means format cv-qnf with 60 records, "40 copied"
        // means cv-clouddb with 40. A cut log is still expected to yield the full number of its
        // name.
        Assert.Equal(
            (kept.EndsWith("copied") ? "cv-clouddb" : "cv-qnf", int.Parse(kept.Split('*', ' ')[0])),
            (LogOf(import.Ids[0])!.format, _store.GetDiveLogRecordsWithRaw(import.Ids[0]).Count));
        // A cut log is reported even when it is not kept: with "60" stored and "40*" arriving, the
        // list holds "40*".
        Assert.Equal(arrived.EndsWith('*') ? [arrived] : [], import.CutLogs);
        // Both logs are of one dive, whose id was there before the import, so it is not new even
        // if its log is replaced.
        Assert.Empty(import.NewIds);

        static DeliveredLog Log(string name)
        {
            var dive = SampleDives.KelpForest();
            // Samples with raw bytes are left out before counting, so that the number in the name
            // is exactly the number of records read back.
            dive.DiveLogSamples = [.. dive.DiveLogSamples.Where(sample => sample.RawBytes is null).Take(int.Parse(name.Split('*', ' ')[0]))];
            if (name.EndsWith("copied")) return ImportDiveUtil.ReadRows(DiveLogMapping.ToDBLogs(dive), DiveLogMapping.ToDBRecords(dive), name, details: null);
            var log = NativeLogWriter.Write(dive);
            // Cutting 128 bytes from the end leaves the log readable but incomplete.
            return new("cv-qnf", name.EndsWith('*') ? log[..^128] : log, name);
        }
    }

    [Fact]
    public void Many_logs_are_stored_but_for_the_bad_ones()
    {
        byte[][] logs = [.. SampleDives.Daily(250).Select(dive => NativeLogWriter.Write(dive))];
        // Three of the 250 logs yield no dive of their own: 70 does not decode, 71 is the very
        // array of 72, and reading 180 throws. That leaves 247.
        logs[70] = [1, 2, 3];
        logs[71] = logs[72];
        var progress = new List<int>();

        // The comparison is by reference, which is enough because the import hands the same arrays
        // to the reader.
        var import = Do(_store.UpsertLogDataAsync(
            logs, log => log == logs[180] ? throw new IOException("No such file") : [new("cv-qnf", log)], progress.Add));

        Assert.Equal((247, 247), (import.Ids.Count, import.NewIds.Count));
        // The doubled log is no failure. Failures name their source and come in the order of the
        // input.
        Assert.Equal([logs[70], logs[180]], import.Failures.Select(failure => failure.Source));
        Assert.Equal(import.Ids.Order(), Do(_store.GetAllIdsAsync()).Order());
        // Progress counts the failed and doubled logs too, so it ends at 250 and not at 247, and
        // it never goes back.
        Assert.Equal(250, progress[^1]);
        Assert.Equal(progress.Order(), progress);
    }

    [Fact]
    public void Details_carry_the_times_that_sync_compares()
    {
        var details = new[] { "1234", "12-ab" }.Select(id => new DiveLogDetails(id) { Site = Edited("Reef", 3) }).ToArray();
        // One time for two details is refused by the call itself, before there is a task to wait
        // for. The lambda therefore discards the result instead of pumping it.
        Assert.Throws<ArgumentException>(() => { _ = _store.AddOrUpdateDiveLogDetailsAsync(details, [Start]); });
        Do(_store.AddOrUpdateDiveLogDetailsAsync(details, [Start.AddMilliseconds(900), Start.AddDays(1)]));
        _mainLoop.Advance(TimeSpan.FromHours(1));
        // This edit comes at Start plus one hour, before the time already stored for the second
        // details, which is a day after Start.
        Do(_store.AddOrUpdateDiveLogDetailsAsync(details[1]));

        var metadata = Do(_store.GetDiveLogDetailsSyncMetadataSinceAsync(Start));
        // The 900 milliseconds are dropped, so the first time is Start. The second must still
        // grow, so it becomes the stored time plus one second, not the earlier clock time. The
        // creation time stays as it was.
        Assert.Equal([(1, Start, Start), (2, Start.AddDays(1).AddSeconds(1), Start)], metadata.Select(one => (one.Version, one.LastModifiedServerTime, one.CreatedTime)));
        Assert.All(metadata, one => Assert.Equal(Settings.DeviceUniqueIdentifier, one.LastModifiedDevice));
        // The limit of Start plus one second shuts out the first details, whose time is Start
        // itself.
        Assert.Single(Do(_store.GetDiveLogDetailsSyncMetadataSinceAsync(Start.AddSeconds(1))));
    }

    /// <summary>Otherwise sync would upload an edit that is not in the file.</summary>
    [Fact]
    public void Details_that_cannot_be_stored_leave_no_trace_and_stop_no_others()
    {
        // Notes being null makes the first details fail. The task still succeeds, and the failure
        // shows only in the log.
        Do(_store.AddOrUpdateDiveLogDetailsAsync([new("1") { Notes = null! }, new("2")]));

        Assert.Equal(["2"], Database.QueryValues<string>("SELECT DiveId FROM dive_details"));
        Assert.Equal(["2"], Database.QueryValues<string>("SELECT Id FROM SyncV3MetadataDiveDetail"));
        Assert.Contains(_log.Lines, line => line.Contains("Failed to update details: "));
    }

    [Fact]
    public void An_edit_keeps_what_a_later_version_has_stored_beside_it()
    {
        var id = Store(SampleDives.UnderIce());
        foreach (var table in (string[])["dive_details", "SyncV3MetadataDiveDetail"])
        {
            // The column is unknown to the classes that are mapped to these tables. Replacing a
            // whole row on an edit would set it to null, so the store has to update the columns it
            // knows in place.
            Database.Execute($"ALTER TABLE {table} ADD COLUMN Mood varchar");
            Database.Execute($"UPDATE {table} SET Mood='calm'");
        }

        Edit(id, details => details.Notes = Edited("Cold", 3));

        Assert.Equal("Cold", DetailsOf(id).Notes.Value);
        Assert.Equal(["calm", "calm"], Database.QueryValues<string>("SELECT Mood FROM dive_details UNION ALL SELECT Mood FROM SyncV3MetadataDiveDetail"));
    }

    /// <summary>SQLite itself waits for a second.</summary>
    [Fact]
    public void A_log_book_that_another_program_holds_for_a_while_is_waited_for()
    {
        var id = Store(SampleDives.UnderIce());
        // Without pooling, Close really closes the file and so gives up the lock; a pooled
        // connection could stay open.
        using var program = new SqliteConnection($"Data Source={Database.DatabasePath};Pooling=False");
        program.Open();
        using var command = program.CreateCommand();
        // Takes the write lock at once, before anything is written, so the store's own write has
        // to wait.
        command.CommandText = "begin immediate";
        command.ExecuteNonQuery();
        var release = Task.Run(async () =>
        {
            // One and a half seconds is longer than SQLite waits by itself, so the edit succeeds
            // only if the store tries again.
            await Task.Delay(1500);
            program.Close();
        });

        Do(_store.AddOrUpdateDiveLogDetailsAsync(new DiveLogDetails(id) { Notes = new("Cold") }));

        Do(release);
        Assert.Equal("Cold", DetailsOf(id).Notes.Value);
    }

    [Fact]
    public void Details_under_the_key_of_the_reversed_serial_number_come_back_to_their_dive()
    {
        var dive = SampleDives.UnderIce();
        var id = Store(dive);
        // Reversing the serial number gives the same dive another id, so the next line stores it a
        // second time.
        dive.DiveLogHeader.ComputerSerialNumber = DiveLogSerialNumberUtil.ReverseSerial((uint)dive.DiveLogHeader.ComputerSerialNumber);
        var other = Store(dive);
        Edit(other, details => details.Site = Edited("Hole", 5));
        // The dive loses its own details, which leaves those under the other key as the only place
        // of the site.
        Database.Execute("DELETE FROM dive_details WHERE DiveId=?", id);

        // Naming one id is enough to find the other, and both come back as changed: one gained the
        // notes, the other is gone.
        Assert.Equal(new[] { id, other }.Order(), Do(_store.BringDivesUpToDateAsync([id])).Order());

        var found = Assert.Single(Do(_store.GetDiveLogsWithRawAsync()));
        // The time of the site moves along with its text. Had it been set anew, a later merge
        // would take the old note for a fresh edit.
        Assert.Equal((id, "Hole", new DateTime(2024, 1, 5)), (found.DiveLogDetails.DiveID, found.DiveLogDetails.Site.Value, found.DiveLogDetails.Site.Timestamp));
    }

    [Fact]
    public void Dives_of_the_older_tables_are_read_where_there_is_no_log()
    {
        var (raw, old) = (Store(SampleDives.UnderIce()), StoreInOlderTables(SampleDives.KelpForest()));
        // This dive now stands in both the log table and the older ones, and must be listed once.
        StoreInOlderTables(SampleDives.UnderIce());
        Do(_store.AddOrUpdateDiveLogDetailsAsync(new DiveLogDetails(old) { Site = Edited("Kelp", 3), FileName = "kelp.log" }));

        var dives = Do(_store.GetDiveLogsWithRawAsync());
        Assert.Equal([old, raw], dives.Select(dive => dive.DiveID));
        // The saved details named no number, so 305 has to come from the row in the older table,
        // while site and file name come from the details.
        Assert.Equal(("Kelp", "kelp.log", "305"), (dives[0].DiveLogDetails.Site.Value, dives[0].FileName, dives[0].DiveLogDetails.DiveNumber.Value));
        Assert.Equal(SampleDives.KelpForest().DiveLogSamples.Count, dives[0].DiveLogSamples.Count);
    }

    /// <summary>The file may be damaged, and is checked only afterwards.</summary>
    [Fact]
    public void A_load_brings_every_dive_up_to_date_and_writes_nothing()
    {
        var ids = StoreDaily(120);
        // Each row is made outdated, and dive 7 also gets a log of one byte that cannot be
        // decoded.
        Database.Execute("UPDATE log_data SET table_version=0, data_bytes_1=CASE log_id WHEN ? THEN x'00' ELSE data_bytes_1 END", ids[7]);
        // Dives 7 and 8 have no details, and dive 9 has a date that must be replaced by that of
        // its log.
        Database.Execute("DELETE FROM dive_details WHERE DiveId IN (?, ?)", ids[7], ids[8]);
        Database.Execute("UPDATE dive_details SET DiveDate='1970-01-01 00:00:00' WHERE DiveId=?", ids[9]);
        var before = File.ReadAllBytes(Database.DatabasePath);
        var progress = new List<int>();

        var (dives, report) = Do(_store.GetDiveLogsAsync(ids, (done, all) =>
        {
            // The lock is needed because progress may be told from several threads at once. For
            // the same reason the largest value is checked below and not the last.
            lock (progress) progress.Add(done);
        }));
        // Whoever gathers ids of changed dives may name one twice.
        Assert.Single(Do(_store.GetDiveLogsAsync([ids[0], ids[0]])).Dives);
        Assert.Single(Do(_store.GetDiveLogsByIdsAsync([ids[0], ids[0]])));

        Assert.Equal(ids, dives.Select(dive => dive.DiveID).Order());
        Assert.Equal((120, 1, ids[7]), (report.DiveLogCount, report.FailedCount, report.FailedIds[0]));
        // The range 7..9 leaves out its end, so it means dives 7 and 8. They have no stored
        // details, and their notes are locked until the details are there.
        Assert.All(dives, dive => Assert.Equal((dive.DiveID, ids[7..9].Contains(dive.DiveID)), (dive.DiveLogDetails.DiveID, dive.AreNotesLocked)));
        Assert.All(dives, dive => Assert.True(dive.DiveID == ids[7] || dive.DiveLogDetails.DiveDate.Year > 1970));
        // Nought comes first, then three more calls up to 120.
        Assert.Equal((0, 120, 4), (progress[0], progress.Max(), progress.Count));
        // Comparing the bytes of the file shows that the load wrote nothing, although each row was
        // outdated.
        Assert.Equal(before, File.ReadAllBytes(Database.DatabasePath));

        Assert.Equal(ids, report.OutdatedIds.Order());
        // The result names the dives that had no details, not each row that was renewed: dive 9
        // gets its date but is not listed.
        Assert.Equal(ids[7..9], Do(_store.BringDivesUpToDateAsync(report.OutdatedIds)).Order());
        // The log that cannot be decoded keeps version 0; the other 119 reach 5.
        Assert.Equal(119, Database.QueryValues<int>("SELECT count(*) FROM log_data WHERE table_version=5")[0]);
        Assert.Equal([120, 0], Database.QueryValues<int>("SELECT count(*) FROM dive_details UNION ALL SELECT count(*) FROM dive_details WHERE DiveDate LIKE '1970%'"));
    }

    /// <summary>Another program, whose part a trigger plays, writes after the dives were read.</summary>
    [Fact]
    public void What_has_changed_meanwhile_is_not_overwritten_when_dives_are_brought_up_to_date()
    {
        var ids = StoreDaily(4);
        // Version 0 makes the store write these rows, and each such write fires the trigger below.
        Database.Execute("UPDATE log_data SET table_version=0");
        Database.Execute("UPDATE dive_details SET DataVersion=1");
        // The trigger changes three dives in different ways. The first is deleted, the second gets
        // another LastModified, and the third keeps LastModified but gets another time for one
        // field. The fourth is left alone.
        Database.Execute($$"""
            CREATE TRIGGER other AFTER UPDATE ON log_data BEGIN
              DELETE FROM log_data WHERE log_id='{{ids[0]}}';
              DELETE FROM dive_details WHERE DiveId='{{ids[0]}}';
              UPDATE dive_details SET Site='Reef', LastModified='2030-01-01 00:00:00' WHERE DiveId='{{ids[1]}}';
              UPDATE dive_details SET Site='Wall' WHERE DiveId='{{ids[2]}}';
              UPDATE SyncV3MetadataDiveDetail SET FieldTimeStampJson='{"Site":1900000000000}' WHERE Id='{{ids[2]}}';
            END
            """);

        Do(_store.BringDivesUpToDateAsync(ids));

        Assert.Equal(ids[1..], Do(_store.GetAllIdsAsync()).Order());
        // DataVersion tells who wrote last: 1 is kept where the other program was at work, and 5
        // shows that the fourth dive was renewed. The first dive must not come back.
        Assert.Equal([("Reef", 1u), ("Wall", 1u), ("", 5u)], ids[1..].Select(id => (DetailsOf(id).Site.Value ?? "", DetailsOf(id).DataVersion)));
    }

    [Fact]
    public void A_date_that_cannot_be_read_hides_no_dives()
    {
        var ids = StoreDaily(3);
        // The notes stand beside the bad date to show that the rest of the row is still read.
        Database.Execute("UPDATE dive_details SET Notes='Kept', LastModified='no time' WHERE DiveId=?", ids[1]);

        var (dives, _) = Do(_store.GetDiveLogsAsync(ids));
        Assert.Equal(3, dives.Count);
        Assert.Equal("Kept", dives.Single(dive => dive.DiveID == ids[1]).DiveLogDetails.Notes.Value);
    }

    [Fact]
    public void Metadata_that_cannot_be_read_stops_no_edit()
    {
        var ids = StoreDaily(2);
        Database.Execute("UPDATE SyncV3MetadataDiveDetail SET CreatedTime='no time' WHERE Id=?", ids[1]);
        // The edit has to update the metadata too, and the bad creation time must not make it
        // fail.
        Edit(ids[1], details => details.Notes = Edited("Kept", 3));
        Assert.Equal("Kept", DetailsOf(ids[1]).Notes.Value);
    }

    [Fact]
    public void A_load_ends_without_dives_when_the_file_is_closed()
    {
        var ids = StoreDaily(120);
        var (dives, report) = Do(_store.GetDiveLogsAsync(ids, (done, _) =>
        {
            // Closes the file from within the load, after part of the dives is done. The result
            // must then be empty, not a part that looks like the whole.
            if (done > 30) _store.CloseConnection();
        }));
        Assert.Equal((0, 0), (dives.Count, report.DiveLogCount));
        Assert.Throws<InvalidOperationException>(() => _store.Connection);
    }

    [Fact]
    public void A_deleted_dive_is_gone_and_remembered()
    {
        var freedives = SampleDives.Freedives();
        // A dive of this mode is deleted like the others, but its deletion is not remembered: it
        // is missing from the ids expected below.
        freedives.DiveLogHeader.Mode = 8;
        var (damaged, unsynced, old, kept) = (Store(SampleDives.UnderIce()), Store(freedives), StoreInOlderTables(SampleDives.KelpForest()), Store(SampleDives.TrimixWreck()));
        // Deleting must work without decoding the log, and this dive must still be remembered.
        Database.Execute("UPDATE log_data SET data_bytes_1=x'00' WHERE log_id=?", damaged);

        // An id that is not in the log book causes no error and leaves no mark.
        Do(_store.RemoveDiveLogsByIdsAsync([damaged, unsynced, old, "unknown"]));

        foreach (var (table, key) in new[] { ("log_data", "log_id"), ("dive_details", "DiveId"), ("SyncV3MetadataDiveDetail", "Id") })
            Assert.Equal([kept], Database.QueryValues<string>($"SELECT {key} FROM {table}"));
        Assert.Equal(0, Database.QueryValues<int>("SELECT (SELECT count(*) FROM dive_logs) + (SELECT count(*) FROM dive_log_records)")[0]);
        string[] remembered = [.. new[] { damaged, old }.Order()];
        Assert.Equal(remembered, DeletedHere.Order());
        Assert.Equal(remembered, Do(_store.GetDeleteSyncMetadataSinceAsync(Start)).Select(deleted => deleted.Id).Order());
    }

    /// <summary>Logs are compared only when they were created at different times: of two that pass the same worse one, the better could stay unseen.</summary>
    [Fact]
    public void Better_logs_of_different_installations_pass_that_of_the_cloud_by_different_times()
    {
        const uint Later = 1_800_000_000;
        // Each copy plays an installation with its own file, and both hold a better log of dive 0
        // than the cloud does.
        var passing = new[] { TrialDives.Whole, 5 }.Select(copy =>
        {
            using var store = LogBookFile.Open(_folder.File($"{copy}.db"));
            Do(store.UpsertLogDataAsync(TrialDives.Log(0, copy)));
            var worse = TrialDives.Log(0, 2);
            var sent = LogDataCreation.CreateLogData(worse.Format, worse.Bytes, worse.FileName, createdUnixTime: Later).Row;
            // The store keeps its own log and offers it for sending, with a creation time moved
            // past that of the cloud's log.
            return Assert.Single(Do(store.TakeInAsync(new() { Dives = [CloudDive.Decode(sent)] })).LogsToSend).created_unixtime;
        }).ToArray();

        Assert.All(passing, created => Assert.True(created > Later));
        Assert.NotEqual(passing[0], passing[1]);
    }

    [Fact]
    public void Deletions_from_elsewhere_take_effect_together()
    {
        // One dive has a log and the other stands only in the older tables, so that the deletion
        // has to reach both.
        string[] ids = [Store(SampleDives.UnderIce()), StoreInOlderTables(SampleDives.KelpForest())];
        SyncV3Metadata[] deletions = [.. ids.Select(id => new SyncV3Metadata { Id = id, CreatedTime = Start, LastModifiedServerTime = Start, LastModifiedDevice = "other" })];

        // Without this table the deletion fails on the way. The dives, their metadata and the list
        // of deletions must then be as before.
        Database.Execute("ALTER TABLE dive_log_records RENAME TO hidden");
        Assert.Throws<SqliteException>(() => Do(_store.TakeInAsync(new() { Deletions = deletions })));
        Assert.Equal(2, Do(_store.GetAllIdsAsync()).Length);
        Assert.Empty(Do(_store.GetDeleteSyncMetadataSinceAsync(default)));
        Assert.NotEmpty(Do(_store.GetDiveLogDetailsSyncMetadataSinceAsync(default)));

        Database.Execute("ALTER TABLE hidden RENAME TO dive_log_records");
        Do(_store.TakeInAsync(new() { Deletions = deletions }));
        Assert.Empty(Do(_store.GetAllIdsAsync()));
        Assert.Empty(Do(_store.GetDiveLogDetailsSyncMetadataSinceAsync(default)));
        // The deletions are stored as they came, with their time and device. They do not enter
        // DeletedLogs, which is for those made here.
        Assert.Equal(deletions, Do(_store.GetDeleteSyncMetadataSinceAsync(default)));
        Assert.Empty(DeletedHere);
    }

    [Fact]
    public void Sync_lists_logs_without_their_bytes()
    {
        var ids = StoreDaily(2);
        // An empty list of ids asks for all logs, not for none.
        Assert.Equal(2, Do(_store.GetLogDataSyncInfoAsync([])).Count);
        var item = Assert.Single(Do(_store.GetLogDataSyncInfoAsync([ids[1], "unknown"])));
        Assert.Equal((ids[1], "cv-qnf", 1_717_243_200u), (item.log_id, item.format, item.modified_unixtime));
    }

    /// <summary>
    /// Only the day differs, so the higher number is the newer edit.
    /// </summary>
    private static XMLNode Edited(string text, int day) => new(text) { Timestamp = new(2024, 1, day) };

    /// <summary>
    /// A failure comes out as the exception itself and not wrapped: Assert.Throws accepts no other
    /// type than the one it names.
    /// </summary>
    private T Do<T>(Task<T> work) => _mainLoop.PumpUntil(work);

    private void Do(Task work) => _mainLoop.PumpUntil(work);

    /// <summary>The deletion of a copy that was joined gets the time of its dive's.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_deletion_keeps_its_time_when_the_dive_of_the_next_day_is_deleted(bool haveIds)
    {
        var ids = haveIds ? StoreDaily(2) : StoreDailyWithoutIds(2);
        Do(_store.RemoveDiveLogsByIdsAsync([ids[0]]));
        var first = Do(_store.GetDeleteSyncMetadataSinceAsync(default))[0];
        _mainLoop.Advance(TimeSpan.FromHours(1));
        Do(_store.RemoveDiveLogsByIdsAsync([ids[1]]));
        // The record must be equal to the one read before, so the second deletion, an hour later,
        // may not touch it.
        Assert.Contains(first, Do(_store.GetDeleteSyncMetadataSinceAsync(default)));
    }

    private string Store(DiveLog dive) => Do(_store.UpsertLogDataAsync(new("cv-qnf", NativeLogWriter.Write(dive))));

    /// <summary>
    /// The ids are sorted, so tests can compare slices of them with sorted results.
    /// </summary>
    private string[] StoreDaily(int count)
        => [.. Do(_store.UpsertLogDataAsync([.. SampleDives.Daily(count)], dive => [new("cv-qnf", NativeLogWriter.Write(dive))])).Ids.Order()];

    /// <summary>As from another program that writes none.</summary>
    private string[] StoreDailyWithoutIds(int count)
    {
        var file = _folder.File("dives.uddf");
        // Taking the id attribute off each dive leaves the import to find an id by other means.
        File.WriteAllText(file, Regex.Replace(Encoding.UTF8.GetString(new ForeignUddf().Write(SampleDives.Daily(count))), "<dive id=\"[^\"]*\"", "<dive"));
        return [.. Do(_store.UpsertLogDataAsync([file], path => ImportDiveUtil.ReadUDDF(path))).Ids];
    }

    /// <summary>
    /// Writes the rows directly, so there is neither a log nor details. The id is worked out from
    /// the dive, because no upsert returns one.
    /// </summary>
    private string StoreInOlderTables(DiveLog dive)
    {
        Database.Insert(DiveLogMapping.ToDBLogs(dive));
        Database.InsertAll(DiveLogMapping.ToDBRecords(dive));
        return DiveLogSerialNumberUtil.GetDiveID(dive);
    }

    /// <summary>
    /// Reads the stored details, changes them and writes them back, so fields that the action
    /// leaves alone keep their values and times.
    /// </summary>
    private void Edit(string id, Action<DiveLogDetails> edit)
    {
        var details = DetailsOf(id);
        edit(details);
        Do(_store.AddOrUpdateDiveLogDetailsAsync(details));
    }

    private DiveLogDetails DetailsOf(string id) => Do(_store.GetDiveLogDetailsByIdsAsync([id]))[0];

    /// <summary>
    /// Null when the dive has no log, as for one that stands only in the older tables.
    /// </summary>
    private log_data? LogOf(string id) => _store.LogDataTablePersistence.GetLogData(id);
}
