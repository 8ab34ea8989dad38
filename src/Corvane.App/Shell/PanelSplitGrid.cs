using Avalonia;
using Avalonia.Controls;
using Dock.Model.Controls;
using Dock.Model.Core;
using GridResizeDirection = Avalonia.Controls.GridResizeDirection;
using Orientation = Dock.Model.Core.Orientation;

namespace Corvane.App.Shell;

/// <summary>Places for panels side by side or one above the other, with a splitter between each two.</summary>
public sealed class PanelSplitGrid : Grid
{
    /// <summary>The least size of all parts together. None can be made smaller than an equal share of it.</summary>
    private static readonly Size LeastSize = new(480, 240);

    private readonly List<(IDockable Part, DefinitionBase Definition)> _parts = [];

    /// <param name="make">Makes the control for a part.</param>
    public PanelSplitGrid(IProportionalDock split, Func<IDockable, Control> make)
    {
        List<IDockable> parts = [.. split.VisibleDockables!.Where(part => part is not ISplitter)];
        foreach (var part in parts)
        {
            if (Children.Count > 0) Add(new GridSplitter { ResizeDirection = IsInColumns(split) ? GridResizeDirection.Columns : GridResizeDirection.Rows }, GridLength.Auto, default);
            _parts.Add((part, Add(make(part), new GridLength(part.Proportion, GridUnitType.Star), LeastSize / parts.Count)));
        }

        DefinitionBase Add(Control child, GridLength length, Size leastSize)
        {
            Children.Add(child);
            if (IsInColumns(split))
            {
                SetColumn(child, ColumnDefinitions.Count);
                ColumnDefinitions.Add(new ColumnDefinition(length) { MinWidth = leastSize.Width });
                return ColumnDefinitions[^1];
            }

            SetRow(child, RowDefinitions.Count);
            RowDefinitions.Add(new RowDefinition(length) { MinHeight = leastSize.Height });
            return RowDefinitions[^1];
        }
    }

    protected override Type StyleKeyOverride => typeof(Grid);

    /// <summary>Lets Dock know where the diver has put the splitters.</summary>
    public void TellShares()
    {
        var sizes = _parts.ConvertAll(part => part.Definition is ColumnDefinition column ? column.Width.Value : ((RowDefinition)part.Definition).Height.Value);
        foreach (var ((part, _), size) in _parts.Zip(sizes)) part.Proportion = size / sizes.Sum();
    }

    private static bool IsInColumns(IProportionalDock split) => split.Orientation == Orientation.Horizontal;
}
