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

    /// <summary>A release outside the window is not heard, but the next key tells of it.</summary>
    public bool IsHeldWith(KeyEventArgs e) => _isDown &= e.KeyModifiers.HasFlag(KeyModifiers.Shift);
}
