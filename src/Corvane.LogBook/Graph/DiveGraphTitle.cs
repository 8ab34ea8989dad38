using Corvane.Dives;

namespace Corvane.LogBook.Graph;

public static class DiveGraphTitle
{
    /// <summary>One dive with its place and its start; of several dives their number, and how many are selected if these are more.</summary>
    public static (string Title, string Subtitle) Of(IReadOnlyList<DiveLog> dives, int selectedCount)
    {
        if (dives.Count < selectedCount) return (LocalizeHelper.Format("graph/f_dives_of_0_1", dives.Count, selectedCount), "");
        if (dives is not [var dive]) return ($"{dives.Count} {LocalizeHelper.Get("dive_list/dives")}", "");
        var start = UnitFormatter.FormatDateTimeString(dive.DiveLogDetails.DiveDate, Settings.TimeFormat, Settings.DateFormat);
        var place = DivePlace.InTitle(dive);
        var title = $"{LocalizeHelper.Get("dive_common/dive")} {DiveLogMetaDataResolver.GetDiveName(dive)}";
        // Without a number the title has the start.
        if (DiveLogMetaDataResolver.GetDiveNumber(dive).Length == 0) return (title, place);
        // A place in Hebrew or Arabic must not turn the date round.
        return (title, place.Length > 0 ? $"\u2068{place}\u2069   {start}" : start);
    }
}
