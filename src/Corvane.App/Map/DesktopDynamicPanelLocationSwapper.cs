using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;
using Corvane.App.Keyboard;

namespace Corvane.App.Map;

/// <summary>
/// Puts the large map into the place of the details. Its button, Escape and a click elsewhere in the window bring the details
/// back; the map is made when it is first asked for.
/// </summary>
public sealed class DesktopDynamicPanelLocationSwapper(Panel place, Func<DiveLogLocationPanelController> makeMap)
{
    private readonly List<Control> _hidden = [];
    private TopLevel? _window;
    private FocusBefore? _focusedBefore;

    /// <summary>The map has been closed, and the details are back in its place.</summary>
    public event Action? Closed;

    /// <summary>None before the map is first opened.</summary>
    public DiveLogLocationPanelController? LocationPanel { get; private set; }

    public bool IsOpen { get; private set; }

    /// <summary>The panel whose contents give way to the map. When it is replaced, an open map moves to the new one.</summary>
    public Panel Place
    {
        get;
        set
        {
            var wasOpen = IsOpen;
            SwapFromLocationPanel();
            field = value;
            if (wasOpen) SwapToLocationPanel();
        }
    } = place;

    public DiveLogLocationPanelController SwapToLocationPanel()
    {
        if (LocationPanel is null)
        {
            LocationPanel = makeMap();
            LocationPanel.BackAsked += SwapFromLocationPanel;
        }

        if (IsOpen) return LocationPanel;
        IsOpen = true;
        _window = TopLevel.GetTopLevel(Place);
        _focusedBefore = new(_window);
        _hidden.AddRange(Place.Children.Where(child => child.IsVisible));
        foreach (var control in _hidden) control.IsVisible = false;
        Place.Children.Add(LocationPanel);
        _window?.AddHandler(InputElement.PointerPressedEvent, CloseIfClickOutside, RoutingStrategies.Tunnel);
        // A control can take the keyboard only after it has been laid out.
        Place.UpdateLayout();
        LocationPanel.Map.Surface.Focus();
        return LocationPanel;
    }

    public void SwapFromLocationPanel()
    {
        if (!IsOpen) return;
        IsOpen = false;
        var hadFocus = LocationPanel!.IsKeyboardFocusWithin;
        _window?.RemoveHandler(InputElement.PointerPressedEvent, CloseIfClickOutside);
        Place.Children.Remove(LocationPanel);
        foreach (var control in _hidden) control.IsVisible = true;
        _hidden.Clear();
        if (hadFocus) _focusedBefore?.Return();
        Closed.Raise();
    }

    /// <summary>Closes the map and its menus. The diver is asked whether to save what they have typed there.</summary>
    public void Close()
    {
        LocationPanel?.CloseAllMenus();
        SwapFromLocationPanel();
    }

    /// <summary>A press on a menu or a dialog doesn't close the map, nor does dragging a splitter to make room for it.</summary>
    private void CloseIfClickOutside(object? sender, PointerPressedEventArgs e)
    {
        if (e.Source is not Visual pressed || new Rect(Place.Bounds.Size).Contains(e.GetPosition(Place))) return;
        if (pressed.GetSelfAndVisualAncestors().Any(above => above is Thumb or OverlayPopupHost or DialogHost)) return;
        Close();
    }
}
