using Corvane.LogBook.Browsing;
using Dock.Model.Avalonia;
using Dock.Model.Avalonia.Controls;
using Dock.Model.Controls;
using Dock.Model.Core;
using Orientation = Dock.Model.Core.Orientation;

namespace Corvane.App.Shell;

/// <summary>
/// Translates arrangements into the model of the Dock library, which moves the panels, and back. Panels stay in the window and
/// can't be closed.
/// </summary>
public sealed class PanelDocking : Factory, IDockOperationObserver
{
    /// <summary>Dock is about to move a panel.</summary>
    public event Action? Moving;

    /// <summary>Dock has moved a panel.</summary>
    public event Action? Moved;

    /// <summary>None, so that Dock doesn't lay out a copy of the panels to preview a move.</summary>
    public override IFactory? CreatePreviewFactory() => null;

    public IRootDock Lay(PanelArrangement arrangement)
    {
        var parts = Make(arrangement);
        // Dock can put a panel beside all others only if the outermost part is a split.
        if (parts is not IProportionalDock) parts = new ProportionalDock { VisibleDockables = CreateList(parts) };
        var root = new RootDock { VisibleDockables = CreateList(parts), ActiveDockable = parts, FloatingWindowHostMode = DockFloatingWindowHostMode.Managed };
        InitLayout(root);
        return root;
    }

    public static PanelArrangement Read(IDockable part) => part switch
    {
        IToolDock place => new() { Share = place.Proportion, Tabs = [.. place.VisibleDockables!.Select(panel => panel.Id)], InFront = place.ActiveDockable?.Id },
        IDock split => new()
        {
            Share = split.Proportion,
            Split = split is IProportionalDock { Orientation: Orientation.Vertical } ? PanelSplit.OneAboveTheOther : PanelSplit.SideBySide,
            Parts = [.. split.VisibleDockables!.Where(inner => inner is not ISplitter).Select(Read)],
        },
        _ => new(),
    };

    public IDockOperationScope BeginDockOperation(IDockable source, IDockable target, DockOperation operation)
    {
        Moving.Raise();
        return new Move(this);
    }

    private IDockable Make(PanelArrangement part)
    {
        if (part.Parts is { } parts)
        {
            return new ProportionalDock
            {
                Proportion = part.Share,
                Orientation = part.Split == PanelSplit.OneAboveTheOther ? Orientation.Vertical : Orientation.Horizontal,
                VisibleDockables = CreateList([.. parts.SelectMany((inner, i) => i == 0 ? new[] { Make(inner) } : [new ProportionalDockSplitter(), Make(inner)])]),
            };
        }

        var panels = CreateList([.. part.Tabs!.Select(key => (IDockable)new Tool { Id = key, CanClose = false, CanFloat = false, CanPin = false })]);
        return new ToolDock { Proportion = part.Share, VisibleDockables = panels, ActiveDockable = panels.First(panel => panel.Id == part.InFront) };
    }

    private sealed class Move(PanelDocking docking) : IDockOperationScope
    {
        public void Complete() => docking.Moved.Raise();

        public void Dispose()
        {
        }
    }
}
