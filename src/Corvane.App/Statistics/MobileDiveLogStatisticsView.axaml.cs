/*
 * Shows one block for each column that StatisticsColumnData makes from the model. Each render
 * first hands the model to the callback, with which StatisticsPanel updates its count of dives,
 * and then replaces all blocks.
 */
using Avalonia.Controls;
using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>The statistics one group below the other, for a narrow place.</summary>
public sealed partial class MobileDiveLogStatisticsView : UserControl, IDiveLogStatisticsView
{
    private readonly Action<DiveLogStatisticsWindowModel> _rendered;

    public MobileDiveLogStatisticsView(Action<DiveLogStatisticsWindowModel> rendered)
    {
        _rendered = rendered;
        InitializeComponent();
    }

    public IStatisticRowsFactory Rows { get; } = new MobileStatisticRowsFactory();

    public void Render(DiveLogStatisticsWindowModel model)
    {
        _rendered(model);
        Blocks.ItemsSource = StatisticsColumnData.Of(model);
    }
}
