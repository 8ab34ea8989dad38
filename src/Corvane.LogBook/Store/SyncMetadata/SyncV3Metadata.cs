using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.LogBook.Store;

/// <summary>What this installation or the cloud knows about the latest change of a dive, its details or its deletion.</summary>
/// <remarks>Two that tell the same change are equal, whatever their version.</remarks>
public sealed class SyncV3Metadata : ISyncMetadata, IEquatable<SyncV3Metadata>
{
    public const int SYNC_META_VERSION = 1;

    /// <summary>Version of records whose dive id is not a number.</summary>
    public const int SYNC_META_VERSION_284_ID = 2;

    [JsonConverter(typeof(ToStringJsonConverter))]
    public string Id { get; set; } = "";

    public string? LastModifiedDevice { get; set; }

    [JsonConverter(typeof(SyncTimeConverter))]
    public DateTime LastModifiedServerTime { get; set; }

    public string? CreatedDevice { get; set; }

    [JsonConverter(typeof(SyncTimeConverter))]
    public DateTime CreatedTime { get; set; }

    public int Version { get; set; } = SYNC_META_VERSION;

    /// <summary>The version for a record of this dive.</summary>
    public static int VersionOf(string id)
        => long.TryParse(id, NumberStyles.Integer, CultureInfo.InvariantCulture, out _) ? SYNC_META_VERSION : SYNC_META_VERSION_284_ID;

    public bool Equals(SyncV3Metadata? other) => other is not null && Change == other.Change;

    public override bool Equals(object? obj) => Equals(obj as SyncV3Metadata);

    public override int GetHashCode() => Change.GetHashCode();

    private (string, string?, DateTime, string?, DateTime) Change => (Id, LastModifiedDevice, LastModifiedServerTime, CreatedDevice, CreatedTime);
}
