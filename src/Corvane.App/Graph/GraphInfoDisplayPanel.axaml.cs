using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;

namespace Corvane.App.Graph;

/// <summary>
/// Lists the values at one moment of the dive. At the ends of a selected stretch it also has a button that shows the whole dive
/// again.
/// </summary>
public partial class GraphInfoDisplayPanel : UserControl
{
    private const double HeightOfLine = 20;
    private const double HeightOfRest = 40;

    public GraphInfoDisplayPanel() => InitializeComponent();

    public GraphInfoPanel? Panel { get; private set; }

    /// <summary>Lines that don't fit below one another stand in further columns.</summary>
    public void Show(GraphInfoPanel? panel, double height)
    {
        Panel = panel;
        IsVisible = panel is { Lines.Count: > 0 };
        if (!IsVisible) return;
        var columns = (int)Math.Ceiling(panel!.Lines.Count / Math.Max(1, Math.Floor((height - HeightOfRest) / HeightOfLine)));
        var texts = panel.Lines.Chunk((panel.Lines.Count + columns - 1) / columns)
            .SelectMany(lines => new[] { string.Join('\n', lines.Select(line => line.Title)), string.Join('\n', lines.Select(line => line.Value)) })
            .ToList();
        while (Columns.Children.Count < texts.Count) Columns.Children.AddRange([new TextBlock(), new TextBlock { Classes = { "values" } }]);
        for (var i = 0; i < Columns.Children.Count; i++)
        {
            Columns.Children[i].IsVisible = i < texts.Count;
            RichText.SetText((TextBlock)Columns.Children[i], texts.ElementAtOrDefault(i));
        }
    }

    public void OfferReset(Action reset)
    {
        Reset.IsVisible = true;
        Reset.Click += (_, _) => reset();
    }
}
