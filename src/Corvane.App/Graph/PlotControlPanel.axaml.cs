/*
 * Turns clicks into the key presses that the plot already handles, so buttons and keys zoom by the
 * same path. The modifiers are noted when the pointer is released, just before the click, and
 * Press uses them up. While attached, the panel also follows the preference for its position.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Layout;
using Corvane.LogBook.Graph;
using OxyKey = OxyPlot.OxyKey;

namespace Corvane.App.Graph;

/// <summary>Buttons that zoom the plot, in the corner that the diver chose for them.</summary>
public partial class PlotControlPanel : UserControl
{
    /// <summary>
    /// A click doesn't carry modifiers, so they wait here between release and click. Press clears
    /// them, or a later click from the keyboard would inherit them.
    /// </summary>
    private KeyModifiers _modifiers;

    public PlotControlPanel()
    {
        InitializeComponent();
        // With Control held the buttons zoom in small steps, as the keys do.
        AddHandler(PointerReleasedEvent, (_, e) => _modifiers = e.KeyModifiers, RoutingStrategies.Tunnel);
        Reset.Click += (_, _) => Press(OxyKey.Home);
        ZoomIn.Click += (_, _) => Press(OxyKey.Add);
        ZoomOut.Click += (_, _) => Press(OxyKey.Subtract);
    }

    [ResolveByName]
    public PlotRenderInterface? Plot { get; set; }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        GraphPreferences.GraphPreferencesChanged += UpdatePlotPanelPosition;
        // The preference may have changed while nobody listened, so it is read at once.
        UpdatePlotPanelPosition();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        GraphPreferences.GraphPreferencesChanged -= UpdatePlotPanelPosition;
    }

    private void Press(OxyKey key)
    {
        Plot!.HandleKeyDown(key, _modifiers);
        _modifiers = KeyModifiers.None;
    }

    private void UpdatePlotPanelPosition()
    {
        var position = (GraphPanelPositionPreference)GraphPreferences.GetPlotPanelPositionPreference();
        IsVisible = position != GraphPanelPositionPreference.None;
        // Everything but Left goes right, None included, where the panel is hidden anyway.
        HorizontalAlignment = position == GraphPanelPositionPreference.Left ? HorizontalAlignment.Left : HorizontalAlignment.Right;
    }
}
