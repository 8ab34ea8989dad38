/*
 * Checks how a damaged log book is mended, reported and still read. The tests create a sound file
 * with CreateLogBook, damage it through InsertPastIndex and then open it anew to call the repair
 * or the search for hidden dives. The damage is a table that holds rows which the index of its
 * primary key lacks. The last test is about another kind of damage, times in a dive's metadata
 * that can't be read.
 */
using Corvane.LogBook.Store;
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.Tests.Store;

public sealed class FixupDatabaseFunctionsTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly CapturedLog _log = new();

    /// <summary>
    /// Within this class the name stands for the database file and hides System.IO.Path.
    /// </summary>
    private string Path => _folder.File("dives.db");

    public void Dispose()
    {
        _log.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public async Task Rows_that_the_index_of_their_key_has_lost_are_found_again()
    {
        // CreateLogBook has closed its store again before the rows are slipped in, so the store
        // opened below reads the damaged file from the start.
        await CreateLogBook();
        InsertPastIndex("SyncV3MetadataDiveDetail", "('twice', 'later', 1), ('lost', 'other', 1)", "Id, LastModifiedDevice, Version");
        InsertPastIndex("log_data", "('raw', 'cv-qnf')", "log_id, format");
        using var store = new DataService(Path);
        // The update looks dives up in the damaged index. It must not delete the details of those that it doesn't find there.
        store.Connection.Insert(new dive_details { DiveId = "raw", Notes = "Whale shark" });
        await store.UpdateDbToMinVersionAsync();

        var report = FixupDatabaseFunctions.Fixups(store.Connection);

        Assert.Contains("missing from index sqlite_autoindex_SyncV3MetadataDiveDetail_1", report.FirstIntegrityCheck);
        Assert.True(report.IsDBOk);
        // Three rows share two keys: "twice" is there two times and "lost" once, so two are
        // inserted and one counts as a duplicate. The messages are sorted first, so the test
        // doesn't depend on the order in which the tables are mended.
        Assert.Equal(
            ["Fixed tableName SyncV3MetadataDiveDetail preCount 3 inserted 2 duplicate 1", "Fixed tableName log_data preCount 1 inserted 1 duplicate 0"],
            report.Messages.Order().Reverse());
        // Of the two rows with the same key, the one that was there first stays.
        Assert.Equal(
            [("twice", "first"), ("lost", "other")],
            store.Connection.Query<SyncV3MetadataDiveDetail>("SELECT * FROM SyncV3MetadataDiveDetail").Select(row => (row.Id, row.LastModifiedDevice)));
        Assert.Equal("cv-qnf", store.Connection.Find<log_data>("raw")?.format);
        Assert.Equal("Whale shark", store.Connection.Find<dive_details>("raw")?.Notes);
    }

    [Fact]
    public async Task A_dive_to_which_no_index_leads_can_be_shown_before_the_file_is_mended()
    {
        await CreateLogBook();
        InsertPastIndex("log_data", "('raw', 'cv-qnf')", "log_id, format");
        using var store = new DataService(Path);
        // The ordinary search by id goes through the index and finds nothing, though the row is in
        // the table.
        Assert.Empty((await store.GetDiveLogsAsync(["raw"])).Dives);

        var hidden = await store.FindHiddenIdsAsync(["other"]);

        Assert.Equal(["raw"], hidden);
        Assert.Equal("raw", Assert.Single((await store.GetDiveLogsAsync(hidden, findsHidden: true)).Dives).DiveID);
    }

    [Fact]
    public async Task Damage_that_cannot_be_mended_is_reported()
    {
        await CreateLogBook();
        InsertPastIndex("dive_logs", "('lost')", "diveId");
        using var store = new DataService(Path);

        var report = FixupDatabaseFunctions.Fixups(store.Connection);

        Assert.False(report.IsDBOk);
        // The repair tries five times, sees no row in each pass, and then gives up with a report
        // that says so.
        Assert.Equal(Enumerable.Repeat("Fixed tableName dive_logs preCount 0 inserted 0 duplicate 0", 5), report.Messages);
        var lines = report.ToString().ReplaceLineEndings("\n").Split('\n');
        // The first line of the report is left out of the comparison, and of the integrity check
        // only the first line is compared.
        Assert.Equal(["============", "", "First Integrity Check", "---------------------", report.FirstIntegrityCheck.Split('\n')[0]], lines[1..6]);
        Assert.Equal("CORRUPT", SQLLiteUtil.CorruptionCheck(Path).Info);
    }

    [Theory]
    [InlineData("2022-06-07 08:09:10", true, "2022-06-07 08:09:10")]
    [InlineData("2022-06-07 08:09:10", false, "2020-01-02 03:04:05")]
    public async Task Unreadable_times_of_a_dives_details_are_made_anew(string delivered, bool isRaw, string expected)
    {
        await CreateLogBook();
        using var file = new DatabaseConnection(Path);
        file.Execute("INSERT INTO SyncV3MetadataDiveDetail (Id, CreatedDevice, CreatedTime, FieldTimeStampJson) VALUES ('1', 'mine', 'no time', '{\"Notes\":5}')");
        file.Insert(new SyncV3MetadataDiveLog { Id = "1", CreatedTime = new(2020, 1, 2, 3, 4, 5) });
        // The time is marked as UTC so that the zone of the machine doesn't shift it on the way to
        // Unix seconds. When there is a raw log, its time is preferred. Without one, that of the
        // dive's own metadata, from 2020, is taken.
        if (isRaw) file.Insert(new log_data { log_id = "1", created_unixtime = DateTime.SpecifyKind(StoredDateTime.Read(delivered), DateTimeKind.Utc).ToUnixTimeStamp() });

        var metadata = DataServiceRepair.RepairDiveDetailsMeta(file, "1");

        Assert.Equal((expected, expected), (StoredDateTime.Write(metadata.CreatedTime), StoredDateTime.Write(metadata.LastModifiedServerTime)));
        // Only the times are made anew. The device and the edit times of the fields stay as they
        // were.
        Assert.Equal(("mine", 5), (metadata.CreatedDevice, metadata.FieldTimeStamps["Notes"]));
    }

    private async Task CreateLogBook()
    {
        using var store = new DataService(Path);
        await store.UpdateDbToMinVersionAsync();
        store.Connection.Insert(new SyncV3MetadataDiveDetail { Id = "twice", LastModifiedDevice = "first" });
        store.Connection.Insert(new dive_details { DiveId = "twice" });
    }

    /// <summary>Adds rows while the index is taken out of SQLite's schema, so that it lacks them and lets the same key in twice.</summary>
    private void InsertPastIndex(string table, string rows, string columns)
    {
        // The copy in "hidden" keeps the schema entries with the pages they point to. The words
        // for the key must go together with the entry of its index, since SQLite expects the one
        // where it finds the other. The replacement is sensitive to case.
        Run($"""
            PRAGMA writable_schema=ON;
            CREATE TABLE hidden AS SELECT * FROM sqlite_master WHERE tbl_name='{table}';
            UPDATE sqlite_master SET sql=replace(sql, 'primary key', '') WHERE name='{table}';
            DELETE FROM sqlite_master WHERE name='sqlite_autoindex_{table}_1';
            """);
        // A new connection reads the changed schema and so writes to the table alone. Putting the
        // old entries back brings back the index as it was, without the new rows.
        Run($"""
            INSERT INTO {table} ({columns}) VALUES {rows};
            PRAGMA writable_schema=ON;
            DELETE FROM sqlite_master WHERE tbl_name='{table}';
            INSERT INTO sqlite_master SELECT * FROM hidden;
            """);
        Run("DROP TABLE hidden");
    }

    private void Run(string sql)
    {
        // Without pooling, each call opens the file anew and reads the schema that the one before
        // has left. A pooled connection could go on with the old one.
        using var connection = new SqliteConnection($"Data Source={Path};Pooling=False");
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText = sql;
        command.ExecuteNonQuery();
    }
}
