using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Keyboard;

/// <summary>Tells whether the left Shift key is held. Only that one reverses the direction in which keys move the focus.</summary>
public sealed class LeftShift
{
    private bool _isDown;

    public LeftShift(InputElement area)
    {
        area.AddHandler(InputElement.KeyDownEvent, (_, e) => _isDown |= e.Key == Key.LeftShift, RoutingStrategies.Tunnel, handledEventsToo: true);
        area.AddHandler(InputElement.KeyUpEvent, (_, e) => _isDown &= e.Key != Key.LeftShift, RoutingStrategies.Tunnel, handledEventsToo: true);
    }

    /// <summary>Looks at the modifiers of this key, too: when Shift is released in another window, no event comes here.</summary>
    public bool IsHeldWith(KeyEventArgs e) => _isDown &= e.KeyModifiers.HasFlag(KeyModifiers.Shift);
}
