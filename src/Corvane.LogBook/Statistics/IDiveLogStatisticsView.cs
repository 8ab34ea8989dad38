namespace Corvane.LogBook.Statistics;

/// <summary>A view of the statistics. <see cref="DiveLogStatisticsController"/> keeps it up to date while it is in use.</summary>
public interface IDiveLogStatisticsView
{
    /// <summary>Which statistics it shows.</summary>
    IStatisticRowsFactory Rows { get; }

    void Render(DiveLogStatisticsWindowModel model);
}
