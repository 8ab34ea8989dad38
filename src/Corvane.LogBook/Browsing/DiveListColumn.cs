using System.Globalization;
using Corvane.Dives;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Browsing;

/// <summary>A column of the dive table: what it shows, and the two orders between which a click on its header switches.</summary>
/// <param name="Text">Short, and ready for the screen, whatever a file has in the place of the number or name.</param>
public sealed record DiveListColumn(string Header, SORT_SETTINGS SmallestFirst, Func<DiveListTableData, string> Text)
{
    /// <summary>Stands in place of a number that isn't known.</summary>
    public const string Unknown = "--";

    public static IReadOnlyList<DiveListColumn> All { get; } =
    [
        new("dive_details/dive_num_hash", SORT_SETTINGS.Number_DESC, row => DisplayText.Beginning(DiveLogMetaDataResolver.GetDiveNumber(row.Dive))) { Width = 64, MinWidth = 64, MaxWidth = 100, IsNumber = true },
        new("dive_stats/date_time", SORT_SETTINGS.Date_DESC, row => UnitFormatter.FormatDateTimeString(row.Date, Settings.TimeFormat, Settings.DateFormat))
        {
            Width = 150, MinWidth = 146, MaxWidth = 220,
        },
        new("dive_details/dive_computer", SORT_SETTINGS.DiveComputer_DESC, row => row.ComputerInfo) { Width = 160, MinWidth = 140, MaxWidth = 220 },
        new("dive_list/dive_type", SORT_SETTINGS.DiveType_DESC, row => row.DiveType) { Width = 74, MinWidth = 66, MaxWidth = 140 },
        new("dive_details/location", SORT_SETTINGS.Location_DESC, row => row.Location) { Width = 172, MinWidth = 112 },
        new("dive_details/max_depth", SORT_SETTINGS.Depth_DESC, Depth) { Width = 90, MinWidth = 88, MaxWidth = 120, IsNumber = true, Unit = () => FriendlyLengthUnit(Settings.LengthUnit) },
        new("common/duration", SORT_SETTINGS.DiveLength_DESC, row => row.DiveLengthSeconds is { } seconds ? UnitFormatter.SecondsToIsoTime(seconds) : Unknown) { Width = 80, MinWidth = 78, MaxWidth = 120, IsNumber = true },
    ];

    /// <summary>For a table without the room for number, date, place and depth side by side.</summary>
    public static IReadOnlyList<DiveListColumn> Compact { get; } =
    [
        All[0],
        All[1] with { Header = "common/date", Text = row => row.DiveSummary, Width = 126, MinWidth = 126, MaxWidth = 140 },
        All[4] with { MinWidth = 0 },
    ];

    /// <summary>Type, dive computer and duration: what a narrower table does without, in this order.</summary>
    private static IReadOnlyList<DiveListColumn> Dispensable { get; } = [All[3], All[2], All[6]];

    /// <summary>Share of the table's width, in proportion to the other columns.</summary>
    public double Width { get; init; }

    public double MinWidth { get; init; }

    public double MaxWidth { get; init; } = double.PositiveInfinity;

    /// <summary>Numbers are set to the right, so that their last digits stand below each other.</summary>
    public bool IsNumber { get; init; }

    /// <summary>Stands behind the number.</summary>
    public Func<string>? Unit { get; init; }

    /// <summary>The header's text in the diver's language, with a mark when the table is in this column's order.</summary>
    public string HeaderText => LocalizeHelper.Get(Header) + OrderMark;

    /// <summary>Tells in which of its two orders the dives stand; empty when in neither.</summary>
    public string OrderMark => Settings.sortSetting == SmallestFirst ? " ▴" : Settings.sortSetting == LargestFirst ? " ▾" : "";

    private SORT_SETTINGS LargestFirst => SmallestFirst - 1;

    /// <summary>As many as have room in a table of this width.</summary>
    /// <param name="width">The room for all of them.</param>
    /// <param name="longestDate">What date and time need: some languages have long words for AM and PM.</param>
    public static IReadOnlyList<DiveListColumn> FitInto(double width, double longestDate = 0)
    {
        var date = All[1] with { MinWidth = Math.Max(All[1].MinWidth, longestDate), MaxWidth = Math.Max(All[1].MaxWidth, longestDate) };
        for (var left = 0; left <= Dispensable.Count; left++)
        {
            DiveListColumn[] columns = [All[0], date, .. All.Skip(2).Except(Dispensable.Take(left))];
            if (columns.Sum(column => column.MinWidth) <= width) return columns;
        }

        return Compact;
    }

    /// <summary>Smallest first, and with the next click largest first.</summary>
    public void SwitchOrder() => Settings.sortSetting = Settings.sortSetting == SmallestFirst ? LargestFirst : SmallestFirst;

    private static string Depth(DiveListTableData row)
        => float.IsNaN(row.Depth) ? Unknown : UnitConverter.FromMeters(row.Depth, Settings.LengthUnit).ToString("0.#", CultureInfo.CurrentCulture);
}
