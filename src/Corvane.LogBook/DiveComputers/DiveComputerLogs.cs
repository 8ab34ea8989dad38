using Corvane.DeviceProtocol;

namespace Corvane.LogBook.DiveComputers;

/// <summary>What is written down about connections and searches. All of it is off until support asks for it.</summary>
public sealed class DiveComputerLogs
{
    private static readonly Action<string> Nowhere = _ => { };

    private readonly BTDesktopDaemon _daemon;
    private readonly Action<string> _sessionLog;
    private readonly Lock _saving = new();

    private Action<string> _logAction = Nowhere;
    private Action<string> _connectionLog = Nowhere;
    private Action<string> _scanLog = Nowhere;
    private string? _savedTo;

    public DiveComputerLogs(BTDesktopDaemon daemon, Action<string> sessionLog)
    {
        (_daemon, _sessionLog) = (daemon, sessionLog);
        daemon.ConnectorLogged += Save;
    }

    public void EnableLoggers()
    {
        _logAction = _sessionLog;
        _connectionLog = ToTrace("DCConnection: ");
        var daemonLog = ToTrace("BTDesktopDaemon: ");
        _daemon.SetLogAction(message =>
        {
            // There are many of these, one for each device that the system remembers.
            if (!message.Contains("Bonded", StringComparison.Ordinal)) daemonLog(message);
        });
    }

    public void DisableLoggers()
    {
        _logAction = _connectionLog = _scanLog = Nowhere;
        _daemon.SetLogAction(null);
    }

    /// <summary>The second call turns it off again. Answers whether it is on.</summary>
    public bool EnableScanLogging()
    {
        _scanLog = _scanLog == Nowhere ? ToTrace("BTPersistDiscover: ") : Nowhere;
        return _scanLog != Nowhere;
    }

    /// <summary>How much the connector program writes down.</summary>
    public void SetLogLevel(int level) => _daemon.SetLogLevel(level);

    /// <summary>Writes down what the connector programs log from now on, in place of what the file holds. A second call ends the first one's.</summary>
    public void SaveToFile(string path)
    {
        lock (_saving)
        {
            File.Delete(path);
            _savedTo = path;
        }
    }

    /// <summary>A line from or about a connector program, which is written down if that was asked for. It may come from any thread.</summary>
    public void Save(string line)
    {
        lock (_saving)
        {
            if (_savedTo is null) return;
            try
            {
                File.AppendAllText(_savedTo, $"BRCLog{line}\n\n\n");
            }
            catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
            {
                // The account may have been deleted, or the disk be full.
                _savedTo = null;
                LogManager.Trace("The connector's log is no longer saved: " + ex.Message, LogManager.LOGLEVEL.ERROR);
            }
        }
    }

    internal void Log(string message) => _logAction(message);

    /// <summary>What <see cref="DeviceConnectionController"/> does.</summary>
    internal void LogConnection(string message) => _connectionLog(message);

    /// <summary>What <see cref="BluetoothPersistentDeviceDiscover"/> does.</summary>
    internal void LogSearch(string message) => _scanLog(message);

    /// <summary>As general lines: the log has no others that are not about troubles.</summary>
    private static Action<string> ToTrace(string prefix) => message => LogManager.Trace(prefix + message, LogManager.LOGLEVEL.GENERAL);
}
