using Corvane.LogBook.Store;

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
        Assert.Equal(Metadata(1).GetHashCode(), Metadata(2).GetHashCode());
        Assert.NotEqual(Metadata(1), new SyncV3Metadata { Id = "12a" });
    }

    [Fact]
    public void The_cloud_gets_times_with_seven_digits_and_may_send_none()
    {
        const string json = """
            {"Id":"12a","LastModifiedDevice":"boat","LastModifiedServerTime":"2024-05-01T09:30:00.0000000Z","CreatedDevice":null,"CreatedTime":"2023-01-01T00:00:00.0000000","Version":2}
            """;
        Assert.Equal(json, Metadata(2).ToJson());
        Assert.Equal(Metadata(2), json.FromJson<SyncV3Metadata>());
        Assert.Equal(DateTime.MinValue, """{"Id":"1","CreatedTime":null}""".FromJson<SyncV3Metadata>()!.CreatedTime);
    }

    [Fact]
    public void Rows_carry_what_their_table_has()
    {
        Assert.Equal(Metadata(2).ToJson(), Metadata(2).To<SyncV3MetadataDelete>().To<SyncV3Metadata>().ToJson());
        Assert.Equal(1, Metadata(2).To<SyncV3MetadataDiveLog>().To<SyncV3Metadata>().Version);

        var row = Metadata(2).To<SyncV3MetadataDiveDetail>();
        Assert.Empty(row.FieldTimeStamps);
        row.FieldTimeStamps = new() { ["Site"] = 5 };
        Assert.Equal("""{"Site":5}""", row.FieldTimeStampJson);
    }
}
