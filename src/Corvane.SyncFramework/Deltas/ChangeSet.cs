using System.Globalization;
using Newtonsoft.Json;

namespace Corvane.SyncFramework;

/// <summary>Changed fields of a record, written in other ways.</summary>
public static class ChangeSet
{
    /// <summary>A SQL statement for each change of the delta, which puts it into the table of the records.</summary>
    public static string UpdateByQuery<T>(IStoreDelta delta) => string.Concat(delta.Updates.Select(
        update => $"UPDATE {Name(delta.TableName)} SET {Name(update.Key)} = {Literal(update.Value)} WHERE {Name(SyncId.GetSyncIdName(typeof(T)))} = {Literal(delta.NId)};"));

    /// <summary>As JSON, with names in place of paths from the root.</summary>
    public static string ConvertChangeSetJsonify(IReadOnlyDictionary<string, object?> changes) => changes.ToJson().Replace("$.", "", StringComparison.Ordinal);

    /// <summary>Sets the members with these names, and answers the changes as JSON.</summary>
    public static string ApplyJsonPathsValuesToObject(IReadOnlyDictionary<string, object?> changes, object target)
    {
        var json = changes.ToJson();
        JsonConvert.PopulateObject(json, target, new() { ObjectCreationHandling = ObjectCreationHandling.Replace, DateParseHandling = DateParseHandling.None });
        return json;
    }

    private static string Name(string name) => $"\"{name.Replace("\"", "\"\"", StringComparison.Ordinal)}\"";

    private static string Literal(object? value) => value switch
    {
        null => "NULL",
        bool flag => flag ? "1" : "0",
        byte or short or int or long or float or double or decimal => Convert.ToString(value, CultureInfo.InvariantCulture)!,
        _ => $"'{(value as string ?? value.ToJson()).Replace("'", "''", StringComparison.Ordinal)}'",
    };
}
