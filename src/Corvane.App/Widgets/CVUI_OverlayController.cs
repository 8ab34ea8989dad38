using Avalonia.Controls;

namespace Corvane.App.Widgets;

/// <summary>The menus over a part of a screen. At most one is open.</summary>
public sealed class CVUI_OverlayController : Panel
{
    /// <summary>One of the menus is about to be seen: what it shows need not be up to date before.</summary>
    public event Action? Opening;

    public IEnumerable<CVUI_MenuOverlay> Overlays => Children.OfType<CVUI_MenuOverlay>();

    public bool HasOverlayOpen() => Overlays.Any(overlay => overlay.IsOpen);

    public void CloseAllOverlays() => CloseOthers(null);

    /// <summary>Tells whether it takes the place of another one.</summary>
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
