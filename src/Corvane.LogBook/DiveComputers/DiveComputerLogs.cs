using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What is written down about connections and searches. All of it is off until support asks for it.</summary>
public sealed class DiveComputerLogs(BTDesktopDaemon daemon, Action<string> sessionLog)
{
    private static readonly Action<string> Nowhere = _ => { };

    private Action<string> _logAction = Nowhere;
    private bool _scanLogEnabled;
    private string? _savedTo;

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

    /// <summary>The second call turns it off again. Answers whether it is on.</summary>
    public bool EnableScanLogging()
    {
        _scanLogEnabled = !_scanLogEnabled;
        BluetoothPersistentDeviceDiscover.Logger = _scanLogEnabled ? ToTrace("BTPersistDiscover: ") : Nowhere;
        return _scanLogEnabled;
    }

    /// <summary>Of the connector program.</summary>
    public void SetLogLevel(int level) => daemon.SetLogLevel(level);

    /// <summary>Writes down what the connector program logs from now on, in place of what the file holds. A second call ends the first one's.</summary>
    public void SaveToFile(string path)
    {
        File.Delete(path);
        if (_savedTo is null) daemon.ConnectorLogged += Save;
        _savedTo = path;
    }

    internal void Log(string message) => _logAction(message);

    /// <summary>As general lines: the log has no others that are not about troubles.</summary>
    private static Action<string> ToTrace(string prefix) => message => LogManager.Trace(prefix + message, LogManager.LOGLEVEL.GENERAL);

    private void Save(string line)
    {
        try
        {
            File.AppendAllText(_savedTo!, $"BRCLog{line}\n\n\n");
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            // The account may have been deleted, or the disk be full.
            daemon.ConnectorLogged -= Save;
            _savedTo = null;
            LogManager.Trace("The connector's log is no longer saved: " + ex.Message, LogManager.LOGLEVEL.ERROR);
        }
    }
}
