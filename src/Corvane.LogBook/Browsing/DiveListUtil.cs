using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Browsing;

/// <summary>How a dive becomes a row of the dive table, and which row comes first.</summary>
internal static class DiveListUtil
{
    public static DiveListTableData PackageDiveLogAsTableRow(DiveLog dive, DiveNames names)
    {
        var (header, details) = (dive.DiveLogHeader, dive.DiveLogDetails);
        return new DiveListTableData
        {
            Id = DiveLogSerialNumberUtil.GetDiveID(dive),
            Dive = dive,
            DiveNumber = DiveLogMetaDataResolver.GetNumericDiveNumber(dive),
            Date = details.DiveDate,
            ComputerInfo = names.DescribeComputer(dive),
            DiveType = DiveLogModeUtils.GetModeName(header.Mode, header.OCRecSubMode, DiveLogMetaDataResolver.GetLogVersion(dive)),
            Location = DivePlace.InList(dive),
            Depth = ToldValues.GreatestDepth(dive) is { } depth && DiveLogDepthUtil.IsUnitKnown(dive) ? UnitConverter.ToMeters(depth, (LengthUnits)header.DepthUnitSystem) : float.NaN,
            DiveLengthSeconds = ToldValues.Duration(dive),
        };
    }

    /// <summary>Rows that cannot be told apart in this order stay as they are.</summary>
    public static IReadOnlyList<DiveListTableData> SortBySettings(SORT_SETTINGS setting, IEnumerable<DiveListTableData> rows)
        => [.. rows.Order(Comparer<DiveListTableData>.Create((p1, p2) => CompareDiveListTableData(p1, p2, setting)))];

    /// <summary>
    /// Negative when <paramref name="p1"/> comes first. "ASC" puts the largest on top: stored settings count on it. Equal rows
    /// stand by date, the newest on top where the largest is.
    /// </summary>
    public static int CompareDiveListTableData(DiveListTableData p1, DiveListTableData p2, SORT_SETTINGS setting)
    {
        // The orders by site are left from older installations, and sort by the dive's number now.
        var isLargestFirst = (int)setting % 2 == 0 && setting != SORT_SETTINGS.Site_ASC;
        var (first, second) = isLargestFirst ? (p2, p1) : (p1, p2);
        var order = setting switch
        {
            SORT_SETTINGS.Date_ASC or SORT_SETTINGS.Date_DESC => 0,
            SORT_SETTINGS.DiveLength_ASC or SORT_SETTINGS.DiveLength_DESC => Nullable.Compare(first.DiveLengthSeconds, second.DiveLengthSeconds),
            SORT_SETTINGS.Depth_ASC or SORT_SETTINGS.Depth_DESC => first.Depth.CompareTo(second.Depth),
            SORT_SETTINGS.Location_ASC or SORT_SETTINGS.Location_DESC => Compare(first.Location, second.Location),
            SORT_SETTINGS.DiveComputer_ASC or SORT_SETTINGS.DiveComputer_DESC or SORT_SETTINGS.Model_ASC or SORT_SETTINGS.Model_DESC
                => Compare(first.ComputerInfo, second.ComputerInfo),
            SORT_SETTINGS.DiveType_ASC or SORT_SETTINGS.DiveType_DESC => Compare(first.DiveType, second.DiveType),
            _ => first.DiveNumber.CompareTo(second.DiveNumber),
        };
        return order != 0 ? order : first.Date.CompareTo(second.Date);
    }

    private static int Compare(string first, string second) => CultureInfo.CurrentCulture.CompareInfo.Compare(first, second);
}
