using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>What the stored and synced records of the application have in common.</summary>
public abstract class OrreryObject : IOrreryObject
{
    [Column("model_version"), JsonProperty("model_version"), SyncProperty("model_version")]
    public int ModelVersion { get; set; }

    [Column("created_at"), JsonProperty("created_at"), SyncProperty("created_at")]
    public long CreatedAt { get; set; } = -1;

    [Column("modified_at"), JsonProperty("modified_at"), SyncProperty("modified_at")]
    public long ModifiedAt { get; set; } = -1;
}
