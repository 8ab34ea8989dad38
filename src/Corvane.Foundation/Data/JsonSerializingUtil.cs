namespace Corvane.Foundation;

/// <summary>JSON for callers that go on without it: a failure is logged, but never the content, which may be private.</summary>
public static class JsonSerializingUtil
{
    public static string? SerializeObjectToJsonString<T>(T item)
    {
        try
        {
            return item.ToJson();
        }
        catch (Exception)
        {
            LogManager.Trace("Serialization of item failed in JSONSerializer of type: " + typeof(T).Name, LogManager.LOGLEVEL.GENERAL);
            return null;
        }
    }

    public static T? DeserializeJsonStringToObject<T>(string? itemString)
    {
        try
        {
            return itemString!.FromJson<T>();
        }
        catch (Exception)
        {
            LogManager.Trace(
                $"Deserialization of string failed in JSONSerializer. Type: {typeof(T).Name}, length: {itemString?.Length ?? 0}",
                LogManager.LOGLEVEL.GENERAL);
            return default;
        }
    }
}
