/*
 * Checks how dives become table rows and how those rows are sorted, written out and fitted into
 * columns. DiveListUtil.PackageDiveLogAsTableRow makes a row from a dive and the names given by
 * the diver, and the columns in DiveListColumn turn it into text in the units of the current
 * settings. Those settings and the sort order are static, so every test gets fresh ones through
 * FreshSettings.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class DiveListUtilTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void A_depth_without_a_known_unit_is_not_guessed_and_a_duration_that_nobody_knows_is_not_0()
    {
        // 7 stands for a unit system that is not known, and the footer has no dive time. Both must
        // end up as dashes, as 61.6 could be read in either unit.
        var dive = new DiveLog { DiveLogHeader = new() { DepthUnitSystem = 7 }, DiveLogFooter = new() { MaxDiveDepth = 61.6f }, DiveLogDetails = new("1"), FinalLog = new() };
        var row = DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames());
        Assert.Equal("--", DiveListColumn.All.Single(column => column.Header == "dive_details/max_depth").Text(row));
        Assert.Equal("--", DiveListColumn.All.Single(column => column.Header == "common/duration").Text(row));
        Assert.EndsWith("\n-- --", row.DiveSummary);
    }

    /// <summary>
    /// The names run against intuition: Number_DESC gives 1, 2, 3 and Number_ASC gives 3, 2, 1.
    /// Equal rows follow the same direction by date. For the two Quillet rows, DiveComputer_DESC
    /// puts c of day 5 before a of day 9, and Model_ASC puts a first. Location_DESC gives the empty
    /// text, élan, Zoo, which an ordinal comparison would not, as é comes after Z there.
    /// </summary>
    [Theory]
    [InlineData(SORT_SETTINGS.Number_DESC, "a b c")]
    [InlineData(SORT_SETTINGS.Number_ASC, "c b a")]
    [InlineData(SORT_SETTINGS.Date_DESC, "b c a")]
    [InlineData(SORT_SETTINGS.Date_ASC, "a c b")]
    [InlineData(SORT_SETTINGS.DiveLength_DESC, "c a b")]
    [InlineData(SORT_SETTINGS.DiveLength_ASC, "b a c")]
    [InlineData(SORT_SETTINGS.Depth_DESC, "b a c")]
    [InlineData(SORT_SETTINGS.Depth_ASC, "c a b")]
    [InlineData(SORT_SETTINGS.Location_DESC, "c a b")]
    [InlineData(SORT_SETTINGS.Location_ASC, "b a c")]
    [InlineData(SORT_SETTINGS.DiveComputer_DESC, "b c a")]
    [InlineData(SORT_SETTINGS.Model_ASC, "a c b")]
    [InlineData(SORT_SETTINGS.DiveType_DESC, "c b a")]
    [InlineData(SORT_SETTINGS.DiveType_ASC, "a b c")]
    [InlineData(SORT_SETTINGS.Site_ASC, "a b c")]
    public void ASC_puts_the_largest_on_top_and_equal_rows_stand_by_date(SORT_SETTINGS setting, string expected)
    {
        DiveListTableData[] rows =
        [
            Row("a", 1, day: 9, "Quillet", "OC Tec", "élan", 20, 600),
            Row("b", 2, day: 3, "Brennic", "OC Rec", "Zoo", 10, 900),
            Row("c", 3, day: 5, "Quillet", "CC/BO", "", 30, 300),
        ];
        Assert.Equal(expected, string.Join(' ', DiveListUtil.SortBySettings(setting, rows).Select(row => row.Id)));
    }

    [Fact]
    public void Of_texts_with_millions_of_letters_lists_and_titles_show_the_beginning()
    {
        var dive = StoredDives.Of(SampleDives.KelpForest());
        var details = dive.DiveLogDetails;
        foreach (var text in new[] { details.Location, details.Site, details.Buddy, details.DiveNumber }) text.Value = new string('x', 3_000_000);
        var row = DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames());
        var (title, subtitle) = DiveGraphTitle.Of([dive], 1);
        // The lower bound makes sure that the beginning is still shown and the text not merely
        // dropped.
        Assert.All([row.Location, new DiveCardViewModel(row).Buddy, title, subtitle], shown => Assert.InRange(shown.Length, 200, 500));
    }

    [Fact]
    public void A_row_has_the_names_that_the_diver_gave()
    {
        var dive = StoredDives.Of(SampleDives.KelpForest());
        (dive.DiveLogDetails.Location.Value, dive.DiveLogDetails.Site.Value, dive.DiveLogDetails.DiveNumber.Value) = ("Monterey", "Eric's Pinnacle", "305b");
        var row = DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames { Computer = serial => serial == "31F4A82C" ? "My backup" : null });
        // A number such as 305b is no integer, so the row's DiveNumber is 0. The site comes before
        // the location, and the given name stands before the serial number.
        Assert.Equal(("My backup (31F4A82C)", "Eric's Pinnacle, Monterey", 0), (row.ComputerInfo, row.Location, row.DiveNumber));

        // Without a given name, another name takes its place before the same serial number.
        row = DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames());
        Assert.Equal(("Talvin (31F4A82C)", "Nitrox"), (row.ComputerInfo, row.DiveType));
    }

    [Fact]
    public void Texts_are_in_the_units_of_the_diver_whatever_the_dive_was_recorded_in()
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        var row = new DiveListTableData
        {
            Id = "1",
            Dive = new DiveLog { DiveLogHeader = new() { DiveNumber = 12 } },
            Date = new DateTime(2026, 5, 3, 9, 12, 0),
            Depth = 12.25f,
            DiveLengthSeconds = 3_725,
        };
        // The number is read from the dive's header, as the row's own DiveNumber is left at 0.
        // 12.25 rounds up to 12.3, and 3,725 seconds are 1 hour, 2 minutes and 5 seconds.
        Assert.Equal("12|2026-05-03 9:12 AM||||12.3|01:02:05", Texts(row));
        // The summary leaves out the 5 seconds and joins numbers and units with a narrow no-break
        // space.
        Assert.Equal("2026-05-03\n12.3\u202Fm 1\u202Fh 2\u202Fmin", row.DiveSummary);

        Settings.SetLengthUnits((int)LengthUnits.Imperial);
        // The row keeps its depth in metres and is converted on reading: 12.25 m are about 40.19
        // ft. The unit is asked for anew, since it changes with the setting.
        Assert.Equal("40.2 ft", $"{DiveListColumn.All[5].Text(row)} {DiveListColumn.All[5].Unit!()}");
        // 90,061 seconds are one day, one hour, one minute and one second, so the day gets a part
        // of its own. A dive without a number has an empty text, not 0.
        Assert.Equal("|0001-01-01 12:00 AM||||0|1.01:01:01", Texts(new DiveListTableData { Id = "2", Dive = new DiveLog { DiveLogHeader = new() }, DiveLengthSeconds = 90_061 }));
    }

    [Fact]
    public void A_header_orders_smallest_first_and_then_largest_first_also_after_a_restart()
    {
        using var folder = new TemporaryFolder();
        // Restarting in a folder of its own gives the settings a place from which the later
        // restart can read them back.
        _settings.Restart(folder.Path);
        Assert.Equal("# ▴", DiveListColumn.All[0].HeaderText);

        var depth = DiveListColumn.All[5];
        depth.SwitchOrder();
        Assert.Equal(("Max depth ▴", "#"), (depth.HeaderText, DiveListColumn.All[0].HeaderText));
        depth.SwitchOrder();
        _settings.Restart(folder.Path);
        // The second switch turns the order round. The arrow pointing down goes with Depth_ASC,
        // which puts the deepest dive on top.
        Assert.Equal((SORT_SETTINGS.Depth_ASC, "Max depth ▾"), (Settings.sortSetting, depth.HeaderText));

        DiveListColumn.Compact[1].SwitchOrder();
        // Moving to another column starts again with the smallest first, even though depth was
        // last sorted the other way.
        Assert.Equal((SORT_SETTINGS.Date_DESC, "Date ▴"), (Settings.sortSetting, DiveListColumn.Compact[1].HeaderText));
    }

    /// <summary>
    /// The widths sit on the borders: 694 fits everything, and one less drops the type. The
    /// computer goes next, then the duration. Below 410 depth goes too and the date loses its time.
    /// </summary>
    [Theory]
    [InlineData(694, "# | Date and time | Dive computer | Type | Location | Max depth | Duration")]
    [InlineData(693, "# | Date and time | Dive computer | Location | Max depth | Duration")]
    [InlineData(600, "# | Date and time | Location | Max depth | Duration")]
    [InlineData(410, "# | Date and time | Location | Max depth")]
    [InlineData(409, "# | Date | Location")]
    public void A_narrow_table_keeps_what_tells_dives_apart(double width, string expected)
        => Assert.Equal(expected, string.Join(" | ", DiveListColumn.FitInto(width).Select(column => LocalizeHelper.Get(column.Header))));

    [Fact]
    public void Long_words_for_AM_and_PM_get_their_room()
    {
        var date = DiveListColumn.FitInto(1_000, longestDate: 300)[1];
        // The measured width sets both limits, so the column can neither cut the text nor stretch.
        Assert.Equal((300, 300), (date.MinWidth, date.MaxWidth));
    }

    private static string Texts(DiveListTableData row) => string.Join('|', DiveListColumn.All.Select(column => column.Text(row)));

    /// <summary>
    /// Dive is an empty log, so sorting has to work from the values of the row itself.
    /// </summary>
    private static DiveListTableData Row(string id, int number, int day, string computer, string type, string location, float depth, int seconds) => new()
    {
        Id = id,
        Dive = new DiveLog(),
        DiveNumber = number,
        Date = new DateTime(2026, 5, day),
        ComputerInfo = computer,
        DiveType = type,
        Location = location,
        Depth = depth,
        DiveLengthSeconds = seconds,
    };
}
