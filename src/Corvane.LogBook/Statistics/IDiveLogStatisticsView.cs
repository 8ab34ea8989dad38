namespace Corvane.LogBook.Statistics;

/// <summary>Shows the statistics for as long as <see cref="DiveLogStatisticsController"/> knows it.</summary>
public interface IDiveLogStatisticsView
{
    /// <summary>Which statistics it shows.</summary>
    IStatisticRowsFactory Rows { get; }

    void Render(DiveLogStatisticsWindowModel model);
}
