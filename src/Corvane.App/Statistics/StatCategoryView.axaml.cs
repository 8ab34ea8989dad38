using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Statistics;

/// <summary>The figures of one group of dives below its name. A click on the name folds them up.</summary>
public sealed partial class StatCategoryView : UserControl
{
    public StatCategoryView() => InitializeComponent();

    protected override void OnDataContextChanged(EventArgs e)
    {
        base.OnDataContextChanged(e);
        if (DataContext is not StatisticsColumnData data) return;
        while (Figures.Children.Count < data.Cells.Count) Figures.Children.Add(new LabelValueWidget { Classes = { "row" } });
        foreach (var (figure, (label, value)) in Figures.Children.Cast<LabelValueWidget>().Zip(data.Labels.Zip(data.Cells)))
            (figure.Label, figure.Value) = (label, value);
    }
}
