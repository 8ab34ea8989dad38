using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What is written down about connections and searches. All of it is off until support asks for it.</summary>
public sealed class DiveComputerLogs(BTDesktopDaemon daemon, Action<string> sessionLog)
{
    private static readonly Action<string> Nowhere = _ => { };

    private Action<string> _logAction = Nowhere;
    private bool _scanLogEnabled;

    public void EnableLoggers()
    {
        _logAction = sessionLog;
        DeviceConnectionController.Logger = ToTrace("DCConnection: ");
        var daemonLog = ToTrace("BTDesktopDaemon: ");
        daemon.SetLogAction(message =>
        {
            // There are many of these, one for each device that the system remembers.
            if (!message.Contains("Bonded", StringComparison.Ordinal)) daemonLog(message);
        });
    }

    public void DisableLoggers()
    {
        _logAction = DeviceConnectionController.Logger = BluetoothPersistentDeviceDiscover.Logger = Nowhere;
        _scanLogEnabled = false;
        daemon.SetLogAction(null);
    }

    /// <summary>The second call turns it off again.</summary>
    public void EnableScanLogging()
    {
        _scanLogEnabled = !_scanLogEnabled;
        BluetoothPersistentDeviceDiscover.Logger = _scanLogEnabled ? ToTrace("BTPersistDiscover: ") : Nowhere;
    }

    /// <summary>Of the connector program.</summary>
    public void SetLogLevel(int level) => daemon.SetLogLevel(level);

    internal void Log(string message) => _logAction(message);

    private static Action<string> ToTrace(string prefix) => message => LogManager.Trace(prefix + message, LogManager.LOGLEVEL.DEBUG);
}
