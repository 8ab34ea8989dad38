namespace Corvane.Foundation;

/// <summary>Rows found by their keys, however many those are.</summary>
public static class RowsByKey
{
    /// <summary>The rows that have one of these keys.</summary>
    public static List<T> FindAll<T>(this DatabaseConnection connection, IEnumerable<string> keys) where T : class
        => [.. Conditions(typeof(T), keys).SelectMany(rows => connection.Query<T>("SELECT *" + rows.Condition, rows.Keys))];

    public static List<string> FindKeys<T>(this DatabaseConnection connection, IEnumerable<string> keys) where T : class => connection.FindKeys(typeof(T), keys);

    public static List<string> FindKeys(this DatabaseConnection connection, Type recordType, IEnumerable<string> keys)
        => [.. Conditions(recordType, keys).SelectMany(rows => connection.QueryValues<string>($"SELECT \"{rows.KeyName}\"{rows.Condition}", rows.Keys)).OfType<string>()];

    public static void DeleteAll<T>(this DatabaseConnection connection, IEnumerable<string> keys) where T : class => connection.DeleteAll(typeof(T), keys);

    public static void DeleteAll(this DatabaseConnection connection, Type recordType, IEnumerable<string> keys)
    {
        foreach (var rows in Conditions(recordType, keys)) connection.Execute("DELETE" + rows.Condition, rows.Keys);
    }

    /// <summary>What follows SELECT or DELETE, for as many statements as the number of keys needs.</summary>
    public static IEnumerable<(string KeyName, string Condition, object[] Keys)> Conditions(Type recordType, IEnumerable<string> keys)
    {
        var table = TableMapping.Of(recordType);
        var keyName = table.PrimaryKeyName ?? throw new NotSupportedException($"{table.TableName} has no key");
        return from batch in SQLLiteUtil.GetINConditionBatches(keys.Distinct())
               select (keyName, $" FROM \"{table.TableName}\" WHERE \"{keyName}\" IN ({batch.Placeholders})", batch.Values);
    }
}
