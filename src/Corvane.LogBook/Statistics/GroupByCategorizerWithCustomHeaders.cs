using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Groups whose headings say more than what they are grouped by.</summary>
internal sealed class GroupByCategorizerWithCustomHeaders(
    string allResultsHeading, Func<DiveLog, string?> keySelector, Func<IEnumerable<DiveLog>, string> headingStringSelector)
    : GroupByCategorizer(allResultsHeading, keySelector)
{
    protected override string GetHeading(IGrouping<string, DiveLog> group) => headingStringSelector(group);
}
