using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Groups by a text that sorts like time, the newest first.</summary>
internal sealed class GroupBySortedCategorizer(string allResultsHeading, Func<DiveLog, string?> keySelector)
    : GroupByCategorizer(allResultsHeading, keySelector)
{
    protected override IEnumerable<IGrouping<string, DiveLog>> Arrange(IEnumerable<IGrouping<string, DiveLog>> groups)
        => groups.OrderByDescending(group => group.Key, StringComparer.Ordinal);
}
