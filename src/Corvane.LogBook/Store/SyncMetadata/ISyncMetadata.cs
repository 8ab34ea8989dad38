namespace Corvane.LogBook.Store;

/// <summary>Who made and who last changed something that is kept in the cloud too, and when. Times are UTC.</summary>
internal interface ISyncMetadata
{
    /// <summary>The dive key.</summary>
    string Id { get; set; }

    string? LastModifiedDevice { get; set; }

    DateTime LastModifiedServerTime { get; set; }

    string? CreatedDevice { get; set; }

    DateTime CreatedTime { get; set; }

    int Version { get; set; }
}

internal static class SyncMetadataExtensions
{
    /// <summary>A copy as a row for a table, or as the record that is exchanged.</summary>
    public static T To<T>(this ISyncMetadata metadata) where T : ISyncMetadata, new() => new()
    {
        Id = metadata.Id,
        LastModifiedDevice = metadata.LastModifiedDevice,
        LastModifiedServerTime = metadata.LastModifiedServerTime,
        CreatedDevice = metadata.CreatedDevice,
        CreatedTime = metadata.CreatedTime,
        Version = metadata.Version,
    };

    /// <summary>Unix seconds of a time that sync has kept or received. One without a zone is UTC.</summary>
    public static uint ToSyncUnixTime(this DateTime time) => DateTimeUtility.HandleDateTimeKindForUtcFromExternalSource(time).ToUnixTimeStamp();

    /// <summary>Whether both tell of the same change. The time alone can agree by chance.</summary>
    public static bool IsInStepWith(this ISyncMetadata metadata, ISyncMetadata other)
        => metadata.LastModifiedServerTime == other.LastModifiedServerTime && metadata.LastModifiedDevice == other.LastModifiedDevice;
}
