/*
 * Turns the state of the Bluetooth search and connection into an icon that a timer redraws every
 * half second. Init connects it to both sources and starts the timer; leaving the visual tree
 * stops the timer and removes the handlers. Between ticks, device events only raise a counter,
 * which Blink uses up one by one.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Threading;
using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;
using Material.Icons;
using Material.Icons.Avalonia;

namespace Corvane.App.DiveComputers;

/// <summary>Shows that the application looks for dive computers, blinking while some are heard, or that one is connected.</summary>
public sealed class BluetoothDeviceDiscovererScanningWidget : MaterialIcon
{
    /// <summary>
    /// Caps the blinking that is left after the last notice: 10 ticks of half a second, about 5
    /// seconds, however many came before.
    /// </summary>
    private const int MAX_DEVICE_NOTICES = 10;
    private static readonly TimeSpan BLINKER_TIME_CHANGE_FREQUENCY = TimeSpan.FromSeconds(0.5);

    private readonly DispatcherTimer _timer = new() { Interval = BLINKER_TIME_CHANGE_FREQUENCY };
    private BluetoothPersistentDeviceDiscover? _discovered;
    private DeviceConnectionController? _connections;
    private int _deviceUpdateNotices;

    public BluetoothDeviceDiscovererScanningWidget() => _timer.Tick += (_, _) => Blink();

    /// <summary>
    /// Lets the icon take the theme of MaterialIcon, as styles are otherwise looked up by the
    /// derived type.
    /// </summary>
    protected override Type StyleKeyOverride => typeof(MaterialIcon);

    public void Init(BluetoothPersistentDeviceDiscover discovered, DeviceConnectionController connections)
    {
        (_discovered, _connections) = (discovered, connections);
        discovered.OnDeviceUpdated += CountNotice;
        discovered.OnDeviceRemoved += CountNotice;
        // Only now may the timer run, because Blink needs both fields set.
        _timer.Start();
        Blink();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _timer.Stop();
        if (_discovered is null) return;
        _discovered.OnDeviceUpdated -= CountNotice;
        _discovered.OnDeviceRemoved -= CountNotice;
    }

    private void CountNotice(object? sender, DiscoveredDevice device) => _deviceUpdateNotices = Math.Min(_deviceUpdateNotices + 1, MAX_DEVICE_NOTICES);

    private void Blink()
    {
        var (isConnected, isScanning) = (_connections!.IsADeviceConnected, _discovered!.IsScanning);
        IsVisible = isConnected || isScanning;
        Kind = isConnected ? MaterialIconKind.BluetoothConnect : MaterialIconKind.BluetoothAudio;
        this[!ForegroundProperty] = this.GetResourceObservable(isConnected ? "AccentBrush" : "QuietTextBrush").ToBinding();
        ToolTip.SetTip(this, LocalizeHelper.Get(isConnected ? "dc_bt/connected" : "dc_bt/searching_for_dc"));
        if (!isScanning) _deviceUpdateNotices = 0;
        // Each tick with a notice left swaps 1 and 0.4; without one the icon returns to full
        // opacity. A single notice thus dims it for one tick.
        Opacity = _deviceUpdateNotices > 0 && Opacity == 1 ? 0.4 : 1;
        _deviceUpdateNotices = Math.Max(0, _deviceUpdateNotices - 1);
    }
}
