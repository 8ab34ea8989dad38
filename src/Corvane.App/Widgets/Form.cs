using Avalonia;
using Avalonia.Automation.Peers;
using Avalonia.Automation.Provider;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.VisualTree;

namespace Corvane.App.Widgets;

/// <summary>
/// A group of fields with a button that sends them: <c>w:Form.SubmitButton="{Binding #SignIn}"</c>. The first field
/// begins with the focus, and Enter in a field presses the button.
/// </summary>
public static class Form
{
    public static readonly AttachedProperty<Button?> SubmitButtonProperty =
        AvaloniaProperty.RegisterAttached<Control, Button?>("SubmitButton", typeof(Form));

    static Form() => SubmitButtonProperty.Changed.AddClassHandler<Control>((form, change) =>
    {
        if (change.OldValue is not null) return;
        form.Loaded += (_, _) => FindFirst(form)?.Focus();
        form.KeyDown += Submit;
    });

    public static Button? GetSubmitButton(Control form) => form.GetValue(SubmitButtonProperty);

    public static void SetSubmitButton(Control form, Button? value) => form.SetValue(SubmitButtonProperty, value);

    /// <summary>The first field to fill in; where there is none, the button is all that is left to press.</summary>
    private static Control? FindFirst(Control form)
        => form.GetVisualDescendants().OfType<TextBox>().FirstOrDefault(field => field is { IsEffectivelyVisible: true, IsEffectivelyEnabled: true, IsReadOnly: false })
            ?? (Control?)GetSubmitButton(form);

    private static void Submit(object? sender, KeyEventArgs e)
    {
        if (e is not { Key: Key.Enter, Handled: false, Source: not Button }) return;
        if (GetSubmitButton((Control)sender!) is not { IsEffectivelyEnabled: true } button) return;
        e.Handled = true;
        (ControlAutomationPeer.CreatePeerForElement(button) as IInvokeProvider)?.Invoke();
    }
}
