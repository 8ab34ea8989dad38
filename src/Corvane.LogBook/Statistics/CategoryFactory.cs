using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;

namespace Corvane.LogBook.Statistics;

/// <summary>The ways in which the diver can group the dives.</summary>
public sealed class CategoryFactory
{
    private readonly (string Name, ICategorizer Categorizer)[] _categories;

    public CategoryFactory(DiveNames names) => _categories =
    [
        ("Dive Mode", new ModeCategorizer("dive_stats/all_dive_modes")),
        ("Location", new GroupByCategorizer("dive_stats/all_locations", DivePlace.LocationOf)),
        ("Site", new GroupByCategorizer("dive_stats/all_sites", DivePlace.SiteOf)),
        ("Environment", new GroupByCategorizer("dive_stats/all_environments", GetEnvironment)),
        ("Buddy", new GroupByCategorizer("dive_stats/all_buddies", dive => dive.DiveLogDetails.Buddy?.Value)),
        ("Year Month", new GroupBySortedCategorizer("dive_stats/all_dives", dive => GetDate(dive, "yyyy-MM"))),
        ("Year", new GroupBySortedCategorizer("dive_stats/all_dives", dive => GetDate(dive, "yyyy"))),
        ("Dive Computer", new GroupByCategorizerWithCustomHeaders(
            "dive_stats/all_dive_computers",
            dive => dive.DiveLogDetails.SerialNumber is { Length: > 0 } serial ? serial : names.DescribeComputer(dive),
            dives => names.DescribeComputer(dives.First()))),
    ];

    /// <summary>The English names. <see cref="GetTerm"/> finds the term for what the diver reads.</summary>
    public IReadOnlyList<string> GetCategorizerNames() => [.. _categories.Select(category => category.Name)];

    /// <summary>Finds the term for a category. Some share it with the dive detail by which they group.</summary>
    public static string GetTerm(string categoryName)
        => LocalizeHelper.TermOf("dive_stats", categoryName) is var term && LocalizeHelper.Translate(term) is not null
            ? term
            : LocalizeHelper.TermOf("dive_details", categoryName);

    /// <summary>The dives in their groups, without those that would be empty.</summary>
    public CategoryModel CreateCategory(string name, IReadOnlyList<DiveLog> dives) => GetCategorizer(name).GetCategoryModel(dives, name, includeEmpty: false);

    internal ICategorizer GetCategorizer(string name)
    {
        if (Array.Find(_categories, category => category.Name == name).Categorizer is { } categorizer) return categorizer;
        LogManager.Trace($"categoryModeName: {name} is not a recognized category. defaulting to Mode", LogManager.LOGLEVEL.ERROR);
        return new ModeCategorizer();
    }

    /// <summary>Translates the environment, which a dive stores as an English key.</summary>
    private static string? GetEnvironment(DiveLog dive)
    {
        var stored = dive.DiveLogDetails.Environment?.Value;
        var choices = DiveDetailsDropdownValueFactory.Environment;
        return choices.IndexOf(stored) is > 0 and var index ? LocalizeHelper.Get(choices.Terms[index]) : stored;
    }

    /// <summary>None for a dive that has lost its date.</summary>
    private static string? GetDate(DiveLog dive, string format)
        => dive.DiveLogDetails.DiveDate is { Year: > 1 } date ? date.ToString(format, CultureInfo.InvariantCulture) : null;
}
