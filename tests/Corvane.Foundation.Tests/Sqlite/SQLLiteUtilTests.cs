using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Foundation.Tests;

public sealed class SQLLiteUtilTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly DatabaseConnection _target;
    private readonly DatabaseConnection _source;

    public SQLLiteUtilTests()
    {
        _target = new DatabaseConnection(_folder.File("target.db"));
        _source = new DatabaseConnection(_folder.File("it's a source.db"));
    }

    public void Dispose()
    {
        _target.Dispose();
        _source.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_link_to_a_sound_file_is_sound()
    {
        _target.Execute("create table Dive(id varchar primary key)");
        var link = _folder.File("link.db");
        TemporaryFolder.Link(link, _target.DatabasePath);
        Assert.Equal(SQLLiteUtil.Sound, SQLLiteUtil.CorruptionCheck(link).Info);
    }

    [Fact]
    public void Long_id_lists_go_in_several_statements_in_their_order()
    {
        string[] ids = [.. Enumerable.Range(0, 2500).Select(i => $"{i}")];
        var batches = SQLLiteUtil.GetINConditionBatches(ids).ToList();

        Assert.Equal([999, 999, 502], batches.Select(batch => batch.Values.Length));
        Assert.Equal(ids, batches.SelectMany(batch => batch.Values));
        Assert.Equal("?,?", SQLLiteUtil.GetINConditionValues(["a", "b"]).Placeholders);
        Assert.Equal([""], SQLLiteUtil.GetINConditionValues(null).Values);
    }

    [Fact]
    public void Rows_of_another_file_replace_those_with_their_key()
    {
        _target.Execute("create table Dive(id varchar primary key, depth integer, \"place\" varchar default 'unknown')");
        _target.Execute("insert into dive values ('1', 10, 'here'), ('2', 20, 'there')");
        _source.Execute("create table Dive(\"Depth\" integer, id varchar primary key, \"other\"\" column\" integer)");
        _source.Execute("insert into dive with n(i) as (select 2 union all select i + 1 from n limit 1100) select 99, i, 1 from n");

        Assert.Equal(["2", "none"], SQLLiteUtil.CopyExternalTable<Dive>(_source.DatabasePath, _target, "id", ["2", "none"]));
        Assert.Equal([(1, "here"), (2, "unknown")], _target.Query<Dive>("select * from dive").Select(dive => (int.Parse(dive.id!), dive.place)));

        var copied = SQLLiteUtil.CopyExternalTable<Dive>(_source.DatabasePath, _target, "id");
        Assert.Equal(1100, copied.Count);
        Assert.Equal([1101], _target.QueryValues<int>("select count(*) from dive"));
    }

    [Fact]
    public void A_copy_that_fails_or_finds_nothing_changes_nothing()
    {
        _target.Execute("create table Dive(id varchar primary key, depth integer not null)");
        Assert.Empty(SQLLiteUtil.CopyExternalTable<Dive>(_source.DatabasePath, _target, "id"));

        _source.Execute("create table Dive(id varchar, depth integer)");
        _source.Execute("insert into dive values ('1', 10), ('2', null)");
        Assert.Throws<SqliteException>(() => SQLLiteUtil.CopyExternalTable<Dive>(_source.DatabasePath, _target, "id"));
        Assert.Equal([0], _target.QueryValues<int>("select count(*) from dive"));

        _source.Execute("delete from dive where id='2'");
        Assert.Equal(["1"], SQLLiteUtil.CopyExternalTable<Dive>(_source.DatabasePath, _target, "id"));
    }

    [Fact]
    public void A_file_is_sound_or_damaged_or_busy()
    {
        using var log = new CapturedLog();
        File.WriteAllText(_folder.File("text.db"), string.Concat(Enumerable.Repeat("Not a database. ", 100)));
        Assert.Equal((11, "CORRUPT"), (SQLLiteUtil.CorruptionCheck(_folder.File("text.db")).QueryResult.Result, SQLLiteUtil.CorruptionCheck(_folder.File("text.db")).Info));
        Assert.Equal("ok", SQLLiteUtil.CorruptionCheck(_folder.File("new.db")).Info);
        Assert.True(File.Exists(_folder.File("new.db")));

        using var program = new SqliteConnection($"Data Source={_source.DatabasePath};Pooling=False");
        program.Open();
        using var command = program.CreateCommand();
        command.CommandText = "begin exclusive";
        command.ExecuteNonQuery();
        Assert.Equal(5, Assert.Throws<SqliteException>(() => SQLLiteUtil.CorruptionCheck(_source.DatabasePath)).SqliteErrorCode);
    }

    [Theory]
    [InlineData(null, IntegrityCheckResult.Ok)]
    [InlineData("ok", IntegrityCheckResult.Ok)]
    [InlineData("Page 3: btreeInitPage() returns error code 11", IntegrityCheckResult.Ok)]
    [InlineData("row 1 missing from index dive_logs_diveLogId", IntegrityCheckResult.RowMissingFromIndex)]
    [InlineData("row 1 missing from index sqlite_autoindex_log_data_1", IntegrityCheckResult.RowMissingFromAutoIndex)]
    public void The_kind_of_damage_is_read_from_the_check(string? text, IntegrityCheckResult kind) => Assert.Equal(kind, SQLLiteUtil.GetErrorTypeFromString(text));

    [Fact]
    public void Tables_are_described()
    {
        _target.CreateTable<Dive>();
        Assert.Equal(["id", "place"], _target.GetColumnNames("Dive"));
        Assert.Empty(_target.GetColumnNames("none"));
        Assert.Equal((true, false), (_target.DoesTableExist<Dive>(), _target.DoesTableExist("none")));
        Assert.Equal(("id", null), (SQLLiteUtil.GetPrimaryKey<Dive>(), SQLLiteUtil.GetPrimaryKey<object>()));

        using var log = new CapturedLog();
        Assert.Null(_target.GetRowCountFromTable("Dive", out var count));
        Assert.NotNull(_target.GetRowCountFromTable("none", out count));
        Assert.Equal(0, count);
        Assert.Single(log.Lines, line => line.Contains("Error getting row count from table none\nSELECT COUNT(*) FROM none\n", StringComparison.Ordinal));

        Assert.Equal(101, _target.Vacuum());
        Assert.Equal(["ok"], _target.NonOrmQuery2("PRAGMA integrity_check;").Rows);
    }

    private sealed class Dive
    {
        [PrimaryKey]
        public string? id { get; set; }

        public string? place { get; set; }
    }
}
