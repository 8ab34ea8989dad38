using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>The menus over a part of a screen. At most one is open.</summary>
public sealed class CVUI_OverlayController : Panel
{
    /// <summary>A menu is about to be shown. Its contents need to be brought up to date only now.</summary>
    public event Action? Opening;

    public IEnumerable<CVUI_MenuOverlay> Overlays => Children.OfType<CVUI_MenuOverlay>();

    public bool HasOverlayOpen() => Overlays.Any(overlay => overlay.IsOpen);

    public void CloseAllOverlays() => CloseOthers(null);

    /// <summary>Closes the other menus, and tells whether one of them was open.</summary>
    internal bool MakeWayFor(CVUI_MenuOverlay opening)
    {
        Opening.Raise();
        return CloseOthers(opening);
    }

    private bool CloseOthers(CVUI_MenuOverlay? opening)
    {
        var others = Overlays.Where(overlay => overlay.IsOpen && overlay != opening).ToList();
        foreach (var overlay in others) overlay.IsOpen = false;
        return others.Count > 0;
    }
}
