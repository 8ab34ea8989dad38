using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media;
using Avalonia.Threading;

namespace Corvane.App.Start;

/// <summary>
/// Draws the window's content in the diver's text size, which Control with plus and minus changes. However large the
/// text, the layout keeps the width and height that the screens need at least.
/// </summary>
public sealed class ApplicationWatchDog : IDisposable
{
    /// <summary>The text size at which the screens have the size they were drawn in.</summary>
    private const double UsualTextSize = 0.65;

    private static readonly TimeSpan TimeToSettle = TimeSpan.FromMilliseconds(100);

    private readonly Window _window;
    private readonly Func<Size> _getLeastSize;
    private readonly ScaleTransform _scale = new();
    private readonly DispatcherTimer _resized;
    private Key _heldShortcut;

    /// <param name="getLeastSize">Answers the least size that the present layout needs.</param>
    public ApplicationWatchDog(Window window, LayoutTransformControl content, Func<Size> getLeastSize)
    {
        (_window, _getLeastSize) = (window, getLeastSize);
        content.LayoutTransform = _scale;
        _resized = new DispatcherTimer(TimeToSettle, DispatcherPriority.Normal, (_, _) => ApplyAfterResizing());
        _resized.Stop();
        window.SizeChanged += WaitUntilResized;
        window.AddHandler(InputElement.KeyDownEvent, RunShortcut, RoutingStrategies.Tunnel);
        window.AddHandler(InputElement.KeyUpEvent, ReleaseShortcut, RoutingStrategies.Tunnel);
        DPISettings.DpiChanged += ChangeScaleFactor;
        ChangeScaleFactor();
    }

    public void Dispose()
    {
        _resized.Stop();
        _window.SizeChanged -= WaitUntilResized;
        _window.RemoveHandler(InputElement.KeyDownEvent, RunShortcut);
        _window.RemoveHandler(InputElement.KeyUpEvent, ReleaseShortcut);
        DPISettings.DpiChanged -= ChangeScaleFactor;
    }

    private void ChangeScaleFactor()
    {
        // ClientSize is not yet right before the window opens.
        var size = _window.IsVisible ? _window.ClientSize : new Size(_window.Width, _window.Height);
        var least = _getLeastSize();
        var largest = Math.Min(size.Width / least.Width, size.Height / least.Height);
        _scale.ScaleX = _scale.ScaleY = Math.Min(Settings.ScreenDPIPref / UsualTextSize, Math.Max(1, largest));
    }

    private void WaitUntilResized(object? sender, SizeChangedEventArgs e)
    {
        _resized.Stop();
        _resized.Start();
    }

    private void ApplyAfterResizing()
    {
        _resized.Stop();
        DPISettings.UpdateScreenDPI();
    }

    /// <summary>A held key acts once. Control with Alt is how many keyboards type characters, so it is left alone.</summary>
    private void RunShortcut(object? sender, KeyEventArgs e)
    {
        Action? change = e.Key switch
        {
            Key.Add or Key.OemPlus => DPISettings.IncrementDPI,
            Key.Subtract or Key.OemMinus => DPISettings.DecrementDPI,
            _ => null,
        };
        if (change is null || !e.KeyModifiers.HasFlag(KeyModifiers.Control) || e.KeyModifiers.HasFlag(KeyModifiers.Alt)) return;
        e.Handled = true;
        if (_heldShortcut == e.Key) return;
        _heldShortcut = e.Key;
        // Where the window has no room for the chosen size, a smaller one is shown. The change starts from that.
        DPISettings.SetPreNormalizedScreenDPI((float)(_scale.ScaleX * UsualTextSize));
        change();
    }

    private void ReleaseShortcut(object? sender, KeyEventArgs e) => _heldShortcut = Key.None;
}
