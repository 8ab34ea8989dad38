using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.DiveDetails;

/// <summary>Groups of different heights in as many equal columns as there is room for; each group goes into the column that is shortest so far.</summary>
public sealed class ColumnsPanel : Panel
{
    public double ColumnWidth { get; set; } = 240;
    public double ColumnSpacing { get; set; }
    public double RowSpacing { get; set; }

    protected override Size MeasureOverride(Size availableSize)
    {
        var width = double.IsFinite(availableSize.Width) ? availableSize.Width : ColumnWidth;
        return new Size(width, Place(width, (child, place) => child.Measure(new Size(place.Width, double.PositiveInfinity))));
    }

    protected override Size ArrangeOverride(Size finalSize)
    {
        Place(finalSize.Width, (child, place) => child.Arrange(place.WithHeight(child.DesiredSize.Height)));
        return finalSize;
    }

    /// <summary>Finds the place of each group, and answers the height of the tallest column.</summary>
    private double Place(double width, Action<Control, Rect> place)
    {
        var columns = Math.Max(1, (int)((width + ColumnSpacing) / (ColumnWidth + ColumnSpacing)));
        var columnWidth = (width - ColumnSpacing * (columns - 1)) / columns;
        var heights = new double[columns];
        foreach (var child in Children)
        {
            var column = Array.IndexOf(heights, heights.Min());
            place(child, new Rect(column * (columnWidth + ColumnSpacing), heights[column], columnWidth, 0));
            heights[column] += child.DesiredSize.Height + RowSpacing;
        }

        return Math.Max(0, heights.Max() - RowSpacing);
    }
}
