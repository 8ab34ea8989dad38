using System.Globalization;

namespace Corvane.LogBook.Store;

/// <summary>
/// The key of a dive from a UDDF file has its start in it, for which the machine's time zone counts when the file names
/// none. So after a flight the same file gives other keys for the same dives. And a file that was exported from here gives
/// other keys than those of the dives that it was made from, and one that went from log book to log book has a start for each way.
/// </summary>
internal static class StoredUddfKey
{
    private const int SecondsPerQuarter = 15 * 60;

    /// <summary>Keys end with a start in Unix time, and hardly any other program names its dives so. Only before 1973 it is shorter.</summary>
    private const int DigitsOfStart = 9;

    /// <summary>The furthest that two time zones lie apart.</summary>
    private const int MostSecondsBetweenZones = 26 * 60 * 60;

    /// <summary>Leaves out deleted dives, which have no details.</summary>
    private const string HasDetails = "EXISTS (SELECT 1 FROM dive_details WHERE DiveId = log_id)";

    /// <summary>The key under which the dive is stored already, or the one that it has.</summary>
    /// <param name="clockTime">Of the dive's start.</param>
    public static string Find(DatabaseConnection connection, string key, uint clockTime)
    {
        if (FindOrigins(key).Append(key).FirstOrDefault(known => IsStored(connection, known)) is { } found) return found;

        var (id, start) = Split(key);
        var (first, last) = ($"{id}-{start - MostSecondsBetweenZones}", $"{id}-{start + MostSecondsBetweenZones}");
        // Only numbers of the same length have the same order as texts. "." is the character behind "-".
        if (first.Length != last.Length) (first, last) = (id + "-", id + ".");
        var near = connection.QueryValues<string>($"SELECT log_id FROM log_data WHERE log_id BETWEEN ? AND ? AND format = 'uddf' AND {HasDetails}", first, last);
        return near.OfType<string>().FirstOrDefault(other => Split(other) is var (otherId, otherStart) && otherId == id
            && (start - otherStart) % SecondsPerQuarter == 0 && Math.Abs(start - otherStart) <= MostSecondsBetweenZones
            && connection.Find<log_data>(other) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row)?.DiveLogHeader.Timestamp == clockTime) ?? key;
    }

    /// <summary>The other way round: the keys under which copies of a dive are stored that were exported and read before the dive itself came.</summary>
    public static IReadOnlyList<string> FindCopies(DatabaseConnection connection, string key) =>
    [
        // "." is the character behind "-".
        .. connection.QueryValues<string>($"SELECT log_id FROM log_data WHERE log_id > ? AND log_id < ? AND format = 'uddf' AND {HasDetails}", key + "-", key + ".")
            .OfType<string>().Where(copy => FindOrigins(copy).Contains(key)),
    ];

    private static bool IsStored(DatabaseConnection connection, string key)
        => connection.QueryValues<string>($"SELECT log_id FROM log_data WHERE log_id = ? AND {HasDetails}", key).Count > 0;

    /// <summary>The former keys of a dive that was exported and read again: each new key begins with the one before.</summary>
    private static IEnumerable<string> FindOrigins(string key)
    {
        // Other programs' ids may end in as many digits, behind something else than "-": there is nothing more to take off.
        for (var (id, start) = Split(key); id.Length < key.Length && IsKey(id, start); (key, (id, start)) = (id, Split(id))) yield return id;
    }

    /// <param name="start">Behind the id.</param>
    private static bool IsKey(string id, long start)
        => (id.Length >= DigitsOfStart && id.AsSpan(id.Length - DigitsOfStart).IndexOfAnyExceptInRange('0', '9') < 0)
            || (Split(id) is var (shorter, own) && shorter.Length < id.Length && Math.Abs(own - start) <= MostSecondsBetweenZones);

    private static (string Id, long Start) Split(string key)
    {
        var end = key.LastIndexOf('-');
        return long.TryParse(key.AsSpan(end + 1), NumberStyles.None, CultureInfo.InvariantCulture, out var start) ? (key[..Math.Max(end, 0)], start) : (key, 0);
    }
}
