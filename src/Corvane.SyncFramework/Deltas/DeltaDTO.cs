using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>A delta on its way to the cloud or back.</summary>
public sealed class DeltaDTO : IDeltaCommon
{
    [JsonProperty("nid")]
    public string NId { get; set; } = "";

    [JsonProperty("timestamps")]
    public TimestampsDelta UnixTimeStamps { get; set; } = [];

    [JsonProperty("updates")]
    public OrderedDictionary<string, object?> Updates { get; set; } = [];

    public static DeltaDTO FromStoreDelta(IStoreDelta delta) => delta.ToJson().FromJson<DeltaDTO>()!;
}
