using Avalonia;
using Avalonia.Automation.Peers;
using Avalonia.Automation.Provider;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.VisualTree;

namespace Corvane.App.Widgets;

/// <summary>
/// A group of fields with a button that sends them: <c>w:Form.SubmitButton="{Binding #SignIn}"</c>. The first field
/// begins with the focus and its text marked, and Enter in a field or on a switch presses the button.
/// </summary>
public static class Form
{
    public static readonly AttachedProperty<Button?> SubmitButtonProperty =
        AvaloniaProperty.RegisterAttached<Control, Button?>("SubmitButton", typeof(Form));

    static Form() => SubmitButtonProperty.Changed.AddClassHandler<Control>((form, change) =>
    {
        if (change.OldValue is not null) return;
        form.Loaded += Begin;
        form.KeyDown += Submit;
        // A switch would take Enter for itself: the box just ticked would lose its tick.
        form.AddHandler(InputElement.KeyDownEvent, SubmitFromSwitch, RoutingStrategies.Tunnel);
    });

    public static Button? GetSubmitButton(Control form) => form.GetValue(SubmitButtonProperty);

    public static void SetSubmitButton(Control form, Button? value) => form.SetValue(SubmitButtonProperty, value);

    /// <summary>Only once: a form that is moved to another place in the window is loaded again, while the diver is somewhere in it.</summary>
    private static void Begin(object? sender, RoutedEventArgs e)
    {
        var form = (Control)sender!;
        form.Loaded -= Begin;
        var first = FindFirst(form);
        first?.Focus();
        (first as TextBox)?.SelectAll();
    }

    /// <summary>The first field that can be filled in, or the button if there is none.</summary>
    private static Control? FindFirst(Control form)
        => form.GetVisualDescendants().OfType<TextBox>().FirstOrDefault(field => field is { IsEffectivelyVisible: true, IsEffectivelyEnabled: true, IsReadOnly: false })
            ?? (Control?)GetSubmitButton(form);

    private static void Submit(object? sender, KeyEventArgs e)
    {
        if (e is { Key: Key.Enter, Handled: false, Source: not Button }) Press((Control)sender!, e);
    }

    private static void SubmitFromSwitch(object? sender, KeyEventArgs e)
    {
        if (e is { Key: Key.Enter, Source: ToggleButton }) Press((Control)sender!, e);
    }

    private static void Press(Control form, KeyEventArgs e)
    {
        if (GetSubmitButton(form) is not { IsEffectivelyEnabled: true } button) return;
        e.Handled = true;
        (ControlAutomationPeer.CreatePeerForElement(button) as IInvokeProvider)?.Invoke();
    }
}
