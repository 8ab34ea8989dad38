namespace Corvane.Foundation;

/// <summary>
/// Takes note of how the application is used. Nothing of it leaves the machine unless the diver has agreed. Called on the main
/// thread.
/// </summary>
public interface IUsage
{
    /// <summary>That screen, or that part of the log book, is in view from now on.</summary>
    void TrackActiveWindow(TrackableWindows trackableWindow);

    /// <param name="customValue">Says more about the action, such as a format's name.</param>
    void RegisterUserEvent(UserActions profileAction, string customValue = "");

    void RegisterUserLogin(UserActions userAction, string accountName);

    /// <param name="customValue">The number of dives; less than 0 when that is not known.</param>
    /// <param name="isOlder">Whether it happened in one of the windows for older dive computers.</param>
    void RegisterBluetoothEvent(BluetoothEvents bluetoothEvent, UsedDiveComputer diveComputer, int customValue, bool isOlder = false);

    void RegisterError(string errorEventName, int errorCode);

    /// <param name="edited">Whether the dive was edited, and not only looked at.</param>
    void RegisterDiveView(bool edited);

    /// <summary>The window got or lost the keyboard.</summary>
    void ApplicationFocusChanged(bool hasFocus);

    /// <summary>Looks again whether the diver agrees, because that may have changed.</summary>
    void LearnConsent();
}
