using System.Globalization;

namespace Corvane.LogBook.Store;

/// <summary>
/// Says whether a dive that comes in is in the log book already, and which stored dives are only copies of others. It reads the keys
/// once, and so lives as long as one import, or as one batch of a sync.
/// </summary>
/// <remarks>
/// The key of a dive from a UDDF file ends with its start, for which the machine's time zone counts when the file names none. So after
/// a flight the same file gives other keys. What was exported from here comes back with keys that begin with those of its dives. And
/// some programs give a dive another id in each export, while others number the dives of every file from 1.
/// </remarks>
internal sealed class KnownDives
{
    private const int SecondsPerQuarter = 15 * 60;
    private const int SecondsPerDay = 24 * 60 * 60;

    /// <summary>The furthest that two time zones lie apart.</summary>
    private const int MostSecondsBetweenZones = 26 * 60 * 60;

    /// <summary>Keys end with a start in Unix time, and hardly any other program names its dives so. Only before 1973 it is shorter.</summary>
    private const int DigitsOfStart = 9;

    private readonly DatabaseConnection _connection;
    private readonly HashSet<string> _keys = [];
    private readonly Dictionary<string, UddfKey> _uddf = [];
    private readonly Dictionary<long, List<UddfKey>> _uddfByDay = [];
    private readonly Dictionary<string, List<string>> _copies = [];

    /// <summary>For each file and each stored dive that was found for it: the key with which the dive came.</summary>
    private readonly Dictionary<(int File, string Stored), string> _found = [];

    public KnownDives(DatabaseConnection connection)
    {
        _connection = connection;
        // Deleted dives have no details.
        foreach (var log in connection.Query<LogDataSyncItem>("SELECT log_id, format FROM log_data WHERE EXISTS (SELECT 1 FROM dive_details WHERE DiveId = log_id)"))
            Add(log.log_id, log.format == "uddf", likeness: null);
    }

    /// <summary>A dive that brings its key with it, such as one from a dive computer.</summary>
    public void Add(string key) => Add(key, isUddf: false, likeness: null);

    /// <summary>The key under which a UDDF dive is stored already, or else the one that it gets.</summary>
    /// <param name="file">Dives of one file that have different ids are never the same.</param>
    /// <param name="isFromOtherProgram">Whether another id may stand for the same dive. Log books bring their keys.</param>
    public string FindStored(int file, string key, DiveLikeness likeness, bool isFromOtherProgram)
    {
        var dive = UddfKey.Of(key);
        dive.Likeness = likeness;
        var near = FindNear(dive).ToList();
        var found = FindOrigins(key).Append(key).Where(_keys.Contains)
            .Concat(near.Where(other => other.Id == dive.Id && dive.Id.Length > 0 && LikenessOf(other)?.ClockTime == likeness.ClockTime).Select(other => other.Key))
            .Where(stored => !IsOfOtherComputer(stored))
            .Concat(near.Where(other => (other.Id == dive.Id || isFromOtherProgram) && AreAlike(other, dive)).Select(other => other.Key))
            .FirstOrDefault(stored => _found.GetValueOrDefault((file, stored), key) == key);
        if (found is null)
        {
            // Another dive of the file may have been taken for this one. Then they change places.
            for (found = key; _found.TryGetValue((file, found), out var other) && other != key; found = other) ;
            // All machines have to choose the same.
            if (IsOfOtherComputer(found)) found = $"{dive.Id}_{CryptoUtil.Hash(likeness.Computer)[..8]}-{dive.Start}";
        }

        _found[(file, found)] = key;
        Add(found, isUddf: true, likeness);
        return found;

        bool IsOfOtherComputer(string stored) => _uddf.TryGetValue(stored, out var other) && LikenessOf(other)?.IsOfOtherComputer(likeness) == true;
    }

    /// <summary>Copies among the stored dives that have to do with these, each with the dive whose copy it is.</summary>
    public IReadOnlyList<(string Copy, string Original)> FindCopies(IEnumerable<string> diveIds)
    {
        var concerned = diveIds.SelectMany(id => FindTwins(id).Concat(_copies.GetValueOrDefault(id) ?? []).Append(id)).Distinct();
        return [.. from id in concerned let original = FindOriginal(id) where original is not null select (id, original)];
    }

