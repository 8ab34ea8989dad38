namespace Corvane.LogBook.Statistics;

/// <summary>Which statistics are shown, in their order.</summary>
public interface IStatisticRowsFactory
{
    IReadOnlyList<StatisticRowModel> CreateDefaultRows(CategoryModel category);
}
