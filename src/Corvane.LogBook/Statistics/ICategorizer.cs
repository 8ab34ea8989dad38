using Corvane.Dives;

namespace Corvane.LogBook.Statistics;

/// <summary>One way to put dives into groups.</summary>
internal interface ICategorizer
{
    CategoryModel GetCategoryModel(IReadOnlyList<DiveLog> dives, string categoryName, bool includeEmpty);
}
