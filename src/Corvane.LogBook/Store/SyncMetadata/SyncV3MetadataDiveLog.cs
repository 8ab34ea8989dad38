
namespace Corvane.LogBook.Store;

/// <summary>The latest change of a dive itself.</summary>
internal sealed class SyncV3MetadataDiveLog : ISyncMetadata
{
    [PrimaryKey] public string Id { get; set; } = "";
    public string? LastModifiedDevice { get; set; }
    public DateTime LastModifiedServerTime { get; set; }
    public string? CreatedDevice { get; set; }
    public DateTime CreatedTime { get; set; }

    /// <summary>The table has no column for it.</summary>
    int ISyncMetadata.Version { get => SyncV3Metadata.SYNC_META_VERSION; set { } }
}
