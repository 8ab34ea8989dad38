/*
 * Stands in MachinePorts.Usage until the application installs another implementation. Each method
 * has an empty body, so a call stores nothing, sends nothing and cannot fail, and callers can
 * report usage without first checking for null.
 */
namespace Corvane.Foundation;

/// <summary>Takes note of nothing.</summary>
internal sealed class IndifferentUsage : IUsage
{
    public void TrackActiveWindow(TrackableWindows trackableWindow)
    {
    }

    public void RegisterUserEvent(UserActions profileAction, string customValue = "")
    {
    }

    public void RegisterUserLogin(UserActions userAction, string accountName)
    {
    }

    public void RegisterBluetoothEvent(BluetoothEvents bluetoothEvent, UsedDiveComputer diveComputer, int customValue, bool isOlder = false)
    {
    }

    public void RegisterError(string errorEventName, int errorCode)
    {
    }

    public void RegisterDiveView(bool edited)
    {
    }

    public void ApplicationFocusChanged(bool hasFocus)
    {
    }

    public void LearnConsent()
    {
    }
}
