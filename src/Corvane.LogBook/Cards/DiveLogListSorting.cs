/*
 * Puts dives in the order of a sort setting, for code that has plain DiveLog objects. Sort looks
 * the setting up in a table of comparisons and sorts the caller's own list with what it finds.
 * Each pair of settings shares one method, and the descending one calls it with its arguments
 * swapped. The sort is not stable, so dives that compare as equal may change places.
 */
using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Cards;

/// <summary>Sorts dives outside the dive list. "ASC" puts the smallest first here, but last in the dive list.</summary>
internal static class DiveLogListSorting
{
    /// <summary>
    /// A setting that is missing here does not fail but sorts by date, so a new setting needs an
    /// entry for both directions.
    /// </summary>
    private static readonly Dictionary<SORT_SETTINGS, Comparison<DiveLog>> Comparisons = new()
    {
        [SORT_SETTINGS.Number_ASC] = DiveLogSortMethodDiveNumber,
        [SORT_SETTINGS.Number_DESC] = (a, b) => DiveLogSortMethodDiveNumber(b, a),
        [SORT_SETTINGS.Date_ASC] = DiveLogSortMethodDate,
        [SORT_SETTINGS.Date_DESC] = (a, b) => DiveLogSortMethodDate(b, a),
        [SORT_SETTINGS.DiveLength_ASC] = DiveLogSortMethodLength,
        [SORT_SETTINGS.DiveLength_DESC] = (a, b) => DiveLogSortMethodLength(b, a),
        [SORT_SETTINGS.Depth_ASC] = DiveLogSortMethodDepth,
        [SORT_SETTINGS.Depth_DESC] = (a, b) => DiveLogSortMethodDepth(b, a),
        [SORT_SETTINGS.DiveComputer_ASC] = DiveLogSortMethodComputer,
        [SORT_SETTINGS.DiveComputer_DESC] = (a, b) => DiveLogSortMethodComputer(b, a),
    };

    /// <summary>Sorts the list in place. An order that is unknown here becomes that by date, the newest first.</summary>
    public static List<DiveLog> Sort(List<DiveLog> dives, SORT_SETTINGS setting)
    {
        if (!Comparisons.TryGetValue(setting, out var comparison))
        {
            LogManager.Trace("KEY NOT IN DICTIONARY, LETS NOT SILENTLY FAIL THIS AND THING ITS SORTING", LogManager.LOGLEVEL.DEBUG);
            // The fallback reads the table by index, so the entry for Date_DESC must stay: without
            // it this line would throw.
            comparison = Comparisons[SORT_SETTINGS.Date_DESC];
        }

        dives.Sort(comparison);
        return dives;
    }

    public static int DiveLogSortMethodDiveNumber(DiveLog a, DiveLog b) => DiveLogMetaDataResolver.GetNumericDiveNumber(a).CompareTo(DiveLogMetaDataResolver.GetNumericDiveNumber(b));

    public static int DiveLogSortMethodDate(DiveLog a, DiveLog b) => a.DiveLogDetails.DiveDate.CompareTo(b.DiveLogDetails.DiveDate);

    public static int DiveLogSortMethodDepth(DiveLog a, DiveLog b) => Depth(a).CompareTo(Depth(b));

    public static int DiveLogSortMethodLength(DiveLog a, DiveLog b) => a.DiveLogFooter.DiveTimeInSeconds.CompareTo(b.DiveLogFooter.DiveTimeInSeconds);

    /// <summary>
    /// Serial numbers are compared as text by the rules of the current culture, so "10" comes
    /// before "9".
    /// </summary>
    public static int DiveLogSortMethodComputer(DiveLog a, DiveLog b)
        => CultureInfo.CurrentCulture.CompareInfo.Compare(a.DiveLogDetails.SerialNumber, b.DiveLogDetails.SerialNumber);

    /// <summary>
    /// Depth is stored as text and read with a point as decimal separator, whatever the diver's
    /// language. Text that is empty or no number counts as 0 and sorts with the shallowest dives.
    /// </summary>
    private static float Depth(DiveLog dive)
        => float.TryParse(dive.DiveLogDetails.Depth, NumberStyles.Any, CultureInfo.InvariantCulture, out var depth) ? depth : 0;
}
