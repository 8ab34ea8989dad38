using Corvane.Dives;

namespace Corvane.LogBook.Graph;

public static class DiveGraphTitle
{
    /// <summary>One dive with its place and its start; of several dives their number.</summary>
    public static (string Title, string Subtitle) Of(IReadOnlyList<DiveLog> dives)
    {
        if (dives is not [var dive]) return ($"{dives.Count} {LocalizeHelper.Get("dive_list/dives")}", "");
        var start = UnitFormatter.FormatDateTimeString(dive.DiveLogDetails.DiveDate, Settings.TimeFormat, Settings.DateFormat);
        var place = DiveLogMetaDataResolver.GetPlace(dive);
        return ($"{LocalizeHelper.Get("dive_common/dive")} {DiveLogMetaDataResolver.GetDiveNumber(dive)}", place.Length > 0 ? $"{place}   {start}" : start);
    }
}
