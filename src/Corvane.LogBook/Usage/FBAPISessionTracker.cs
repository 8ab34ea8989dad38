using System.Globalization;

namespace Corvane.LogBook.Usage;

/// <summary>Events belong together when they happen in one sitting. Who comes back after ten minutes begins another.</summary>
internal sealed class FBAPISessionTracker
{
    private static readonly TimeSpan NewSessionThreshold = TimeSpan.FromMinutes(10);
    private long? _focusLost;

    public string SessionID { get; private set; } = NewSession();

    public void ApplicationFocusChanged(bool hasFocus)
    {
        if (!hasFocus) _focusLost = MachinePorts.Clock.GetTimestamp();
        else if (_focusLost is { } lost && MachinePorts.Clock.GetElapsedTime(lost) > NewSessionThreshold) SessionID = NewSession();
    }

    private static string NewSession()
        => string.Create(CultureInfo.InvariantCulture, $"{Settings.DeviceUniqueIdentifier}_{MachinePorts.Clock.GetLocalNow().Ticks}");
}
