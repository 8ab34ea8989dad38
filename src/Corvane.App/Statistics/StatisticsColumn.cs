using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Corvane.App.Widgets;

namespace Corvane.App.Statistics;

/// <summary>A column of the table of statistics: a heading and a line for each statistic, all of them equally high in every column.</summary>
public sealed class StatisticsColumn : Panel
{
    public const double LineHeight = 24;

    private readonly List<TextBlock> _lines = [];

    /// <param name="heading">Shown as it stands.</param>
    /// <param name="cells">Display texts.</param>
    public void Show(string heading, IReadOnlyList<string> cells)
    {
        while (_lines.Count <= cells.Count) AddLine();
        _lines[0].Text = heading;
        for (var i = 0; i < cells.Count; i++) RichText.SetText(_lines[i + 1], cells[i]);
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
            Margin = new Thickness(12, _lines.Count * LineHeight, 12, 0),
            Height = LineHeight,
            Padding = new Thickness(0, 4, 0, 0),
            VerticalAlignment = VerticalAlignment.Top,
            TextTrimming = TextTrimming.CharacterEllipsis,
        };
        if (_lines.Count == 0) line.Classes.Add("quiet");
        // Only a text that is cut has more to say.
        line[!ToolTip.TipProperty] = line[!TextBlock.TextProperty];
        ToolTip.AddToolTipOpeningHandler(line, (_, e) => e.Cancel = !line.TextLayout.TextLines.Any(text => text.HasCollapsed));
        _lines.Add(line);
        Children.Add(line);
    }
}
