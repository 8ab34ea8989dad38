using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>The statistics as a table: their names stay at the left, the groups of dives run sideways.</summary>
public sealed partial class DesktopDiveLogStatisticsView : UserControl, IDiveLogStatisticsView
{
    private readonly Action<DiveLogStatisticsWindowModel> _rendered;
    private string _category = "";

    public DesktopDiveLogStatisticsView(Action<DiveLogStatisticsWindowModel> rendered)
    {
        _rendered = rendered;
        InitializeComponent();
        Groups.KeyDown += ScrollSideways;
    }

    public IStatisticRowsFactory Rows { get; } = new DesktopStatisticRowsFactory();

    public void Render(DiveLogStatisticsWindowModel model)
    {
        _rendered(model);
        Names.Show(LocalizeHelper.Get("dive_stats/statistic"), [.. model.StatisticsRowModels.Select(row => row.StatisticName)]);
        Columns.ItemsSource = StatisticsColumnData.Of(model);
        if (model.CategoryModel.CategoryModeName != _category) Groups.Offset = default;
        _category = model.CategoryModel.CategoryModeName;
    }

    private void ScrollSideways(object? sender, KeyEventArgs e)
    {
        double? target = e.Key switch
        {
            Key.Left => Groups.Offset.X - 130,
            Key.Right => Groups.Offset.X + 130,
            Key.Home => 0,
            Key.End => Groups.Extent.Width,
            _ => null,
        };
        if (target is null) return;
        e.Handled = true;
        Groups.Offset = new Vector(Math.Clamp(target.Value, 0, Groups.ScrollBarMaximum.X), 0);
    }
}