    /// <summary>
    /// The pairs whose keys allow that one is a copy of the other: exported from it, or from the same file in another time zone. For dives
    /// that are not here, or no longer.
    /// </summary>
    public static IEnumerable<(string Copy, string Original)> FindPossibleCopies(IEnumerable<string> copies, IReadOnlyCollection<string> originals)
    {
        if (originals.Count == 0) return [];
        var (known, byDay) = (originals.ToHashSet(), originals.Select(UddfKey.Of).ToLookup(dive => (dive.Id, dive.Day)));
        return from copy in copies.Select(UddfKey.Of)
               let twins = copy.DaysAround.SelectMany(day => byDay[(copy.Id, day)]).Where(copy.MayBeginWith).Select(other => other.Key)
               from original in FindOrigins(copy.Key).Where(known.Contains).Concat(twins)
               select (copy.Key, original);
    }

    /// <summary>
    /// The dive's own log, or the first of what the same file has given in several time zones: all machines have to choose the same.
    /// </summary>
    private string? FindOriginal(string key)
    {
        if (!_uddf.ContainsKey(key)) return null;
        return FindOrigins(key).LastOrDefault(_keys.Contains) ?? (FindTwins(key).Min(StringComparer.Ordinal) is { } first && string.CompareOrdinal(first, key) < 0 ? first : null);
    }

    /// <summary>Some programs write no ids, so the same one is not enough.</summary>
    private IEnumerable<string> FindTwins(string key) => _uddf.TryGetValue(key, out var dive)
        ? FindNear(dive).Where(other => other.Id == dive.Id && AreAlike(other, dive)).Select(other => other.Key)
        : [];

    /// <summary>A start in UTC is another clock time on each machine, but the same moment.</summary>
    private bool AreAlike(UddfKey one, UddfKey other) => LikenessOf(one) is { } likeness && LikenessOf(other) is { } otherLikeness
        && likeness == (one.Start == other.Start ? otherLikeness with { ClockTime = likeness.ClockTime } : otherLikeness);

    private IEnumerable<UddfKey> FindNear(UddfKey dive) => dive.DaysAround.SelectMany(day => _uddfByDay.GetValueOrDefault(day) ?? []).Where(dive.MayBeginWith);

    private DiveLikeness? LikenessOf(UddfKey dive) => dive.Likeness
        ??= _connection.Find<log_data>(dive.Key) is { } row && LogDataDiveLogRetrieval.TryGetDiveLog(row) is { } log ? DiveLikeness.Of(row, log) : null;

    private void Add(string key, bool isUddf, DiveLikeness? likeness)
    {
        if (!_keys.Add(key) || !isUddf) return;
        var dive = _uddf[key] = UddfKey.Of(key);
        dive.Likeness = likeness;
        if (!_uddfByDay.TryGetValue(dive.Day, out var sameDay)) _uddfByDay[dive.Day] = sameDay = [];
        sameDay.Add(dive);
        foreach (var origin in FindOrigins(key))
        {
            if (!_copies.TryGetValue(origin, out var copies)) _copies[origin] = copies = [];
            copies.Add(key);
        }
    }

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

    /// <summary>A key from elsewhere is an id as a whole, even if it is a number.</summary>
    private static (string Id, long Start) Split(string key)
        => key.LastIndexOf('-') is >= 0 and var end && long.TryParse(key.AsSpan(end + 1), NumberStyles.None, CultureInfo.InvariantCulture, out var start) ? (key[..end], start) : (key, 0);

    private sealed record UddfKey(string Key, string Id, long Start)
    {
        public long Day => Start / SecondsPerDay;

        public IEnumerable<long> DaysAround => [Day - 2, Day - 1, Day, Day + 1, Day + 2];

        public static UddfKey Of(string key)
        {
            var (id, start) = Split(key);
            return new(key, id, start);
        }

        /// <summary>Whether both may have begun at the same time by the clocks of different time zones.</summary>
        public bool MayBeginWith(UddfKey other) => other.Key != Key && (Start - other.Start) % SecondsPerQuarter == 0 && Math.Abs(Start - other.Start) <= MostSecondsBetweenZones;

        /// <summary>Read when it is first asked for.</summary>
        public DiveLikeness? Likeness { get; set; }
    }
}
