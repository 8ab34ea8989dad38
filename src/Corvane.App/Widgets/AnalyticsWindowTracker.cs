/*
 * A change of the attached property subscribes its element to PointerEntered, and each entry then
 * reports the value that the element has at that moment to MachinePorts.Usage.
 */
using Avalonia;
using Avalonia.Input;

namespace Corvane.App.Widgets;

/// <summary>
/// Tells the usage statistics which part of the log book the pointer is over: <c>w:AnalyticsWindowTracker.Window="GraphPanel"</c>.
/// </summary>
public sealed class AnalyticsWindowTracker
{
    public static readonly AttachedProperty<TrackableWindows> WindowProperty
        = AvaloniaProperty.RegisterAttached<AnalyticsWindowTracker, InputElement, TrackableWindows>("Window");

    static AnalyticsWindowTracker() => WindowProperty.Changed.AddClassHandler<InputElement>((part, _) =>
    {
        // Removed first so that a second change of the value doesn't make one entry count twice;
        // removing a handler that isn't there does nothing.
        part.PointerEntered -= Track;
        part.PointerEntered += Track;
    });

    private AnalyticsWindowTracker()
    {
    }

    public static TrackableWindows GetWindow(InputElement part) => part.GetValue(WindowProperty);

    public static void SetWindow(InputElement part, TrackableWindows window) => part.SetValue(WindowProperty, window);

    private static void Track(object? sender, PointerEventArgs e) => MachinePorts.Usage.TrackActiveWindow(GetWindow((InputElement)sender!));
}
