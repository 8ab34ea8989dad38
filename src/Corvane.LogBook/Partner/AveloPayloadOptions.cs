using Newtonsoft.Json;

namespace Corvane.LogBook.Partner;

/// <summary>What the diver wore and carried, in litres and kilograms.</summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
internal sealed record AveloPayloadOptions
{
    [JsonProperty("bladderVolume")] public float BladderVolume { get; init; }
    [JsonProperty("additionalWeight")] public float AdditionalWeight { get; init; }
    [JsonProperty("bodyWeight")] public float BodyWeight { get; init; }
    [JsonProperty("waterType")] public string? WaterType { get; init; }
    [JsonProperty("wetsuitBuoyancy")] public float WetsuitBuoyancy { get; init; }

    // Size and thickness stay empty, as no dive computer knows them.
    [JsonProperty("wetsuitSize")] public string? WetsuitSize { get; init; }
    [JsonProperty("wetsuitThickness")] public float? WetsuitThickness { get; init; }
    [JsonProperty("wetsuitType")] public string WetsuitType { get; init; } = "CUSTOM";
}
