using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>Dives in groups, a column each. The first column has all of them.</summary>
/// <param name="ColumnHeaders">The first is a term; the others are texts as they are shown, be they the diver's own.</param>
public sealed record CategoryModel(
    string CategoryModeName, IReadOnlyList<string> ColumnHeaders, IReadOnlyList<IReadOnlyList<DiveLog>> DiveLogsByCategory);
