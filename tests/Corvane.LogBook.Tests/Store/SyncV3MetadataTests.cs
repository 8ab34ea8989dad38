/*
 * Checks the sync record of a dive: how two are compared, how times go to JSON and back, and what
 * survives the way through the row types of the tables. Metadata builds the same change each time
 * with only the version differing, so a test can tell whether the version matters.
 */
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Store;

public class SyncV3MetadataTests
{
    private static SyncV3Metadata Metadata(int version) => new()
    {
        Id = "12a",
        LastModifiedDevice = "boat",
        LastModifiedServerTime = new(2024, 5, 1, 9, 30, 0, DateTimeKind.Utc),
        CreatedTime = new(2023, 1, 1),
        Version = version,
    };

    [Fact]
    public void The_same_change_is_equal_whatever_its_version()
    {
        Assert.Equal(Metadata(1), Metadata(2));
        // Equal records must share a hash code, or sets and dictionaries would keep the same
        // change twice.
        Assert.Equal(Metadata(1).GetHashCode(), Metadata(2).GetHashCode());
        Assert.NotEqual(Metadata(1), new SyncV3Metadata { Id = "12a" });
    }

    [Fact]
    public void The_cloud_gets_times_with_seven_digits_and_may_send_none()
    {
        // The UTC time ends in Z, while the creation time has no kind and so gets no suffix.
        const string json = """
            {"Id":"12a","LastModifiedDevice":"boat","LastModifiedServerTime":"2024-05-01T09:30:00.0000000Z","CreatedDevice":null,"CreatedTime":"2023-01-01T00:00:00.0000000","Version":2}
            """;
        Assert.Equal(json, Metadata(2).ToJson());
        Assert.Equal(Metadata(2), json.FromJson<SyncV3Metadata>());
        Assert.Equal(DateTime.MinValue, """{"Id":"1","CreatedTime":null}""".FromJson<SyncV3Metadata>()!.CreatedTime);
    }

    [Theory]
    [InlineData("2026-05-03T09:12:40.1234567")]
    [InlineData("2026-05-03T09:12:40.1234567Z")]
    [InlineData("2026-05-03T10:12:40.1234567+01:00")]
    [InlineData("2026-05-02T23:42:40.1234567-09:30")]
    public void A_time_of_the_cloud_is_universal_however_it_is_written(string written)
    {
        // This zone is 14 hours ahead of UTC, so a slip into local time would show. A time without
        // a suffix counts as UTC, and 23:42 at -09:30 is 09:12 on the next day.
        using var zone = new LocalTimeZone("Pacific/Kiritimati");
        var time = $$"""{"Id":"1","CreatedTime":"{{written}}"}""".FromJson<SyncV3Metadata>()!.CreatedTime;
        Assert.Equal(new DateTime(2026, 5, 3, 9, 12, 40).AddTicks(1234567), time);
    }

    [Fact]
    public void Rows_carry_what_their_table_has()
    {
        Assert.Equal(Metadata(2).ToJson(), Metadata(2).To<SyncV3MetadataDelete>().To<SyncV3Metadata>().ToJson());
        // The log's row does not carry the version, so 2 comes back as 1.
        Assert.Equal(1, Metadata(2).To<SyncV3MetadataDiveLog>().To<SyncV3Metadata>().Version);

        var row = Metadata(2).To<SyncV3MetadataDiveDetail>();
        Assert.Empty(row.FieldTimeStamps);
        // Assigning the dictionary is what writes the JSON text. Until then the row gives an empty
        // one, not null.
        row.FieldTimeStamps = new() { ["Site"] = 5 };
        Assert.Equal("""{"Site":5}""", row.FieldTimeStampJson);
    }
}
