using Corvane.SyncFramework;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSites;

/// <summary>A stored record that knows when each of its fields was changed.</summary>
public abstract class SyncableObject : OrreryObject, ISyncableObject
{
    [Column("timestamps"), TextBlob, JsonProperty("timestamps"), SyncProperty("timestamps")]
    public TimestampsDelta UnixTimeStamps { get; set; } = [];
}
