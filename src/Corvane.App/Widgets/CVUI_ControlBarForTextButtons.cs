/*
 * Builds its toggle buttons from the controller's overlays when it is loaded, and binds them to
 * the overlays, so a menu that closes by itself also releases its button.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Interactivity;

namespace Corvane.App.Widgets;

/// <summary>A bar with a button for each menu of an overlay controller, named like it.</summary>
public sealed class CVUI_ControlBarForTextButtons : StackPanel
{
    public static readonly StyledProperty<CVUI_OverlayController?> MenusProperty =
        AvaloniaProperty.Register<CVUI_ControlBarForTextButtons, CVUI_OverlayController?>(nameof(Menus));

    [ResolveByName]
    public CVUI_OverlayController? Menus
    {
        get => GetValue(MenusProperty);
        set => SetValue(MenusProperty, value);
    }

    protected override void OnLoaded(RoutedEventArgs e)
    {
        base.OnLoaded(e);
        // Loaded comes again when the bar is put back into a window; the buttons are made once.
        if (Children.Count > 0) return;
        foreach (var overlay in Menus?.Overlays ?? [])
        {
            // Otherwise a press on the button would count as beside the open menu, which would
            // close and swallow the press.
            overlay.Exceptions.Add(this);
            Children.Add(new ToggleButton
            {
                Classes = { "navigation" },
                [!ContentControl.ContentProperty] = overlay[!HeaderedContentControl.HeaderProperty],
                [!!ToggleButton.IsCheckedProperty] = overlay[!!CVUI_MenuOverlay.IsOpenProperty],
            });
        }
    }
}
