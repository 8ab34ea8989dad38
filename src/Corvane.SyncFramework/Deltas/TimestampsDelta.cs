namespace Corvane.SyncFramework;

/// <summary>Synced name of a field to the Unix seconds of its last change, in the order in which the fields were noted.</summary>
public sealed class TimestampsDelta : OrderedDictionary<string, long>
{
    /// <summary>Every public member of the type, changed at that time.</summary>
    public static TimestampsDelta Create(Type subjectType, long unixTime)
    {
        var times = new TimestampsDelta();
        foreach (var member in subjectType.GetProperties().Concat<System.Reflection.MemberInfo>(subjectType.GetFields()))
            times.Add(SyncProperty.GetSyncPropertyName(member), unixTime);
        return times;
    }

    public static TimestampsDelta Create<T>(long unixTime) => Create(typeof(T), unixTime);

    /// <summary>A new map with the later time of each field.</summary>
    public static TimestampsDelta Merge(TimestampsDelta? left, TimestampsDelta? right)
    {
        var merged = new TimestampsDelta();
        foreach (var (field, time) in (left ?? []).Concat(right ?? []))
            merged[field] = merged.TryGetValue(field, out var other) ? Math.Max(time, other) : time;
        return merged;
    }

    public TimestampsDelta Merge(TimestampsDelta? other) => Merge(this, other);
}
