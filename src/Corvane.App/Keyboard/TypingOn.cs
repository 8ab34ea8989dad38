using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Keyboard;

/// <summary>
/// Helps when a question takes the keyboard from a field in the middle of a word. What the diver goes on typing, blanks too, still
/// reaches the field, until another key or the mouse turns to the question.
/// </summary>
internal sealed class TypingOn
{
    private readonly TextBox _field;
    private readonly Func<bool> _isAsking;
    private readonly TopLevel? _window;

    public TypingOn(TextBox field, Func<bool> isAsking)
    {
        (_field, _isAsking, _window) = (field, isAsking, TopLevel.GetTopLevel(field));
        _window?.AddHandler(InputElement.KeyDownEvent, Take, RoutingStrategies.Tunnel);
        _window?.AddHandler(InputElement.PointerPressedEvent, TurnToQuestion, RoutingStrategies.Tunnel);
    }

    /// <summary>Turns keys into letters, since a dialog lets no typed text through to the field.</summary>
    private void Take(object? sender, KeyEventArgs e)
    {
        if (!_isAsking() || e.Key is Key.Tab or Key.Enter or Key.Escape or Key.Left or Key.Right)
        {
            End();
        }
        else if (e is { KeySymbol: [>= ' ', ..] letter, KeyModifiers: KeyModifiers.None or KeyModifiers.Shift })
        {
            e.Handled = true;
            _field.SetCurrentValue(TextBox.TextProperty, _field.Text + letter);
            _field.CaretIndex = _field.Text!.Length;
        }
    }

    private void TurnToQuestion(object? sender, PointerPressedEventArgs e) => End();

    private void End()
    {
        _window?.RemoveHandler(InputElement.KeyDownEvent, Take);
        _window?.RemoveHandler(InputElement.PointerPressedEvent, TurnToQuestion);
    }
}
