using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.Dives;

/// <summary>Writes an integer as text, and reads it back from text or number; anything else is 0.</summary>
public sealed class IntStringDTOConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(int);

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => reader.Value switch
    {
        string text => int.TryParse(text, CultureInfo.InvariantCulture, out var parsed) ? parsed : 0,
        long and >= int.MinValue and <= int.MaxValue => Convert.ToInt32(reader.Value, CultureInfo.InvariantCulture),
        _ => 0,
    };

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer)
        => writer.WriteValue(Convert.ToString(value, CultureInfo.InvariantCulture));
}
