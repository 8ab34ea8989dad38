using Corvane.Dives;

namespace Corvane.LogBook.Graph;

public static class DiveGraphTitle
{
    /// <summary>
    /// Names one dive with its place and start. Several dives are only counted, and the selected ones too if not all are shown.
    /// </summary>
    public static (string Title, string Subtitle) Of(IReadOnlyList<DiveLog> dives, int selectedCount)
    {
        if (dives.Count < selectedCount) return (LocalizeHelper.Format("graph/f_dives_of_0_1", dives.Count, selectedCount), "");
        if (dives is not [var dive]) return ($"{dives.Count} {LocalizeHelper.Get("dive_list/dives")}", "");
        var start = UnitFormatter.FormatDateTimeString(dive.DiveLogDetails.DiveDate, Settings.TimeFormat, Settings.DateFormat);
        var place = DivePlace.InList(dive);
        var title = $"{LocalizeHelper.Get("dive_common/dive")} {DiveLogMetaDataResolver.GetDiveName(dive)}";
        // A dive without a number is named after its start, which need not be said twice.
        if (DiveLogMetaDataResolver.GetDiveNumber(dive).Length == 0) return (title, place);
        // Neither a place in Hebrew or Arabic nor an "AM" in such letters must turn the other round.
        return (title, place.Length > 0 ? $"\u2068{place}\u2069   \u2066{start}\u2069" : start);
    }
}
