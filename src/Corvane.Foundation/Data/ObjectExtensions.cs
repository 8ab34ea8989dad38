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

    private static readonly JsonSerializerSettings WithoutNulls = new(Settings) { NullValueHandling = NullValueHandling.Ignore };

    public static string ToJson(this object? value, Formatting formatting = Formatting.None, params JsonConverter[] converters)
        => JsonConvert.SerializeObject(value, formatting, converters.Length == 0 ? Settings : new(Settings) { Converters = converters });

    public static T? FromJson<T>(this string json) => JsonConvert.DeserializeObject<T>(json, Settings);

    /// <summary>Reads what <see cref="StripEmptyStringJsonConverter"/> has written: a member that is null there keeps the value of a new object.</summary>
    public static T? FromStrippedJson<T>(this string json) => JsonConvert.DeserializeObject<T>(json, WithoutNulls);

    public static object? FromJson(this string json, Type type) => JsonConvert.DeserializeObject(json, type, Settings);
}
