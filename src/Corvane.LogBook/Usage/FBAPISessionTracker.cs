using System.Globalization;

namespace Corvane.LogBook.Usage;

/// <summary>
/// Gives all events of one sitting the same id. A diver who comes back after more than ten minutes begins another sitting.
/// </summary>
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
