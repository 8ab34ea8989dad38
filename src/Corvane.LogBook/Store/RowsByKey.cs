namespace Corvane.LogBook.Store;

/// <summary>Rows found by their keys, however many those are.</summary>
internal static class RowsByKey
{
    /// <summary>The rows among these that there are.</summary>
    public static List<T> FindAll<T>(this DatabaseConnection connection, IEnumerable<string> keys) where T : class
        => [.. Conditions<T>(keys).SelectMany(rows => connection.Query<T>("SELECT *" + rows.Condition, rows.Keys))];

    public static List<string> FindKeys<T>(this DatabaseConnection connection, IEnumerable<string> keys) where T : class
        => [.. Conditions<T>(keys).SelectMany(rows => connection.QueryValues<string>($"SELECT {rows.KeyName}{rows.Condition}", rows.Keys)).OfType<string>()];

    public static void DeleteAll<T>(this DatabaseConnection connection, IEnumerable<string> keys) where T : class
    {
        foreach (var rows in Conditions<T>(keys)) connection.Execute("DELETE" + rows.Condition, rows.Keys);
    }

    private static IEnumerable<(string KeyName, string Condition, object[] Keys)> Conditions<T>(IEnumerable<string> keys)
    {
        var table = TableMapping.Of(typeof(T));
        return from batch in SQLLiteUtil.GetINConditionBatches(keys.Distinct())
               select (table.PrimaryKeyName, $" FROM \"{table.TableName}\" WHERE \"{table.PrimaryKeyName}\" IN ({batch.Placeholders})", batch.Values);
    }
}
