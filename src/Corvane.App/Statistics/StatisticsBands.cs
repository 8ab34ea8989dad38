using Avalonia;
using Avalonia.Controls;
using Avalonia.Media;

namespace Corvane.App.Statistics;

/// <summary>Gives every other line of the table a background, which leads the eye across.</summary>
public sealed class StatisticsBands : Control
{
    public override void Render(DrawingContext context)
    {
        base.Render(context);
        if (!this.TryFindResource("PanelBrush", ActualThemeVariant, out var brush)) return;
        for (var top = StatisticsColumn.LineHeight; top + StatisticsColumn.LineHeight <= Bounds.Height; top += 2 * StatisticsColumn.LineHeight)
            context.FillRectangle((IBrush)brush!, new Rect(0, top, Bounds.Width, StatisticsColumn.LineHeight), cornerRadius: 4);
    }
}
