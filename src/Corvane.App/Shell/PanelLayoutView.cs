using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Controls.Templates;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Avalonia.Metadata;
using Avalonia.VisualTree;
using Corvane.App.Keyboard;
using Corvane.LogBook.Browsing;
using Dock.Avalonia.Controls;
using Dock.Model.Controls;
using Dock.Model.Core;

namespace Corvane.App.Shell;

/// <summary>
/// Shows the panels of the log book where the diver has put them. The Dock library follows the mouse and works out the new
/// arrangement, from which the controls around the panels are made anew.
/// </summary>
public sealed partial class PanelLayoutView : Decorator
{
    private readonly PanelDocking _docking = new();
    private readonly Decorator _place = new();
    private readonly DockControl _dock;

    public PanelLayoutView()
    {
        var template = new FuncControlTemplate<DockControl>((_, parts) => new Panel
        {
            Children = { _place, new ManagedWindowLayer { Name = "PART_ManagedWindowLayer" }.RegisterInNameScope(parts) },
        });
        Child = _dock = new DockControl { Template = template };
        _docking.Moving += TellDock;
        _docking.Moved += () => MachinePorts.MainLoop.Post(ShowMoved);
        AddHandler(KeyDownEvent, MoveWithKeys, RoutingStrategies.Tunnel);
        AddHandler(Thumb.DragCompletedEvent, (_, e) =>
        {
            if (e.Source is GridSplitter) KeepWithAccount();
        });
    }

    [Content]
    public List<LogBookPanel> Panels { get; } = [];

    /// <summary>Where the panels stand. Those that a new value lacks are added to it.</summary>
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
            var before = _place.Child is not null && TopLevel.GetTopLevel(this) is { } window ? new InputBefore(window) : null;
            var focused = before?.Focused;
            var focusedTab = TabOf(focused)?.Id;
            var usesKeys = focused?.Classes.Contains(":focus-visible") == true;
            foreach (var tabs in Places) tabs.LetGo();
            var layout = _docking.Lay(whole);
            _dock.Layout = layout;
            _place.Child = Make(layout.VisibleDockables![0]);
            before?.Return();
            // Each panel has a new tab. That of the panel whose tab had the keyboard gets it.
            if (focusedTab is not null) Tabs.First(tab => TabOf(tab)!.Id == focusedTab).Focus(usesKeys ? NavigationMethod.Tab : NavigationMethod.Unspecified);
        }
    }

    private IEnumerable<string> Keys => Panels.Select(panel => panel.Key);

    private IEnumerable<PanelTabs> Places => _place.GetLogicalDescendants().OfType<PanelTabs>();

    private IEnumerable<TabItem> Tabs => Places.SelectMany(tabs => tabs.Items.OfType<TabItem>());

    /// <summary>Shows the panel with this content, if it stands behind others. It can take the keyboard at once.</summary>
    public void BringToFront(Control content)
    {
        var panel = Panels.First(panel => panel.Child == content);
        if (Places.Any(tabs => tabs.BringToFront(panel))) UpdateLayout();
    }

    private static ITool? TabOf(object? control) => (control as TabItem)?.DataContext as ITool;

    private void ShowMoved()
    {
        Arrangement = PanelDocking.Read(_dock.Layout!);
        KeepWithAccount();
    }

    /// <summary>Control with an arrow key moves the panel whose tab has the keyboard to that side of all others.</summary>
    private void MoveWithKeys(object? sender, KeyEventArgs e)
    {
        if (e.KeyModifiers != KeyModifiers.Control || TabOf(e.Source) is not { } panel) return;
        var side = e.Key switch
        {
            Key.Left => DockOperation.Left,
            Key.Right => DockOperation.Right,
            Key.Up => DockOperation.Top,
            Key.Down => DockOperation.Bottom,
            _ => DockOperation.None,
        };
        e.Handled = side != DockOperation.None && _dock.DockManager.ValidateDockable(panel, _dock.Layout!.VisibleDockables![0], DragAction.Move, side, bExecute: true);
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
