using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.LogicalTree;
using Avalonia.Threading;
using Corvane.App.Keyboard;

namespace Corvane.App.Dialogs;

/// <summary>
/// The layer of the window that holds its dialogs. The last one opened is seen, the others wait beneath it until it
/// closes. While there is one, neither the pointer nor the keyboard reaches the rest of the window.
/// </summary>
public sealed class DialogHost : Panel
{
    private FocusBefore? _focusedBefore;
    private TopLevel? _window;

    public DialogHost()
    {
        IsVisible = false;
        KeyboardNavigation.SetTabNavigation(this, KeyboardNavigationMode.Cycle);
        this[!BackgroundProperty] = this.GetResourceObservable("DimmingBrush").ToBinding();
    }

    /// <summary>What had the keyboard when the first dialog opened, and gets it back when the last one closes.</summary>
    public Control? FocusedBefore => _focusedBefore?.Focused;

    /// <summary>Whether the diver was typing in a field when the first dialog opened, and will go on there afterwards.</summary>
    public bool IsOverText => FocusedBefore is TextBox;

    private DialogCard? Top => Children.Count > 0 ? (DialogCard)Children[^1] : null;

    public void Open(DialogCard card)
    {
        if (Top is { } covered) covered.IsVisible = false;
        else _focusedBefore = new(_window);
        Children.Add(card);
        IsVisible = true;
        GiveFocusToTop();
    }

    public void Close(DialogCard card)
    {
        Children.Remove(card);
        IsVisible = Children.Count > 0;
        if (Top is { } uncovered)
        {
            uncovered.IsVisible = true;
            GiveFocusToTop();
        }
        else
        {
            _focusedBefore?.Return();
            _focusedBefore = null;
        }
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _window = TopLevel.GetTopLevel(this);
        _window?.AddHandler(GotFocusEvent, KeepFocus, handledEventsToo: true);
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _window?.RemoveHandler(GotFocusEvent, KeepFocus);
        _window = null;
        foreach (var card in Children.OfType<DialogCard>().Reverse().ToList()) card.Dismiss();
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e is { Key: Key.Escape, Handled: false } && Top is { EscapeDismisses: true } top) top.Dismiss();
        // Keys that the dialog doesn't use must not reach the screens behind it. Only Tab goes on, because the window moves the
        // focus, and what a field is to write, because its text comes only after a key that nobody has handled.
        e.Handled |= e.Key != Key.Tab && !(e.Source is TextBox && e.KeySymbol is [>= ' ', ..]);
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        base.OnPointerPressed(e);
        // The second press of a double click was not meant for the dialog that the first one opened.
        if (e.Source == this && e.ClickCount == 1 && Top is { ClickBesideDismisses: true } top) top.Dismiss();
        e.Handled = true;
    }

    private void KeepFocus(object? sender, RoutedEventArgs e)
    {
        if (Top is not null && e.Source is ILogical focused && !this.IsLogicalAncestorOf(focused)) GiveFocusToTop();
    }

    /// <summary>Waits until a new dialog has been laid out, since its fields and buttons can take the focus only then.</summary>
    private void GiveFocusToTop() => Dispatcher.UIThread.Post(() =>
    {
        if (Top is { IsKeyboardFocusWithin: false } top) top.TakeFocus();
    }, DispatcherPriority.Input);
}
