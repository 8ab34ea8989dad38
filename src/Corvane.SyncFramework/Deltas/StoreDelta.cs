/*
 * Carries one record's pending changes, with column names for the table and JSON names for
 * conversion. DeltaDTO.FromStoreDelta goes through that JSON, so "nid", "timestamps" and "updates"
 * must match the names there.
 */
using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>A delta as it is stored beside the records. Other installations read the same table.</summary>
[Table("deltas")]
public sealed class StoreDelta : IStoreDelta
{
    [Column("nid"), JsonProperty("nid"), OrreryId]
    public string NId { get; set; } = "";

    [Column("timestamps"), TextBlob, JsonProperty("timestamps")]
    public TimestampsDelta UnixTimeStamps { get; set; } = [];

    [Column("updates"), TextBlob, JsonProperty("updates")]
    public OrderedDictionary<string, object?> Updates { get; set; } = [];

    /// <summary>
    /// DeltaLib.GetDeltaId forms it from table name and record id, so a record's later delta has
    /// the same key.
    /// </summary>
    [Column("id"), PrimaryKey, JsonProperty("id")]
    public string Id { get; set; } = "";

    [Column("table_name"), JsonProperty("table_name")]
    public string TableName { get; set; } = "";

    [Column("table_id_key"), JsonProperty("table_id_key")]
    public string TableIdKey { get; set; } = "";

    [Column("modified_at"), JsonProperty("modified_at")]
    public long ModifiedAt { get; set; }
}
