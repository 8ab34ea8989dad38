using System.Globalization;

namespace Corvane.Dives;

/// <summary>Edit times of a dive's details as they are stored and exchanged: field name to milliseconds since 1970, UTC.</summary>
public static class DiveLogDetailsTimeStampUtil
{
    private static readonly Dictionary<string, DetailsField>.AlternateLookup<ReadOnlySpan<char>> Fields =
        DetailsField.All.ToDictionary(field => field.Name).GetAlternateLookup<ReadOnlySpan<char>>();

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

    /// <summary>
    /// Sets every field's edit time from the map's JSON. A field whose number is no valid time counts as never edited; so do all
    /// fields when the JSON is damaged, which is logged.
    /// </summary>
    public static void PopulateTimeStamps(DiveLogDetails details, string? json)
    {
        foreach (var field in DetailsField.All) field.Of(details).Timestamp = DateTime.MinValue;
        if (string.IsNullOrEmpty(json) || TryPopulateTimeStamps(details, json)) return;
        var timeStamps = JsonSerializingUtil.DeserializeJsonStringToObject<Dictionary<string, long>>(json) ?? [];
        PopulateTimeStamps(details, timeStamps.Where(edit => IsTime(edit.Value)).ToDictionary());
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

    private static bool TryPopulateTimeStamps(DiveLogDetails details, string json) => JsonNumbers.TryRead(json, (name, number) =>
    {
        if (!long.TryParse(number, CultureInfo.InvariantCulture, out var milliseconds) || !IsTime(milliseconds)) return false;
        if (Fields.TryGetValue(name, out var field)) field.Of(details).Timestamp = ToDateTime(milliseconds);
        return true;
    });

    // All these times are UTC, even where their kind says otherwise.
    private static long ToMilliseconds(DateTime time) => (time.Ticks - DateTime.UnixEpoch.Ticks) / TimeSpan.TicksPerMillisecond;

    private static bool IsTime(long milliseconds)
        => milliseconds >= ToMilliseconds(DateTime.MinValue) && milliseconds <= ToMilliseconds(DateTime.MaxValue);

    private static DateTime ToDateTime(long milliseconds) => new DateTime(DateTime.UnixEpoch.Ticks).AddMilliseconds(milliseconds);
}
