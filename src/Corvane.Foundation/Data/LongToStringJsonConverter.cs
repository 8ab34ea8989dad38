using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>Writes a 64-bit number as a text, since the cloud's own numbers hold fewer digits. Both forms are read.</summary>
public sealed class LongToStringJsonConverter : JsonConverter<long>
{
    public override bool CanRead => false;

    public override void WriteJson(JsonWriter writer, long value, JsonSerializer serializer) => writer.WriteValue(value.ToString(CultureInfo.InvariantCulture));

    public override long ReadJson(JsonReader reader, Type objectType, long existingValue, bool hasExistingValue, JsonSerializer serializer)
        => throw new NotImplementedException();
}
