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
        var keys = Tables.ToDictionary(table => table, table => rescued.QueryValues<string>($"SELECT \"{SQLLiteUtil.GetPrimaryKey(table)}\" FROM {table.Name}").OfType<string>().ToHashSet());
        var places = Tables.SelectMany(table => keys[table].Concat(readIndex(table).Distinct())).CountBy(key => key).ToLookup(key => key.Value == 1, key => key.Key);
        var similar = places[true].Any() ? places[false].SelectMany(key => LeaveOutEach(key).Select(rest => (rest, key))).ToLookup(known => known.rest, known => known.key) : null;
        var right = new Dictionary<string, string>();
        foreach (var key in places[true])
        {
            // Where that dive has a row of its own, this is another one.
            var holders = Tables.Where(table => keys[table].Contains(key)).ToList();
            if (LeaveOutEach(key).SelectMany(rest => similar![rest]).FirstOrDefault(known => !holders.Exists(table => keys[table].Contains(known))) is not { } found) continue;
            right[key] = found;
            foreach (var table in holders)
            {
                var name = SQLLiteUtil.GetPrimaryKey(table);
                rescued.Execute($"UPDATE {table.Name} SET \"{name}\"=? WHERE \"{name}\"=?", found, key);
                keys[table].Add(found);
            }
        }

        return right;
    }

    /// <summary>Two keys that differ in one letter have one of these in common.</summary>
    private static IEnumerable<string> LeaveOutEach(string key) => key.Select((_, place) => $"{key[..place]}\0{key[(place + 1)..]}");
}
