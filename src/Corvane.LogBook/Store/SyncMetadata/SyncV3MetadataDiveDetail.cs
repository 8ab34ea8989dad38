
namespace Corvane.LogBook.Store;

/// <summary>The latest change of a dive's details, and of each of their fields.</summary>
public sealed class SyncV3MetadataDiveDetail : ISyncMetadata
{
    [PrimaryKey] public string Id { get; set; } = "";
    public string? LastModifiedDevice { get; set; }
    public DateTime LastModifiedServerTime { get; set; }
    public string? CreatedDevice { get; set; }
    public DateTime CreatedTime { get; set; }
    public string? FieldTimeStampJson { get; set; }
    public int Version { get; set; } = SyncV3Metadata.SYNC_META_VERSION;

    /// <summary>Field name to the Unix milliseconds of its last edit.</summary>
    [Ignore, Newtonsoft.Json.JsonIgnore]
    public Dictionary<string, long> FieldTimeStamps
    {
        get => string.IsNullOrEmpty(FieldTimeStampJson) ? [] : FieldTimeStampJson.FromJson<Dictionary<string, long>>() ?? [];
        set => FieldTimeStampJson = value.ToJson();
    }
}
