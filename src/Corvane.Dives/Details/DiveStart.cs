using System.Globalization;

namespace Corvane.Dives;

/// <summary>
/// When a dive began, as one copy of its details says. <see cref="DiveLogDetails.DiveDate"/> has no edit time:
/// <see cref="DiveLogDetails.DateAndTime"/> holds the same start with one.
/// </summary>
/// <param name="Date">The clock time, marked as UTC.</param>
/// <param name="Text">The start as <see cref="DiveLogDetails.DateAndTime"/> holds it; empty where that holds none.</param>
/// <param name="Edited">When a diver last corrected the start; the minimum date if never.</param>
public readonly record struct DiveStart(DateTime Date, string? Text, DateTime Edited, string? ReliableTime)
{
    private static readonly TimeSpan Second = TimeSpan.FromSeconds(1);

    private bool IsLost => !IsKnown(Date);

    /// <summary>Details that have lost their date say 1970, the year in which Unix time begins.</summary>
    public static bool IsKnown(DateTime date) => date.Year > DateTime.UnixEpoch.Year;

    /// <param name="recorded">The log's own start; none when that is unknown.</param>
    public static DiveStart Of(DiveLogDetails details, DateTime? recorded)
    {
        var (date, text) = (DateTime.SpecifyKind(details.DiveDate, DateTimeKind.Utc), details.DateAndTime);
        var start = new DiveStart(date, text.Value, text.Timestamp, text.ReliableTime);
        var written = Read(text.Value);
        if (written?.RemoveMs() == date.RemoveMs()) return start;
        // Older installations write a corrected start to DiveDate alone. A date equal to the log's own start is no correction.
        if (!start.IsLost && recorded is not null && date.RemoveMs() != recorded)
            return start with { Text = Write(date), Edited = text.Timestamp < DateTime.MaxValue - Second ? text.Timestamp + Second : text.Timestamp };
        return written is not null && text.Timestamp > DateTime.MinValue ? start with { Date = written.Value } : start;
    }

    /// <summary>Sets the start to what the diver has entered.</summary>
    public static void Edit(DiveLogDetails details, DateTime start)
    {
        details.DiveDate = start;
        details.DateAndTime.Value = Write(start);
        details.DateAndTime.UpdateTimestamp();
    }

    /// <summary>
    /// Chooses between two starts. One that is known beats one that is lost, then the later edit counts, and then a start that
    /// differs from the log's own.
    /// </summary>
    /// <param name="isFirstLater">Whether the first was stored later; decides when nothing else does.</param>
    public static DiveStart Latest(DiveStart one, DiveStart other, DateTime? recorded, bool isFirstLater)
    {
        if (one.IsLost != other.IsLost) return one.IsLost ? other : one;
        if (one.Edited != other.Edited) return one.Edited > other.Edited ? one : other;
        if (one.Date == other.Date) return string.CompareOrdinal(one.Text ?? "", other.Text ?? "") >= 0 ? one : other;
        if (one.Date == recorded || other.Date == recorded) return one.Date == recorded ? other : one;
        return isFirstLater ? one : other;
    }

    public void WriteTo(DiveLogDetails details)
    {
        details.DiveDate = Date;
        details.DateAndTime = new() { Value = Text, Timestamp = Edited, ReliableTime = ReliableTime };
    }

    private static string Write(DateTime start) => start.ToString("o", CultureInfo.InvariantCulture);

    /// <summary>The clock time as written; a time zone behind it is ignored.</summary>
    private static DateTime? Read(string? text)
        => DateTimeOffset.TryParse(text, CultureInfo.InvariantCulture, DateTimeStyles.AssumeUniversal, out var time) ? DateTime.SpecifyKind(time.DateTime, DateTimeKind.Utc) : null;
}
