namespace Corvane.Dives;

/// <summary>Edit times of a dive's details as they are stored and exchanged: field name to milliseconds since 1970, UTC.</summary>
public static class DiveLogDetailsTimeStampUtil
{
    public static Dictionary<string, long> GetTimeStamps(DiveLogDetails details)
        => DetailsField.All.ToDictionary(field => field.Name, field => ToMilliseconds(field.Of(details).Timestamp));

    /// <summary>Sets every field's edit time; a field that the map lacks counts as never edited.</summary>
    public static void PopulateTimeStamps(DiveLogDetails details, IReadOnlyDictionary<string, long> timeStamps)
    {
        foreach (var field in DetailsField.All)
        {
            field.Of(details).Timestamp = timeStamps.TryGetValue(field.Name, out var milliseconds) ? ToDateTime(milliseconds) : DateTime.MinValue;
        }
    }

    /// <summary>Gives every text that is there an edit time, and counts them.</summary>
    public static int SetFieldTimeStampsWhereNotNullOrEmpty(DiveLogDetails details, DateTime time)
    {
        var filled = DetailsField.All.Select(field => field.Of(details)).Where(node => !string.IsNullOrEmpty(node.Value)).ToList();
        filled.ForEach(node => node.Timestamp = time);
        return filled.Count;
    }

    public static DateTime LatestModifiedChange(DiveLogDetails details)
        => ToDateTime(DetailsField.All.Max(field => ToMilliseconds(field.Of(details).Timestamp)));

    // The clock value counts, whatever kind of time it claims to be.
    private static long ToMilliseconds(DateTime time) => (time.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerMillisecond;

    private static DateTime ToDateTime(long milliseconds) => new DateTime(DateTime.UnixEpoch.Ticks).AddMilliseconds(milliseconds);
}
