using Newtonsoft.Json;

namespace Corvane.LogBook.Partner;

/// <summary>One dive as the partner's service takes it. The lists with a value for each sample are equally long.</summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
internal sealed record AveloWebPayload
{
    [JsonProperty("diveComputerId")] public string? DiveComputerId { get; init; }
    [JsonProperty("diveComputerType")] public string? DiveComputerType { get; init; }
    [JsonProperty("diveAppName")] public string DiveAppName { get; init; } = "CorvaneCloud";
    [JsonProperty("diveAppVersion")] public string DiveAppVersion { get; init; } = CVCVersion.Version;

    /// <summary>Unix seconds.</summary>
    [JsonProperty("startTime")] public long StartTime { get; init; }

    /// <summary>Whole seconds between samples.</summary>
    [JsonProperty("interval")] public int Interval { get; init; }
    [JsonProperty("diveId")] public string? DiveId { get; init; }
    [JsonProperty("userId")] public string? UserId { get; init; }
    [JsonProperty("userName")] public string? UserName { get; init; }
    [JsonProperty("depthValuesMeter")] public IReadOnlyList<float> DepthValuesMeter { get; init; } = [];
    [JsonProperty("pressureValuesBar")] public IReadOnlyList<float> PressureValuesBar { get; init; } = [];
    [JsonProperty("waterTemperatureCelsius")] public IReadOnlyList<int> WaterTemperatureCelsius { get; init; } = [];

    /// <summary>When the diver reset the buoyancy, in seconds from the start.</summary>
    [JsonProperty("zeroEvents")] public IReadOnlyList<float> ZeroEvents { get; init; } = [];
    [JsonProperty("eventsDiagnostic")] public IReadOnlyList<string> EventsDiagnostic { get; init; } = [];
    [JsonProperty("options")] public AveloPayloadOptions? Options { get; init; }
}
