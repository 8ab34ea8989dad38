namespace Corvane.LogBook.Store;

/// <summary>
/// One wrong bit in a key makes another dive of it. But a dive's key stands in several tables and in their indexes, and all the
/// others agree.
/// </summary>
internal static class DamagedKeys
{
    /// <summary>Those with one row for each dive.</summary>
    private static readonly Type[] Tables = [typeof(log_data), typeof(dive_details), typeof(SyncV3MetadataDiveDetail)];

    /// <summary>Gives each row the key that its dive has elsewhere. Answers the right key for every wrong one.</summary>
    /// <param name="rescued">Has the rows of a damaged file.</param>
    /// <param name="readIndex">Reads the keys in that file's index of a table.</param>
    public static Dictionary<string, string> Mend(DatabaseConnection rescued, Func<Type, IEnumerable<string>> readIndex)
    {
        var rows = Tables.ToDictionary(table => table, table => rescued.QueryValues<string>($"SELECT \"{KeyOf(table)}\" FROM {table.Name}").OfType<string>().ToHashSet());
        var indexes = Tables.ToDictionary(table => table, table => readIndex(table).ToHashSet());
        var places = Tables.SelectMany(table => rows[table].Concat(indexes[table]), (table, key) => (key, table)).ToLookup(place => place.key, place => place.table);
        var similar = places.SelectMany(known => LeaveOutEach(known.Key), (known, rest) => (rest, known.Key)).ToLookup(known => known.rest, known => known.Key);
        var right = new Dictionary<string, string>();
        foreach (var single in places.Where(known => known.Distinct().Count() == 1))
        {
            var (key, table) = (single.Key, single.First());
            // A wrong key stands in the place of the right one. Where both are, there are two dives.
            var holders = new[] { rows[table], indexes[table] }.Where(keys => keys.Contains(key)).ToList();
            var other = LeaveOutEach(key).SelectMany(rest => similar[rest]).Where(known => !holders.Exists(keys => keys.Contains(known))).MaxBy(known => places[known].Count());
            if (other is null || places[other].Count() <= single.Count()) continue;
            right[key] = other;
            if (!rows[table].Contains(key)) continue;
            rescued.Execute($"UPDATE {table.Name} SET \"{KeyOf(table)}\"=? WHERE \"{KeyOf(table)}\"=?", other, key);
            rows[table].Add(other);
        }

        return right;
    }

    private static string KeyOf(Type table) => SQLLiteUtil.GetPrimaryKey(table)!;

    /// <summary>Two keys that differ in one letter have one of these in common.</summary>
    private static IEnumerable<string> LeaveOutEach(string key) => key.Select((_, place) => $"{key[..place]}\0{key[(place + 1)..]}");
}
