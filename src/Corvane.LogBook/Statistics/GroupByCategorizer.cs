using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>A group for every text that the dives have, in the order in which it first occurs, and one for the dives without.</summary>
internal class GroupByCategorizer(string allResultsHeading, Func<DiveLog, string?> keySelector) : ICategorizer
{
    /// <summary>Ignores <paramref name="includeEmpty"/>, since no group is ever empty.</summary>
    public CategoryModel GetCategoryModel(IReadOnlyList<DiveLog> dives, string categoryName, bool includeEmpty)
    {
        var groups = Arrange(dives.GroupBy(dive => keySelector(dive) is var key && string.IsNullOrWhiteSpace(key) ? "" : key)).ToList();
        return new CategoryModel(categoryName, [allResultsHeading, .. groups.Select(GetHeading)], [dives, .. groups.Select(group => group.ToList())]);
    }

    protected virtual IEnumerable<IGrouping<string, DiveLog>> Arrange(IEnumerable<IGrouping<string, DiveLog>> groups) => groups;

    protected virtual string GetHeading(IGrouping<string, DiveLog> group)
        => group.Key.Length > 0 ? DisplayText.Beginning(group.Key) : LocalizeHelper.Get("dive_computer/not_applicable_abbreviation");
}
