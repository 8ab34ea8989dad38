using Avalonia.Input;
using Avalonia.Interactivity;

namespace Corvane.App.Keyboard;

/// <summary>
/// Repeats the action of a held key: at once, again after half a second and then twenty times a second, on every system alike. Of
/// several held keys, the one pressed last counts.
/// </summary>
public sealed class KeyRepeat
{
    public static readonly TimeSpan DelayBeforeRepeating = TimeSpan.FromSeconds(0.5);
    public static readonly TimeSpan RepeatTime = TimeSpan.FromSeconds(0.05);

    private Key _key;
    private int _press;
    private bool _isRepeating;

    /// <summary>A key also counts as released when the <paramref name="area"/> loses the focus: its release may go to another window.</summary>
    public KeyRepeat(InputElement area)
    {
        area.AddHandler(InputElement.KeyUpEvent, (_, e) =>
        {
            if (e.Key == _key) Release();
        }, RoutingStrategies.Tunnel);
        area.PropertyChanged += (_, e) =>
        {
            if (e.Property == InputElement.IsKeyboardFocusWithinProperty && !area.IsKeyboardFocusWithin) Release();
        };
    }

    /// <summary>Runs the action now, and again while the key is held. The system's own repetitions of the key are ignored.</summary>
    public void Press(Key key, Action action)
    {
        if (key == _key) return;
        _key = key;
        var press = ++_press;
        // The action may move the focus elsewhere, which releases the key.
        action();
        _ = Repeat(action, press);
    }

    public void Release()
    {
        _key = Key.None;
        _press++;
        _isRepeating = false;
    }

    private async Task Repeat(Action action, int press)
    {
        while (true)
        {
            await MachinePorts.MainLoop.Delay(_isRepeating ? RepeatTime : DelayBeforeRepeating);
            // While the machine was busy the release may have come, too, and waits behind this.
            await MachinePorts.MainLoop.EndOfFrame();
            if (press != _press) return;
            _isRepeating = true;
            action();
        }
    }
}
