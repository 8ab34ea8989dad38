using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.Markup.Xaml.MarkupExtensions;
using Corvane.App.Widgets;

namespace Corvane.App.Statistics;

/// <summary>A column of the table of statistics: a heading and a line for each statistic, all of them equally high in every column.</summary>
public sealed class StatisticsColumn : Panel
{
    public const double LineHeight = 24;

    private readonly List<TextBlock> _lines = [];

    /// <summary>Moves the heading so that it stays in view when the lines are scrolled.</summary>
    public TranslateTransform? HeadingShift { get; set; }

    /// <param name="heading">Plain text, which needs no escaping.</param>
    /// <param name="cells">Display texts.</param>
    public void Show(string heading, IReadOnlyList<string> cells)
    {
        while (_lines.Count <= cells.Count) AddLine();
        _lines[0].Text = heading;
        ToolTip.SetTip(_lines[0], heading);
        for (var i = 0; i < cells.Count; i++)
        {
            RichText.SetText(_lines[i + 1], cells[i]);
            ToolTip.SetTip(_lines[i + 1], DisplayText.Plain(cells[i]));
        }
    }

    protected override void OnDataContextChanged(EventArgs e)
    {
        base.OnDataContextChanged(e);
        if (DataContext is StatisticsColumnData data) Show(data.Heading, data.Cells);
    }

    private void AddLine()
    {
        var line = new TextBlock
        {
            Margin = new Thickness(0, _lines.Count * LineHeight, 0, 0),
            Height = LineHeight,
            Padding = new Thickness(12, 4, 12, 0),
            VerticalAlignment = VerticalAlignment.Top,
            TextTrimming = TextTrimming.CharacterEllipsis,
        };
        if (_lines.Count == 0)
        {
            line.Classes.Add("quiet");
            line[!TextBlock.BackgroundProperty] = new DynamicResourceExtension("WindowBrush");
            (line.RenderTransform, line.ZIndex) = (HeadingShift, 1);
        }

        // The tool tip shows the whole text, and is needed only if that is cut.
        ToolTip.AddToolTipOpeningHandler(line, (_, e) => e.Cancel = !line.TextLayout.TextLines.Any(text => text.HasCollapsed));
        _lines.Add(line);
        Children.Add(line);
    }
}
