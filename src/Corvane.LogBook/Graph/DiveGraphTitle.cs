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
        // A place in Hebrew or Arabic must not turn the date round.
        return ($"{LocalizeHelper.Get("dive_common/dive")} {DiveLogMetaDataResolver.GetDiveNumber(dive)}", place.Length > 0 ? $"\u2068{place}\u2069   {start}" : start);
    }
}
