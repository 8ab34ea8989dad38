using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>The dives of a log book by their keys, at one moment: a change makes a new one, so any thread may read this.</summary>
/// <remarks>The mode in which a dive is shown was worked out from its samples when it was decoded.</remarks>
internal sealed class DiveListCache
{
    private readonly OrderedDictionary<string, DiveLog> _dives = [];

    /// <param name="dives">Of two with the same key the later one counts.</param>
    public DiveListCache(IEnumerable<DiveLog> dives)
    {
        foreach (var dive in dives) _dives[DiveLogSerialNumberUtil.GetDiveID(dive)] = dive;
    }

    public static DiveListCache Empty { get; } = new([]);

    public IReadOnlyList<DiveLog> Values => _dives.Values;

    public IReadOnlyList<string> DiveIds => _dives.Keys;

    public DiveLog? GetDiveLog(string? diveId) => string.IsNullOrEmpty(diveId) ? null : _dives.GetValueOrDefault(diveId);

    public DiveListCache With(IEnumerable<DiveLog> dives) => new([.. Values, .. dives]);

    public DiveListCache Without(IReadOnlyCollection<string> diveIds)
    {
        var gone = diveIds.ToHashSet();
        return new(_dives.Where(entry => !gone.Contains(entry.Key)).Select(entry => entry.Value));
    }
}
