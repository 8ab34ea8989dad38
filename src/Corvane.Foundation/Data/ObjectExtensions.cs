using Newtonsoft.Json;

namespace Corvane.Foundation;

/// <summary>
/// The one way in which JSON is written and read, because other installations and the cloud read it too: every member
/// in its order, nulls and defaults included, NaN as a text, and never the name of a type.
/// </summary>
public static class ObjectExtensions
{
    private static readonly JsonSerializerSettings Settings = new()
    {
        ReferenceLoopHandling = ReferenceLoopHandling.Ignore,
        // Dates are read for members that are dates. A diver's text stays as it is, whatever it looks like.
        DateParseHandling = DateParseHandling.None,
    };

    public static string ToJson(this object? value, Formatting formatting = Formatting.None, params JsonConverter[] converters)
        => JsonConvert.SerializeObject(value, formatting, converters.Length == 0 ? Settings : new(Settings) { Converters = converters });

    public static T? FromJson<T>(this string json) => JsonConvert.DeserializeObject<T>(json, Settings);

    public static object? FromJson(this string json, Type type) => JsonConvert.DeserializeObject(json, type, Settings);
}
