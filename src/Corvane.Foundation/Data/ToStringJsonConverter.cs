using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>Writes a member's value as plain text, even where a call converts other texts, such as empty ones to null.</summary>
public sealed class ToStringJsonConverter : JsonConverter
{
    public override bool CanRead => false;

    public override bool CanConvert(Type objectType) => true;

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => writer.WriteValue(Convert.ToString(value, CultureInfo.InvariantCulture));

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => throw new NotImplementedException();
}
