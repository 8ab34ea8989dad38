using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>Writes an empty text as null, which is how the cloud and stored details hold it.</summary>
public sealed class StripEmptyStringJsonConverter : JsonConverter<string>
{
    public override bool CanRead => false;

    public override void WriteJson(JsonWriter writer, string? value, JsonSerializer serializer)
        => writer.WriteValue(string.IsNullOrEmpty(value) ? null : value);

    public override string ReadJson(JsonReader reader, Type objectType, string? existingValue, bool hasExistingValue, JsonSerializer serializer)
        => throw new NotImplementedException();
}
