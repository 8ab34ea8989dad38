using System.Globalization;

namespace Corvane.Dives;

/// <summary>
/// Brings two copies of a dive's details together, as installations of one account have them. Of each field the text that was
/// edited last stays. The same comes out whichever copy is whose, and however often they meet.
/// </summary>
public static class DetailsMerge
{
    /// <param name="mine">Becomes what both have.</param>
    /// <param name="header">Of the dive's log, asked for only when it matters: what a diver wrote beats what the dive computer knows.</param>
    /// <param name="areTheirsLater">See <see cref="DiveStart.Merge"/>.</param>
    /// <param name="report">Gets a line for each field.</param>
    public static void Merge(DiveLogDetails mine, DiveLogDetails theirs, Func<DiveLogHeader?> header, bool? areTheirsLater = null, ICollection<string>? report = null)
    {
        var settled = Copy(theirs);
        var needsHeader = mine.DiveDate != theirs.DiveDate || mine.DiveNumber.Value != theirs.DiveNumber.Value;
        var log = needsHeader ? header() : null;
        foreach (var field in DetailsField.All)
        {
            // The merge leaves a tie to the first copy, so that must have what stays.
            var (here, there) = (field.Of(mine), field.Of(settled));
            var recorded = field.Name == nameof(DiveLogDetails.DiveNumber) ? log?.DiveNumber.ToString(CultureInfo.InvariantCulture) : null;
            if (ToMilliseconds(here.Timestamp) == ToMilliseconds(there.Timestamp) && BeatsOnTie(there.Value ?? "", here.Value ?? "", recorded)) here.Value = there.Value;
        }

        var start = (mine.DiveDate, mine.DateAndTime.Value, mine.DateAndTime.Timestamp, mine.DateAndTime.ReliableTime);
        XmlNodeClassMergerTool.XmlNodeClassMerger(mine, settled, mine, report);
        (mine.DiveDate, mine.DateAndTime.Value, mine.DateAndTime.Timestamp, mine.DateAndTime.ReliableTime) = start;
        DiveStart.Merge(mine, settled, log is null ? null : DateTimeExtensions.FromUnixTime(log.Timestamp), areTheirsLater);
        OldDiveLogDetailsGasTemporaryLifetimeSupport.SyncOldPressureDataWithNewGasData(mine, mine, mine);
    }

    /// <summary>Whether the copies have the same texts, edit times and start. Times count in milliseconds, as they are stored.</summary>
    public static bool AreEqual(DiveLogDetails one, DiveLogDetails other) => one.DiveDate == other.DiveDate && DetailsField.All.All(field =>
    {
        var (a, b) = (field.Of(one), field.Of(other));
        return (a.Value ?? "") == (b.Value ?? "") && ToMilliseconds(a.Timestamp) == ToMilliseconds(b.Timestamp);
    });

    /// <summary>The texts with their edit times, and the start. Nothing that is done to the copy reaches the original.</summary>
    public static DiveLogDetails Copy(DiveLogDetails details)
    {
        var copy = new DiveLogDetails(details.DiveID) { DiveDate = details.DiveDate };
        foreach (var field in DetailsField.All)
        {
            var text = field.Of(details);
            field.Set(copy, new(text.Value) { Timestamp = text.Timestamp, ReliableTime = text.ReliableTime });
        }

        return copy;
    }

    private static bool BeatsOnTie(string text, string other, string? recorded)
        => text != other && (text.Length == 0 || other.Length == 0 ? other.Length == 0
            : text == recorded || other == recorded ? other == recorded
            : string.CompareOrdinal(text, other) > 0);

    private static long ToMilliseconds(DateTime time) => time.Ticks / TimeSpan.TicksPerMillisecond;
}
