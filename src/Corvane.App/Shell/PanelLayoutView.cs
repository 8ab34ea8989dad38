using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Templates;
using Avalonia.LogicalTree;
using Avalonia.Metadata;
using Avalonia.VisualTree;
using Corvane.LogBook.Browsing;
using Dock.Avalonia.Controls;
using Dock.Model.Controls;
using Dock.Model.Core;

namespace Corvane.App.Shell;

/// <summary>
/// The panels of the log book where the diver has put them. Dock follows the mouse and finds out what a move changes;
/// what is seen is made anew from that.
/// </summary>
public sealed partial class PanelLayoutView : Decorator
{
    private readonly PanelDocking _docking = new();
    private readonly Decorator _place = new();
    private readonly DockControl _dock;

    public PanelLayoutView()
    {
        Child = _dock = new DockControl { Template = new FuncControlTemplate<DockControl>((_, parts) => new Panel
        {
            Children = { _place, new ManagedWindowLayer { Name = "PART_ManagedWindowLayer" }.RegisterInNameScope(parts) },
        }) };
        _docking.Moving += TellDock;
        _docking.Moved += () => MachinePorts.MainLoop.Post(() => Arrangement = PanelDocking.Read(_dock.Layout!));
    }

    [Content]
    public List<LogBookPanel> Panels { get; } = [];

    /// <summary>Whatever is set, each panel stands in it.</summary>
    public PanelArrangement Arrangement
    {
        get
        {
            TellDock();
            return PanelDocking.Read(_dock.Layout!).Complete(Keys)!;
        }
        set
        {
            if (value.Complete(Keys) is not { } whole) return;
            var focused = TopLevel.GetTopLevel(this)?.FocusManager?.GetFocusedElement() as Control;
            foreach (var tabs in Places) tabs.LetGo();
            var layout = _docking.Lay(whole);
            _dock.Layout = layout;
            _place.Child = Make(layout.VisibleDockables![0]);
            if (focused is null || !Panels.Any(panel => panel.IsLogicalAncestorOf(focused))) return;
            UpdateLayout();
            focused.Focus();
        }
    }

    private IEnumerable<string> Keys => Panels.Select(panel => panel.Key);

    private IEnumerable<PanelTabs> Places => _place.GetLogicalDescendants().OfType<PanelTabs>();

    /// <summary>Shows the panel with this part of it, if it stands behind others.</summary>
    public void BringToFront(Control part)
    {
        var panel = Panels.First(panel => panel.IsLogicalAncestorOf(part));
        _ = Places.Any(tabs => tabs.BringToFront(panel));
    }

    private Control Make(IDockable part) => part is IToolDock place
        ? new PanelTabs(place, key => Panels.First(panel => panel.Key == key))
        : new PanelSplitGrid((IProportionalDock)part, Make);

    private void TellDock()
    {
        foreach (var split in _place.GetLogicalDescendants().OfType<PanelSplitGrid>()) split.TellShares();
        foreach (var tabs in Places) tabs.TellInFront();
    }
}
