/*
 * Checks the figures in the rows of the statistics, from the dives through the aggregators to the
 * displayed text. Five dives with mixed units and missing values are cut to the first five, one or
 * none and put into a single category, whose rows are compared as one string. A further test runs
 * aggregators that are not among the default rows. The unit for display comes from the settings,
 * which each case sets before it builds the rows.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Statistics;
using Corvane.TestKit;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.LogBook.Tests.Statistics;

public sealed class StatisticRowsTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    /// <summary>The second dive was recorded in feet; of the fourth nobody knows the unit or the place, of the last only that there was one.</summary>
    private readonly DiveLog[] _dives =
    [
        Dive(30, LengthUnits.Metric, 3_600, "Dahab", "<color=#FF0000>Reef</color>", "1"),
        Dive(65.6168f, LengthUnits.Imperial, 1_800, "Dahab", "Canyon", "12.5"),
        Dive(10, LengthUnits.Metric, 5_400, "Marsa", "<color=#FF0000>Reef</color>", "17.5"),
        Dive(900, (LengthUnits)7, 1_200, "", null, "none"),
        Dive(0, LengthUnits.Metric, 0, "", null, ""),
    ];

    /// <summary>
    /// The expected figures have a decimal point, which the culture of the machine could otherwise
    /// replace by a comma.
    /// </summary>
    public StatisticRowsTests() => CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

    public void Dispose() => _settings.Dispose();

    /// <summary>
    /// The five lengths add up to 12,000 s, or 3h 20min, and the average is 12,000 / 4 = 50min
    /// because the dive of length 0 is left out. The depths 30 m, 65.6168 ft (20 m) and 10 m
    /// average 20.0m; the 900 in an unknown unit and the 0 do not count. Empty places are not
    /// counted as distinct ones. Without dives even the count reads N/A.
    /// </summary>
    [Theory]
    [InlineData(
        LengthUnits.Metric, 5,
        "DiveLengthSum 3h 20min, DiveLogDetailsIdCount 5, MaxDepthMax 30.0m, MaxDepthAverage 20.0m, DiveLengthMax 1h 30min, DiveLengthAverage 50min, "
        + "LocationStringMode Dahab, LocationCountDistinct 2, SiteStringMode <color=#FF0000>Reef</color>, SiteCountDistinct 2")]
    [InlineData(
        LengthUnits.Imperial, 1,
        "DiveLengthSum 1h 0min, DiveLogDetailsIdCount 1, MaxDepthMax 98.4ft, MaxDepthAverage 98.4ft, DiveLengthMax 1h 0min, DiveLengthAverage 1h 0min, "
        + "LocationStringMode Dahab, LocationCountDistinct 1, SiteStringMode <color=#FF0000>Reef</color>, SiteCountDistinct 1")]
    [InlineData(
        LengthUnits.Metric, 0,
        "DiveLengthSum N/A, DiveLogDetailsIdCount N/A, MaxDepthMax N/A, MaxDepthAverage N/A, DiveLengthMax N/A, DiveLengthAverage N/A, "
        + "LocationStringMode N/A, LocationCountDistinct N/A, SiteStringMode N/A, SiteCountDistinct N/A")]
    public void The_table_has_all_statistics_in_the_divers_units(LengthUnits unit, int diveCount, string figures)
    {
        Settings.SetLengthUnits((int)unit);
        var category = new CategoryModel("", [""], [_dives[..diveCount]]);
        var rows = new DesktopStatisticRowsFactory().CreateDefaultRows(category);
        // Assert.Single also checks that one category gives one cell per row. The tags in the name
        // of the site are part of that name and must come through as text.
        Assert.Equal(figures, string.Join(", ", rows.Select(row => $"{row.PrimaryKey} {DisplayText.Plain(Assert.Single(row.Cells))}")));
        // The mobile table has the same statistics in the same order, except for the number of
        // dives.
        Assert.Equal(rows.Select(row => row.StatisticName).Where(name => name != "Dives"), new MobileStatisticRowsFactory().CreateDefaultRows(category).Select(row => row.StatisticName));
    }

    [Fact]
    public void Other_statistics_can_be_had()
    {
        AggregateModel[] statistics =
        [
            new(NumericProperty.SacRate, NumericFunction.Average, ""),
            new(NumericProperty.MaxDepth, NumericFunction.Min, ""),
            new(NumericProperty.DiveLength, NumericFunction.Mode, ""),
        ];
        // The SAC rate is (1 + 12.5 + 17.5) / 3 = 10.33, without the two values that are no
        // numbers. The smallest depth passes over the 0 and the unknown unit. No dive length
        // occurs twice, so the most frequent one is that of the first dive.
        Assert.Equal(["10.33 PSI/min", "10.0m", "1h 0min"], statistics.Select(statistic => DisplayText.Plain(statistic.Aggregator.Aggregate(_dives))));
    }

    private static DiveLog Dive(float depth, LengthUnits unit, int seconds, string location, string? site, string sac) => new()
    {
        DiveLogHeader = new DiveLogHeader { DepthUnitSystem = (int)unit },
        DiveLogFooter = new DiveLogFooter { MaxDiveDepth = depth, DiveTimeInSeconds = seconds },
        DiveLogDetails = new DiveLogDetails("1") { Location = new XMLNode(location), Site = new XMLNode(site), AverageSAC = new XMLNode(sac) },
    };
}
