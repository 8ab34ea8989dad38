namespace Corvane.App.Phone;

/// <summary>Tells how the diver wants to hold the phone: 1 is upright, 3 and 4 are turned to the left and to the right.</summary>
public sealed class MobileDeviceRotationManager : IDisposable
{
    private Action<int>? _onOrientationChange;

    public MobileDeviceRotationManager() => Settings.deviceOrientationChanged += DeviceOrientationChanged;

    public static bool IsValuePortrait(int orientation) => orientation is not (3 or 4);

    /// <summary>The listener hears of the present orientation at once.</summary>
    public void AddOrientationListener(Action<int> listener)
    {
        _onOrientationChange += listener;
        listener(Settings.MobileDeviceOrientation);
    }

    public void Dispose() => Settings.deviceOrientationChanged -= DeviceOrientationChanged;

    private void DeviceOrientationChanged(int orientation) => _onOrientationChange.Raise(orientation);
}
