/*
 * A record type for the tests, which between its members covers renamed, ignored and blob-stored
 * properties. The names in its attributes appear literally in the payloads that other tests
 * expect, such as "guid", so changing one breaks them.
 */
using Newtonsoft.Json;

namespace Corvane.SyncFramework.Tests;

/// <summary>A synced record with all that a record can have.</summary>
public sealed class TestSite : OrreryObject, ISyncableObject
{
    [PrimaryKey, OrreryId, SyncId("guid"), SyncProperty("guid")]
    public string Id { get; set; } = "";

    public string? Name { get; set; }
    public double Latitude { get; set; }

    [SyncIgnore]
    public string? Note { get; set; }

    [TextBlob, JsonProperty("location")]
    public TestPlace? Place { get; set; }

    [TextBlob, SyncProperty("tags")]
    public List<string>? Tags { get; set; }

    [TextBlob]
    public TimestampsDelta UnixTimeStamps { get; set; } = [];
}

public sealed class TestPlace
{
    [JsonProperty("lat")]
    public double Latitude { get; set; }

    public TestPlace? Around { get; set; }
}
