using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Shell;

/// <summary>A splitter between two parts of a grid that stays where the diver put it, in every window size and after a restart.</summary>
public sealed class RememberingSplitter : GridSplitter
{
    /// <summary>The preference that keeps the share of the part before the splitter.</summary>
    public string Preference { get; set; } = "";

    protected override Type StyleKeyOverride => typeof(GridSplitter);

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        if (Preferences.GetFloat(Preference) is not (> 0 and < 1 and var share)) return;
        var (before, after, size) = Parts();
        before.SetValue(size, new GridLength(share, GridUnitType.Star));
        after.SetValue(size, new GridLength(1 - share, GridUnitType.Star));
    }

    protected override void OnDragCompleted(VectorEventArgs e)
    {
        base.OnDragCompleted(e);
        Remember();
    }

    /// <summary>The arrow keys move the splitter too.</summary>
    protected override void OnKeyUp(KeyEventArgs e)
    {
        base.OnKeyUp(e);
        Remember();
    }

    private void Remember()
    {
        var (before, after, size) = Parts();
        var (sizeBefore, sizeAfter) = (before.GetValue(size).Value, after.GetValue(size).Value);
        Preferences.SetFloat(Preference, (float)(sizeBefore / (sizeBefore + sizeAfter)));
    }

    private (DefinitionBase Before, DefinitionBase After, StyledProperty<GridLength> Size) Parts()
    {
        var grid = (Grid)Parent!;
        var (row, column) = (Grid.GetRow(this), Grid.GetColumn(this));
        return ResizeDirection == GridResizeDirection.Columns
            ? (grid.ColumnDefinitions[column - 1], grid.ColumnDefinitions[column + 1], ColumnDefinition.WidthProperty)
            : (grid.RowDefinitions[row - 1], grid.RowDefinitions[row + 1], RowDefinition.HeightProperty);
    }
}
