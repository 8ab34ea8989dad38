using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Keyboard;

/// <summary>The left Shift key turns a move of the keyboard around; the right one does not.</summary>
public sealed class LeftShift
{
    private bool _isDown;

    public LeftShift(InputElement area)
    {
        area.AddHandler(InputElement.KeyDownEvent, (_, e) => _isDown |= e.Key == Key.LeftShift, RoutingStrategies.Tunnel, handledEventsToo: true);
        area.AddHandler(InputElement.KeyUpEvent, (_, e) => _isDown &= e.Key != Key.LeftShift, RoutingStrategies.Tunnel, handledEventsToo: true);
    }

    /// <summary>When Shift is released in another window, no event comes here, but the modifiers of the next key show it.</summary>
    public bool IsHeldWith(KeyEventArgs e) => _isDown &= e.KeyModifiers.HasFlag(KeyModifiers.Shift);
}
