using System.Buffers;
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
        // Only members that are dates are read as dates. A diver's text stays as it is, even if it looks like one.
        DateParseHandling = DateParseHandling.None,
    };

    private static readonly JsonSerializerSettings WithoutNulls = new(Settings) { NullValueHandling = NullValueHandling.Ignore };

    private static readonly JsonSerializer Reader = CreateReader(Settings);
    private static readonly JsonSerializer ReaderWithoutNulls = CreateReader(WithoutNulls);

    public static string ToJson<T>(this T value, Formatting formatting = Formatting.None, params JsonConverter[] converters)
        => JsonConvert.SerializeObject(value, formatting, converters.Length == 0 ? Settings : new(Settings) { Converters = converters });

    public static T? FromJson<T>(this string json) => (T?)Read(json, typeof(T), Reader);

    /// <summary>Reads what <see cref="StripEmptyStringJsonConverter"/> has written: a member that is null there keeps the value of a new object.</summary>
    public static T? FromStrippedJson<T>(this string json) => (T?)Read(json, typeof(T), ReaderWithoutNulls);

    public static object? FromJson(this string json, Type type) => Read(json, type, Reader);

    /// <summary>Tells before any is made how many objects a text from elsewhere asks for: two letters are enough for a large one.</summary>
    public static int CountJsonObjects(this string json)
    {
        using var reader = new JsonTextReader(new StringReader(json)) { ArrayPool = SharedBuffers.Instance };
        var count = 0;
        try
        {
            while (reader.Read())
            {
                if (reader.TokenType == JsonToken.StartObject) count++;
            }
        }
        catch (JsonReaderException)
        {
            // All up to here would be made before anybody finds that the text is damaged.
        }

        return count;
    }

    private static JsonSerializer CreateReader(JsonSerializerSettings settings)
    {
        var reader = JsonSerializer.Create(settings);
        reader.CheckAdditionalContent = true;
        return reader;
    }

    /// <summary>Shares its buffers: thousands of short texts come in a row, and a new buffer for each would take longest.</summary>
    private static object? Read(string json, Type type, JsonSerializer serializer)
    {
        using var reader = new JsonTextReader(new StringReader(json)) { ArrayPool = SharedBuffers.Instance };
        return serializer.Deserialize(reader, type);
    }

    private sealed class SharedBuffers : IArrayPool<char>
    {
        public static readonly SharedBuffers Instance = new();

        public char[] Rent(int minimumLength) => ArrayPool<char>.Shared.Rent(minimumLength);

        public void Return(char[]? array) => ArrayPool<char>.Shared.Return(array!);
    }
}
