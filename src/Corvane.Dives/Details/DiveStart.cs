using System.Globalization;

namespace Corvane.Dives;

/// <summary>
/// When a dive began, and when a diver has last put that right. The edit time is that of <see cref="DiveLogDetails.DateAndTime"/>,
/// whose text repeats the date. Older installations change only the date: then the two don't fit.
/// </summary>
public static class DiveStart
{
    private static readonly TimeSpan Second = TimeSpan.FromSeconds(1);

    /// <summary>A diver has put the start right just now.</summary>
    public static void Edit(DiveLogDetails details, DateTime start)
    {
        var edited = EditTime(details, recorded: null);
        details.DiveDate = start;
        details.DateAndTime.Value = Write(start);
        details.DateAndTime.UpdateTimestamp(edited);
        details.DateAndTime.UpdateTimestamp();
    }

    /// <summary>Gives <paramref name="mine"/> the start that was put right last, with its edit time. Whichever are mine, the same comes out.</summary>
    /// <param name="recorded">By the dive computer's clock: on equal times any other start beats it.</param>
    /// <param name="areTheirsLater">Which details have changed last as a whole; none when that is not known.</param>
    public static void Merge(DiveLogDetails mine, DiveLogDetails theirs, DateTime? recorded, bool? areTheirsLater = null)
    {
        var (myEdit, theirEdit) = (EditTime(mine, recorded), EditTime(theirs, recorded));
        if (!AreTheirsToStay()) (theirs, theirEdit) = (mine, myEdit);
        var (start, text, reliable) = (theirs.DiveDate, theirs.DateAndTime.Value, theirs.DateAndTime.ReliableTime);
        mine.DiveDate = start;
        mine.DateAndTime.Value = theirEdit > DateTime.MinValue && !Fits(theirs) ? Write(start) : text;
        (mine.DateAndTime.Timestamp, mine.DateAndTime.ReliableTime) = (theirEdit, reliable);

        bool AreTheirsToStay()
        {
            if (IsKnown(mine) != IsKnown(theirs)) return IsKnown(theirs);
            if (myEdit != theirEdit) return theirEdit > myEdit;
            if (mine.DiveDate == theirs.DiveDate) return string.CompareOrdinal(theirs.DateAndTime.Value ?? "", mine.DateAndTime.Value ?? "") > 0;
            if (mine.DiveDate == recorded || theirs.DiveDate == recorded) return mine.DiveDate == recorded;
            return areTheirsLater ?? theirs.DiveDate > mine.DiveDate;
        }
    }

    /// <summary>Details that have lost their date say 1970, the year in which Unix time begins.</summary>
    public static bool IsKnown(DiveLogDetails details) => details.DiveDate.Year > DateTime.UnixEpoch.Year;

    private static DateTime EditTime(DiveLogDetails details, DateTime? recorded)
    {
        var known = details.DateAndTime.Timestamp;
        return Fits(details) ? known : details.DiveDate == recorded ? DateTime.MinValue : known + Second;
    }

    private static bool Fits(DiveLogDetails details)
        => DateTime.TryParse(details.DateAndTime.Value, CultureInfo.InvariantCulture, DateTimeStyles.RoundtripKind, out var start) && start.RemoveMs() == details.DiveDate.RemoveMs();

    private static string Write(DateTime start) => start.ToString("o", CultureInfo.InvariantCulture);
}
