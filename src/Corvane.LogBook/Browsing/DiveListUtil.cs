using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Browsing;

/// <summary>How a dive becomes a row of the dive table, and which row comes first.</summary>
internal static class DiveListUtil
{
    public static DiveListTableData PackageDiveLogAsTableRow(DiveLog dive, DiveNames names)
    {
        var (header, footer, details) = (dive.DiveLogHeader, dive.DiveLogFooter, dive.DiveLogDetails);
        return new DiveListTableData
        {
            Id = DiveLogSerialNumberUtil.GetDiveID(dive),
            Dive = dive,
            DiveNumber = DiveLogMetaDataResolver.GetNumericDiveNumber(dive),
            Date = details.DiveDate,
            ComputerInfo = names.DescribeComputer(dive),
            DiveType = DiveLogModeUtils.GetModeName(header.Mode, header.OCRecSubMode, DiveLogMetaDataResolver.GetLogVersion(dive)),
            Location = DivePlace.InList(dive),
            Depth = DiveLogDepthUtil.IsUnitKnown(dive) ? UnitConverter.ToMeters(footer.MaxDiveDepth, (LengthUnits)header.DepthUnitSystem) : float.NaN,
            DiveLengthSeconds = footer.DiveTimeInSeconds,
        };
    }

    /// <summary>Rows that are equal in this order stay as they are.</summary>
    public static IReadOnlyList<DiveListTableData> SortBySettings(SORT_SETTINGS setting, IEnumerable<DiveListTableData> rows)
        => [.. rows.Order(Comparer<DiveListTableData>.Create((p1, p2) => CompareDiveListTableData(p1, p2, setting)))];

    /// <summary>Negative when <paramref name="p1"/> comes first. "ASC" puts the largest on top: stored settings count on it.</summary>
    public static int CompareDiveListTableData(DiveListTableData p1, DiveListTableData p2, SORT_SETTINGS setting) => setting switch
    {
        SORT_SETTINGS.Number_ASC => p2.DiveNumber.CompareTo(p1.DiveNumber),
        SORT_SETTINGS.Date_ASC => p2.Date.CompareTo(p1.Date),
        SORT_SETTINGS.Date_DESC => p1.Date.CompareTo(p2.Date),
        SORT_SETTINGS.DiveLength_ASC => p2.DiveLengthSeconds.CompareTo(p1.DiveLengthSeconds),
        SORT_SETTINGS.DiveLength_DESC => p1.DiveLengthSeconds.CompareTo(p2.DiveLengthSeconds),
        SORT_SETTINGS.Depth_ASC => p2.Depth.CompareTo(p1.Depth),
        SORT_SETTINGS.Depth_DESC => p1.Depth.CompareTo(p2.Depth),
        SORT_SETTINGS.Location_ASC => Compare(p2.Location, p1.Location),
        SORT_SETTINGS.Location_DESC => Compare(p1.Location, p2.Location),
        SORT_SETTINGS.DiveComputer_ASC or SORT_SETTINGS.Model_ASC => Compare(p2.ComputerInfo, p1.ComputerInfo),
        SORT_SETTINGS.DiveComputer_DESC or SORT_SETTINGS.Model_DESC => Compare(p1.ComputerInfo, p2.ComputerInfo),
        SORT_SETTINGS.DiveType_ASC => Compare(p2.DiveType, p1.DiveType),
        SORT_SETTINGS.DiveType_DESC => Compare(p1.DiveType, p2.DiveType),
        _ => p1.DiveNumber.CompareTo(p2.DiveNumber),
    };

    private static int Compare(string first, string second) => CultureInfo.CurrentCulture.CompareInfo.Compare(first, second);
}
