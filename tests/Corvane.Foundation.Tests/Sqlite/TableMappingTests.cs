/*
 * Tests how DatabaseConnection maps classes to SQLite tables: the declared schema, the round trip
 * of values, writes that meet an existing row, and the errors for what cannot be mapped. Each test
 * works on its own database file in a temporary folder, and the private classes at the end are the
 * mappings under test. Several tests change the table through plain SQL between mapped calls, to
 * imitate a file with other columns or damaged content.
 */
using Corvane.TestKit;
using Microsoft.Data.Sqlite;

namespace Corvane.Foundation.Tests;

public sealed class TableMappingTests : IDisposable
{
    private readonly TemporaryFolder _folder = new();
    private readonly DatabaseConnection _connection;

    public TableMappingTests() => _connection = new DatabaseConnection(_folder.File("dives.db"));

    public void Dispose()
    {
        // The connection goes first, since Windows does not delete a file that is still open.
        _connection.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void A_table_is_declared_as_other_installations_know_it()
    {
        _connection.CreateTable<Site>();
        // The second call meets the finished table and must leave it and its indexes as they are.
        _connection.CreateTable<Site>();

        // Sorting by type descending puts the table before its indexes. The index SQLite makes for
        // the primary key has no SQL text and is filtered out. Site's own columns come before the
        // inherited ones, and the ignored property and the one without a setter have none.
        Assert.Equal(
            [
                """
                CREATE TABLE "sites"(
                "Guid" varchar primary key not null ,
                "Name" varchar(40) collate nocase ,
                "Visits" integer ,
                "Latitude" float not null ,
                "Found" datetime ,
                "Tags" varchar ,
                "model_version" integer ,
                "created_at" bigint )
                """.ReplaceLineEndings("\n"),
                """CREATE INDEX "place" on "sites"("Latitude", "Visits")""",
                """CREATE UNIQUE INDEX "sites_Name" on "sites"("Name")""",
            ],
            _connection.QueryValues<string>("select sql from sqlite_master where sql is not null order by type desc, name"));
    }

    [Fact]
    public void A_text_that_rows_repeat_is_one_string()
    {
        // The neighbours are chosen to be nearly alike: Reed differs from Reef in one letter,
        // Reefs only in length, and Gülen is not plain ASCII. A reader that reuses the previous
        // string on too weak a comparison would return the wrong text, and the empty text must not
        // merge with null.
        string?[] texts = ["Reef", "Reef", "Reed", "Reefs", "Gülen", "Gülen", "", null, "Reef"];

        var read = _connection.QueryValues<string>(string.Join(" union all ", texts.Select(_ => "select ?")), texts);

        Assert.Equal(texts, read);
        Assert.Same(read[0], read[1]);
    }

    [Fact]
    public void Every_type_comes_back_as_it_was_stored()
    {
        _connection.CreateTable<Everything>();
        // Extremes and signs matter here: uint.MaxValue does not fit a signed 32-bit integer, and
        // long.MinValue uses the whole width of SQLite's integer.
        var full = new Everything
        {
            Flag = true, Byte = 200, SByte = -3, Short = -300, UShort = 60_000, Int = -5, UInt = uint.MaxValue, Long = long.MinValue,
            Float = 0.1f, Double = 0.1, Decimal = 1.25m, Text = "Gülen – 潜水", Day = DayOfWeek.Friday, Time = new(2021, 3, 4, 13, 2, 3),
            Moment = new(2021, 3, 4, 13, 2, 3, TimeSpan.FromHours(2)), Span = TimeSpan.FromSeconds(5), Guid = Guid.NewGuid(), Blob = [0, 1, 255], Maybe = 7,
            LongText = new("Gülen – 潜水"),
        };
        // Empty values must stay apart from missing ones, so this record and the next differ only
        // in "" or [] against null.
        var empty = new Everything { Text = "", Blob = [], LongText = new("") };
        var none = new Everything();
        _connection.InsertAll([full, empty, none]);
        // The insert writes the generated keys back into the objects, which all started with Id 0.
        Assert.Equal([1, 2, 3], [full.Id, empty.Id, none.Id]);

        var read = _connection.Query<Everything>("select * from Everything");

        Assert.Equivalent(full, read[0], strict: true);
        // A moment keeps its instant but not its offset: 13:02:03+02:00 comes back as
        // 11:02:03+00:00.
        Assert.Equal(TimeSpan.Zero, read[0].Moment.Offset);
        Assert.Equivalent(empty, read[1], strict: true);
        Assert.Equivalent(none, read[2], strict: true);
        Assert.Equal([full.Text, "", null], read.Select(record => record.LongText?.ToString()));
        // Looks at the stored form itself, since a matching error in writing and reading would
        // cancel out above. The last query also shows that parameters take the same form as
        // columns: the time compares as text and the enum value matches what was stored, so just
        // the first row is found.
        Assert.Equal(
            ["integer", "text", "text", "blob", "2021-03-04 13:02:03"],
            _connection.QueryValues<string>("select typeof(Flag) from Everything where Id=1")
                .Concat(_connection.QueryValues<string>("select typeof(Text) from Everything where Id=2"))
                .Concat(_connection.QueryValues<string>("select typeof(LongText) from Everything where Id=2"))
                .Concat(_connection.QueryValues<string>("select typeof(Blob) from Everything where Id=2"))
                .Concat(_connection.QueryValues<string>("select Time from Everything where Time >= ? and Day = ?", full.Time, DayOfWeek.Friday)));

        // A null in the table leaves the property at its default.
        _connection.Execute("insert into Everything(Id) values (9)");
        Assert.Equivalent(new Everything { Id = 9 }, _connection.Find<Everything>(9), strict: true);
    }

    [Fact]
    public void A_file_of_another_installation_is_read_and_extended()
    {
        // The table differs from Site in three ways: NAME is in capitals, Old is unknown to the
        // class, and four columns are missing.
        _connection.Execute("""create table "sites"("NAME" varchar, "Guid" varchar primary key not null, "Old" integer, "Latitude" float, "Found" datetime)""");
        _connection.Execute("""insert into sites values ('Gulen', 'a', 1, 61, '2021-03-04T13:02:03Z'), (null, 'b', 2, null, null)""");
        _connection.CreateTable<Site>();

        // Column names match regardless of case, so NAME is not added a second time. Missing
        // columns are appended in the order of the mapping, and Old stays.
        Assert.Equal(
            ["NAME", "Guid", "Old", "Latitude", "Found", "Visits", "Tags", "model_version", "created_at"],
            _connection.GetColumnNames("sites"));
        var (a, b) = (_connection.Find<Site>("a")!, _connection.Find<Site>("b")!);
        // A selected column without a value sets the property to its type's default, so created is
        // 0 and not the -1 of its initializer.
        Assert.Equal((null, new DateTime(2021, 3, 4, 13, 2, 3), 0), (a.Name, a.Found, a.created));
        // A column that the query does not select leaves its property alone, so created keeps -1.
        Assert.Equal((default, -1), (b.Found, _connection.Query<Site>("select Guid from sites")[1].created));

        // One unreadable time fails the whole query, though the other row is sound; it is not
        // passed off as a default date.
        _connection.Execute("update sites set Found='garbage' where Guid='b'");
        Assert.Throws<FormatException>(() => _connection.Query<Site>("select * from sites"));
    }

    [Fact]
    public void A_replaced_row_goes_as_a_whole_and_an_inserted_one_must_be_new()
    {
        _connection.CreateTable<Site>();
        _connection.Insert(new Site { Guid = "a", Name = "Gulen", Visits = 3 });

        // 19 is SQLite's code for a broken constraint, here the repeated primary key. Name cannot
        // be the cause, as a unique index admits several nulls.
        Assert.Equal(19, Assert.Throws<SqliteException>(() => _connection.Insert(new Site { Guid = "a" })).SqliteErrorCode);
        // Nothing of the old row survives: Name and Visits are not set on the new object, so they
        // end as null and 0.
        _connection.InsertOrReplace(new Site { Guid = "a" });
        Assert.Equal((null, 0), (_connection.Find<Site>("a")!.Name, _connection.Find<Site>("a")!.Visits));
        // Delete returns the number of rows removed, so a second call for the same key gives 0 and
        // does not throw.
        Assert.Equal((1, 0), (_connection.Delete<Site>("a"), _connection.Delete<Site>("a")));
    }

    [Fact]
    public void An_updated_row_keeps_the_columns_of_a_later_version()
    {
        _connection.CreateTable<Site>();
        _connection.Insert(new Site { Guid = "a", Name = "Gulen", Visits = 3 });
        _connection.Execute("alter table sites add column Mood varchar");
        _connection.Execute("update sites set Mood='calm'");

        // Row a must be updated in place, because replacing it would lose Mood, which the class
        // does not know. Mapped columns are still written in full: Name becomes null because the
        // new object has none. Row b does not exist yet and is inserted.
        _connection.InsertOrUpdateAll([new Site { Guid = "a", Visits = 4 }, new Site { Guid = "b" }]);

        Assert.Equal(["calm", null], _connection.QueryValues<string>("select Mood from sites order by Guid"));
        Assert.Equal((null, 4), (_connection.Find<Site>("a")!.Name, _connection.Find<Site>("a")!.Visits));
    }

    [Fact]
    public void A_replaced_record_without_a_number_gets_one()
    {
        _connection.CreateTable<Everything>();
        var (first, second) = (new Everything(), new Everything());
        // Both records have Id 0, which has to mean "no number yet". Stored as a real key, the
        // second would replace the first and one row would remain.
        _connection.InsertOrReplaceAll([first, second]);
        // An Id that is set is used as the key, so this replaces row 1.
        _connection.InsertOrReplace(new Everything { Id = 1, Int = 5 });

        Assert.Equal([(1, 5), (2, 0)], _connection.Query<Everything>("select * from Everything").Select(row => (row.Id, row.Int)));
    }

    [Fact]
    public void An_object_is_kept_as_json()
    {
        _connection.CreateTable<Site>();
        // Three cases for reading: a holds valid JSON, b has no object, and c gets JSON that
        // breaks off.
        _connection.InsertAll([new Site { Guid = "a", Tags = new() { ["wreck"] = 1 } }, new Site { Guid = "b" }, new Site { Guid = "c" }]);
        _connection.Execute("""update sites set Tags='{"wreck":' where Guid='c'""");

        Assert.Equal("""{"wreck":1}""", _connection.QueryValues<string>("select Tags from sites")[0]);
        using var log = new CapturedLog();
        var sites = _connection.Query<Site>("select * from sites order by Guid");
        Assert.Equal(1, sites[0].Tags!["wreck"]);
        // A missing object is read as an empty one, while text that cannot be parsed gives null
        // and a line in the log. The rest of the row is still read in both cases.
        Assert.Empty(sites[1].Tags!);
        Assert.Null(sites[2].Tags);
        Assert.Single(log.Lines, line => line.Contains("TextBlob of ", StringComparison.Ordinal));
    }

    [Fact]
    public void What_cannot_be_stored_is_named()
    {
        using var log = new CapturedLog();
        Assert.Equal("Don't know about UInt64", Message(() => _connection.CreateTable<Odd>()));

        // Made by hand because CreateTable refuses the class. The row is needed so that the query
        // below has a value to read.
        _connection.Execute("create table Odd(Big integer, Number varchar)");
        _connection.Execute("insert into Odd values (1, '{}')");
        Assert.Equal("Cannot store type: UInt64", Message(() => _connection.Insert(new Odd())));
        Assert.Equal("Cannot store type: UInt64", Message(() => _connection.Execute("delete from Odd where Big=?", 1ul)));
        Assert.Equal("Don't know how to read UInt64", Message(() => _connection.Query<Odd>("select * from Odd")));
        // Counted maps to the same table. Its int is a value type, which the JSON column does not
        // accept.
        Assert.Equal("TextBlob only supports serializing class types", Message(() => _connection.Insert(new Counted { Number = 3 })));
        Assert.Equal("Cannot delete Odd: it has no PK", Message(() => _connection.Delete<Odd>(1)));
        Assert.Equal(
            "All the columns in an index must have the same value for their Unique property",
            Assert.Throws<InvalidOperationException>(() => _connection.CreateTable<Undecided>()).Message);
        // The refused declaration leaves no table behind, and the count below shows that the
        // refused insert and delete changed no rows.
        Assert.False(_connection.DoesTableExist<Undecided>());
        Assert.Equal([1], _connection.QueryValues<int>("select count(*) from Odd"));

        static string Message(Action action) => Assert.Throws<NotSupportedException>(action).Message;
    }

    private class Syncable
    {
        [Column("model_version")]
        public int Version { get; set; }

        /// <summary>
        /// The -1 differs from the type's default of 0, so a test can tell an untouched property
        /// from one that was set from a null.
        /// </summary>
        [Column("created_at")]
        public long created { get; set; } = -1;

        public int WithoutSetter => 1;
    }

    [Table("sites")]
    private sealed class Site : Syncable
    {
        [PrimaryKey]
        public string Guid { get; set; } = "";

        [MaxLength(40), Collation("nocase"), Unique]
        public string? Name { get; set; }

        /// <summary>
        /// The number gives the place within the index, so Visits comes after Latitude although it
        /// is declared first.
        /// </summary>
        [Indexed("place", 2)]
        public int Visits { get; set; }

        [NotNull, Indexed("place", 1)]
        public double Latitude { get; set; }

        public DateTime Found { get; set; }

        [TextBlob]
        public Dictionary<string, int>? Tags { get; set; }

        [Ignore]
        public object? Shown { get; set; }
    }

    private sealed class Everything
    {
        [PrimaryKey, AutoIncrement]
        public int Id { get; set; }
        public bool Flag { get; set; }
        public byte Byte { get; set; }
        public sbyte SByte { get; set; }
        public short Short { get; set; }
        public ushort UShort { get; set; }
        public int Int { get; set; }
        public uint UInt { get; set; }
        public long Long { get; set; }
        public float Float { get; set; }
        public double Double { get; set; }
        public decimal Decimal { get; set; }
        public string? Text { get; set; }
        public DayOfWeek Day { get; set; }
        public DateTime Time { get; set; }
        public DateTimeOffset Moment { get; set; }
        public TimeSpan Span { get; set; }
        public Guid Guid { get; set; }
        public byte[]? Blob { get; set; }
        public int? Maybe { get; set; }
        public Utf8Text? LongText { get; set; }
    }

    /// <summary>
    /// ulong has no column type, and there is no primary key, which Delete needs.
    /// </summary>
    private sealed class Odd
    {
        public ulong Big { get; set; }
    }

    [Table("Odd")]
    private sealed class Counted
    {
        [TextBlob]
        public int Number { get; set; }
    }

    /// <summary>
    /// Both properties name the same index, but only one asks for it to be unique, so the two
    /// declarations contradict each other.
    /// </summary>
    private sealed class Undecided
    {
        [Indexed("both")]
        public int One { get; set; }

        [Indexed("both", Unique = true)]
        public int Other { get; set; }
    }
}
