using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.LogBook.Statistics;

namespace Corvane.App.Statistics;

/// <summary>The statistics as a table. Their names stay at the left, while the groups of dives scroll sideways.</summary>
public sealed partial class DesktopDiveLogStatisticsView : UserControl, IDiveLogStatisticsView
{
    /// <summary>How far a key or the wheel scrolls sideways, which is the width of a column with short texts.</summary>
    private const double Step = 130;

    private readonly Action<DiveLogStatisticsWindowModel> _rendered;
    private string _category = "";

    public DesktopDiveLogStatisticsView(Action<DiveLogStatisticsWindowModel> rendered)
    {
        _rendered = rendered;
        InitializeComponent();
        Groups.KeyDown += UseKey;
        Groups.PointerWheelChanged += UseWheel;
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

    private void UseKey(object? sender, KeyEventArgs e)
    {
        if (e.Key is Key.Up or Key.Down)
        {
            e.Handled = true;
            if (e.Key == Key.Up) Lines.LineUp();
            else Lines.LineDown();
            return;
        }

        double? distance = e.Key switch
        {
            Key.Left => -Step,
            Key.Right => Step,
            Key.Home => -Groups.Extent.Width,
            Key.End => Groups.Extent.Width,
            _ => null,
        };
        if (distance is null) return;
        e.Handled = true;
        ScrollSideways(distance.Value);
    }

    /// <summary>Scrolls sideways with the wheel when all lines are in view and don't need it.</summary>
    private void UseWheel(object? sender, PointerWheelEventArgs e)
    {
        if (Lines.ScrollBarMaximum.Y > 0 || e.Delta.Y == 0) return;
        e.Handled = true;
        ScrollSideways(-e.Delta.Y * Step);
    }

    private void ScrollSideways(double distance)
        => Groups.Offset = new Vector(Math.Clamp(Groups.Offset.X + distance, 0, Groups.ScrollBarMaximum.X), 0);
}
