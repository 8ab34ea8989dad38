/*
 * Checks how CategoryFactory sorts dives into the columns of the statistics. One set of six dives,
 * with missing, blank and differently spelled details, is grouped by each category in turn, and
 * headings and group sizes are compared as one string. The other tests check that each category
 * name has a translation and that an unknown category falls back to the dive modes. FreshSettings
 * is held for the length of each test.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Statistics;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Statistics;

public sealed class CategoryFactoryTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    /// <summary>
    /// Each expected text starts with the total and goes on with the groups. For locations that is
    /// 6 in all, then "Dahab" 3, two without a place and "dahab" 1, since case matters there; for
    /// environments "Cave/Cavern" and "cave/cavern" fall together. The mode groups add up to 5 of
    /// 6, so one dive counts in the total alone. Years run from the latest to the earliest, with
    /// the undated dive last.
    /// </summary>
    [Theory]
    [InlineData("Dive Mode", "dive_stats/all_dive_modes 6, OC Rec 2, CC/BO 2, Free Dive 1")]
    [InlineData("Location", "dive_stats/all_locations 6, Dahab 3, N/A 2, dahab 1")]
    [InlineData("Site", "dive_stats/all_sites 6, N/A 5, menu/file 1")]
    [InlineData("Environment", "dive_stats/all_environments 6, N/A 3, Cave or cavern 2, Puddle 1")]
    [InlineData("Buddy", "dive_stats/all_buddies 6, Mia 6")]
    [InlineData("Year", "dive_stats/all_dives 6, 2024 3, 2022 2, N/A 1")]
    [InlineData("Year Month", "dive_stats/all_dives 6, 2024-11 1, 2024-03 2, 2022-03 2, N/A 1")]
    [InlineData("Dive Computer", "dive_stats/all_dive_computers 6, Talvin (A1) 2, Wreck finder (B2) 3, Talvin 1")]
    public void Dives_come_into_groups_and_those_without_the_detail_into_one(string category, string groups)
    {
        DiveLog[] dives =
        [
            Dive(6, "Dahab", "", null, new DateTime(2022, 3, 5), "A1"),
            Dive(0, "", null, "Cave/Cavern", new DateTime(2024, 3, 1), "A1"),
            Dive(5, "dahab", "", "", new DateTime(2024, 11, 1), "B2"),
            Dive(7, "Dahab", " ", "cave/cavern", new DateTime(2024, 3, 31), "B2"),
            Dive(6, "Dahab", "menu/file", "Puddle", new DateTime(2022, 3, 5), "B2"),
            Dive(99, null, null, null, default, ""),
        ];
        // Only B2 has a name of its own. A1 is therefore headed by its product and serial number,
        // and the dive without a serial number by the product alone.
        var factory = new CategoryFactory(new DiveNames { Computer = serial => serial == "B2" ? "Wreck finder" : null });

        var model = factory.CreateCategory(category, dives);

        // Headings and groups are parallel lists, paired by position.
        Assert.Equal(groups, string.Join(", ", model.ColumnHeaders.Zip(model.DiveLogsByCategory, (heading, group) => $"{heading} {group.Count}")));
    }

    [Fact]
    public void Every_way_to_group_dives_has_a_name_that_the_diver_reads()
        => Assert.All(new CategoryFactory(new DiveNames()).GetCategorizerNames(), name => Assert.NotNull(LocalizeHelper.Translate(CategoryFactory.GetTerm(name))));

    [Fact]
    public void Modes_can_be_listed_without_dives_and_serve_for_a_category_that_nobody_knows()
    {
        // With no dives, includeEmpty is what keeps the columns; each mode then has a heading and
        // an empty group, after a first column for the total.
        var modes = new CategoryFactory(new DiveNames()).GetCategorizer("Moon").GetCategoryModel([], "Moon", includeEmpty: true);
        Assert.Equal(["", "OC Rec", "OC Tec", "CC/BO", "Gauge", "PPO2 Display", "SC/BO", "Free Dive", "Avelo"], modes.ColumnHeaders);
        Assert.All(modes.DiveLogsByCategory, Assert.Empty);
    }

    private static DiveLog Dive(int mode, string? location, string? site, string? environment, DateTime date, string serial) => new()
    {
        DiveLogHeader = new DiveLogHeader { DisplayMode = mode },
        FinalLog = new FinalLog { Product = FinalLog.TALVIN_PRODUCT },
        DiveLogDetails = new DiveLogDetails("1")
        {
            Location = new XMLNode(location), Site = new XMLNode(site), Environment = new XMLNode(environment),
            Buddy = new XMLNode("Mia"), DiveDate = date, SerialNumber = serial,
        },
    };
}
