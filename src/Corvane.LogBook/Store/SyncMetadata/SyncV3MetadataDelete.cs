
namespace Corvane.LogBook.Store;

/// <summary>The deletion of a dive.</summary>
internal sealed class SyncV3MetadataDelete : ISyncMetadata
{
    [PrimaryKey] public string Id { get; set; } = "";
    public string? LastModifiedDevice { get; set; }
    public DateTime LastModifiedServerTime { get; set; }
    public string? CreatedDevice { get; set; }
    public DateTime CreatedTime { get; set; }
    public int Version { get; set; } = SyncV3Metadata.SYNC_META_VERSION;
}
