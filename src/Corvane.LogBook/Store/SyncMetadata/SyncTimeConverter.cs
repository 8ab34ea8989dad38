using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.LogBook.Store;

/// <summary>Times as the cloud keeps them: always with all seven digits of the second, and null for none.</summary>
internal sealed class SyncTimeConverter : JsonConverter<DateTime>
{
    public override void WriteJson(JsonWriter writer, DateTime value, JsonSerializer serializer)
        => writer.WriteValue(value.ToString("o", CultureInfo.InvariantCulture));

    public override DateTime ReadJson(JsonReader reader, Type objectType, DateTime existingValue, bool hasExistingValue, JsonSerializer serializer)
    {
        var time = reader.Value switch
        {
            null => default,
            DateTime read => read,
            var text => DateTime.Parse(Convert.ToString(text, CultureInfo.InvariantCulture)!, CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind),
        };
        // One with an offset is read as this device's time. One without any is UTC as it stands.
        return time.Kind == DateTimeKind.Local ? time.ToUniversalTime() : time;
    }
}
