using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>What the cloud makes of the deltas that it got.</summary>
public sealed class TableResolverResponse<T>
{
    [JsonProperty("errorCode")]
    public int Code { get; set; }

    /// <summary>What went wrong.</summary>
    [JsonProperty("messages")]
    public List<string>? Messages { get; set; } = [];

    /// <summary>What is newer in the cloud.</summary>
    [JsonProperty("deltas")]
    public List<T>? Deltas { get; set; }

    // The blank belongs to the name.
    [JsonProperty(" returnDeltaCount")]
    public int ReturnDeltaCount { get; set; }

    [JsonProperty("processedIds")]
    public List<string>? ProcessedIds { get; set; }

    [JsonIgnore]
    public bool Success => Messages is { Count: 0 };
}
