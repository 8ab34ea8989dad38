using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;

namespace Corvane.App.DiveTable;

/// <summary>Examples for the search box, each in plain words with the filter below them.</summary>
internal sealed class FilterExamplesMenu : MenuFlyout
{
    /// <summary>The width at which a text is wrapped, so that the menu fits into the narrowest window.</summary>
    private const double LongestLine = 320;

    public FilterExamplesMenu(Action<string> choose)
    {
        Placement = PlacementMode.BottomEdgeAlignedRight;
        foreach (var example in FilterExample.All)
        {
            var words = new TextBlock { [!TextBlock.TextProperty] = Term.Binding(example.Words), TextWrapping = TextWrapping.Wrap, MaxWidth = LongestLine };
            var filter = new TextBlock { Text = example.Filter, Classes = { "quiet", "small" }, TextWrapping = TextWrapping.Wrap, MaxWidth = LongestLine };
            var item = new MenuItem { Header = new StackPanel { Children = { words, filter } } };
            item.Click += (_, _) => choose(example.Filter);
            Items.Add(item);
        }
    }
}
