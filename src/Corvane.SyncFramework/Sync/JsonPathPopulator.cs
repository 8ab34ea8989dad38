using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Corvane.SyncFramework;

public static class JsonPathPopulator
{
    /// <summary>Sets the members that the object has at these paths. What has no value stays as it is, and so does the rest.</summary>
    public static void PopulateObjectWithJsonPaths(IEnumerable<KeyValuePair<string, object?>> values, object target)
    {
        var members = JObject.FromObject(target);
        foreach (var (path, value) in values)
        {
            if (value is null or JValue { Type: JTokenType.Null }) continue;
            try
            {
                members.SelectToken(path)?.Replace(JToken.FromObject(value));
            }
            catch (JsonException ex)
            {
                Orrery.OrreryLog.Error($"JsonPathPopulator cannot set {path} of a {target.GetType().Name}: {ex.Message}");
            }
        }

        // Otherwise lists would get their elements a second time.
        var serializer = JsonSerializer.Create(new() { ObjectCreationHandling = ObjectCreationHandling.Replace, DateParseHandling = DateParseHandling.None });
        using var reader = members.CreateReader();
        serializer.Populate(reader, target);
    }
}
