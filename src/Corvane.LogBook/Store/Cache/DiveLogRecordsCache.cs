using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>The samples of the dives that were looked at last, read when somebody asks for them, on any thread.</summary>
internal sealed class DiveLogRecordsCache(Func<string, IReadOnlyList<DiveLogSample>> read, int maxCapacity = DiveLogRecordsCache.DEFAULT_MAX_CAPACITY)
{
    /// <summary>When there are more, the oldest goes before a new one comes: so there is one more than this.</summary>
    public const int DEFAULT_MAX_CAPACITY = 50;

    private readonly Lock _lock = new();

    /// <summary>In the order in which they were last asked for.</summary>
    private readonly List<(string DiveId, IReadOnlyList<DiveLogSample> Samples)> _cached = [];

    /// <summary>Counts the removals. Samples that were read before a removal may be outdated and are not kept.</summary>
    private int _removals;

    /// <summary>The whole profile, records kept raw among the samples.</summary>
    public IReadOnlyList<DiveLogSample> GetRawDiveLogRecords(string diveId)
    {
        int removals;
        lock (_lock)
        {
            if (Find(diveId) is { } known) return known;
            removals = _removals;
        }

        var samples = read(diveId);
        // The disk may only be away for a moment.
        if (samples == DiveLog.UnreadableSamples) return samples;
        lock (_lock)
        {
            if (removals != _removals) return samples;
            // Another thread may have read them too.
            if (Find(diveId) is { } known) return known;
            if (_cached.Count > maxCapacity) _cached.RemoveAt(0);
            _cached.Add((diveId, samples));
            return samples;
        }
    }

    /// <summary>The samples that a profile shows.</summary>
    public IReadOnlyList<DiveLogSample> GetDisplayableDiveLogRecords(DiveLog dive)
        => DiveLogSampleTrimmer.GetDisplayableSamples(dive, GetRawDiveLogRecords(DiveLogSerialNumberUtil.GetDiveID(dive)));

    public void Remove(IReadOnlyCollection<string> diveIds)
    {
        lock (_lock)
        {
            _removals++;
            _cached.RemoveAll(entry => diveIds.Contains(entry.DiveId));
        }
    }

    public void Clear()
    {
        lock (_lock)
        {
            _removals++;
            _cached.Clear();
        }
    }

    private IReadOnlyList<DiveLogSample>? Find(string diveId)
    {
        var index = _cached.FindIndex(entry => entry.DiveId == diveId);
        if (index < 0) return null;
        var found = _cached[index];
        _cached.RemoveAt(index);
        _cached.Add(found);
        return found.Samples;
    }
}
