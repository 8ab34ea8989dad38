using System.Collections.Concurrent;

namespace Corvane.DeviceProtocol;

/// <summary>
/// The lines spoken with the connector program. It runs from the first command on, and a command that finds it gone
/// starts it anew. Events come on the main thread, and so do answers to what was asked there, in the order of their lines.
/// </summary>
public sealed partial class BTDesktopDaemon : IAsyncDisposable
{
    public const string WinConsoleName = "CVC_Console";
    public const string MacConsoleName = "CVC_Mac_Console";

    private const int CONNECT_TIMEOUT_MS = 35_000;

    /// <summary>A cancelled attempt to connect ends after this time, even if the connector doesn't answer.</summary>
    private static readonly TimeSpan TimeToGiveUp = TimeSpan.FromSeconds(5);

    /// <summary>What a busy computer may need to start a program.</summary>
    private static readonly TimeSpan TimeToStart = TimeSpan.FromSeconds(10);

    private readonly Action<string> _daemonError;
    private readonly ConnectorRunner _connector;
    private readonly Replies _replies = new();

    /// <summary>The devices that the connector holds, as its last line has it, each with the number of the command that connected it.</summary>
    private readonly ConcurrentDictionary<string, int> _connected = new();

    /// <summary>The devices about which the diver is asked. Nothing that is said to them takes too long meanwhile.</summary>
    private readonly ConcurrentDictionary<string, bool> _asked = new();
    private bool _isScanning;
    private Action<string>? _logAction;

    /// <param name="daemonError">Hears why a command could not be given to the connector.</param>
    public BTDesktopDaemon(Action<string> daemonError)
        : this(daemonError, null)
    {
    }

    internal BTDesktopDaemon(Action<string> daemonError, Func<IConnectorProcess>? start)
    {
        _daemonError = daemonError;
        start ??= () => ConnectorProcess.Start(CVC_ConsolePath, ["-j"], "connector.json", HearLog);
        _connector = new(() => AppIsClosingDoNotReopen ? throw new InvalidOperationException("The application is closing.") : start());
        _connector.LineArrived += Hear;
        _connector.Ended += GiveUp;
    }

    public event EventHandler<DiscoveredDevice>? OnDeviceDiscovered;
    public event EventHandler<DiscoveredDevice>? OnDeviceRemoved;
    public event EventHandler<DiscoveredDevice>? OnDeviceUpdated;

    /// <summary>The connector's scan has ended, by itself or with the connector.</summary>
    public event EventHandler<ScanFinishedEventArgs>? OnScanFinished;

    /// <summary>With the device's id. When the connector ends, it comes for every device.</summary>
    public event EventHandler<string>? DeviceDisconnected;

    /// <summary>With the id of the device that has sent something. This one comes from any thread, for there are many of them.</summary>
    public event EventHandler<string>? OnFrameReady;

    /// <summary>To be answered with a <see cref="PinCommand"/>, or with a <see cref="DisconnectCommand"/> to give up.</summary>
    public event EventHandler<PinCommand>? PairingPinRequested;

    /// <summary>With the device's id. What was asked about it needs no answer any more.</summary>
    public event EventHandler<string>? PairingPinSettled;

    /// <summary>What the connector writes beside its answers, one line after the other, from any thread.</summary>
    public event Action<string>? ConnectorLogged;

    public static string CVC_ConsolePath { get; } = Path.Combine(
        FileUtil.ShippedFolder,
        OperatingSystem.IsMacOS() ? $"{MacConsoleName}.bundle/Contents/MacOS/{MacConsoleName}" : $"cvc/{WinConsoleName}.exe");

    /// <summary>Once the application quits, nobody starts a connector any more.</summary>
    public static bool AppIsClosingDoNotReopen { get; set; }

    public bool ProcessIsRunning => _connector.IsRunning;

    public void SetLogAction(Action<string>? logAction) => _logAction = logAction;

    public void SetLogLevel(int level) => SendCommand(new LogLeveLCommand { CommandName = Command.SET_LOG_LEVEL, Level = level });

    /// <summary>False as soon as the connector has told of the device's end, which need not have been heard yet.</summary>
    public bool IsConnected(string deviceId) => _connected.ContainsKey(deviceId);

    /// <summary>Tells one link to a device from the next; none when the device isn't connected.</summary>
    internal int? GetLinkNumber(string deviceId) => _connected.TryGetValue(deviceId, out var number) ? number : null;

    /// <summary>Returns at once, from any thread.</summary>
    /// <returns>The number by which <see cref="ExpectResponse"/> finds the answer.</returns>
    public int SendCommand(Command command)
    {
        command.ReceiptNumber = Random.Shared.Next(int.MinValue, int.MaxValue);
        var line = command.ToJson();
        Log("SendCommand", command.GetType().Name + line);
        if (command is PinCommand or DisconnectCommand) GoOn(((DeviceCommand)command).DeviceID);
        if (command is DisconnectCommand end)
            foreach (var attempt in FindReplies(end.DeviceID).Where(reply => reply.Command is ConnectCommand or PairCommand)) attempt.CountAnew(TimeToGiveUp);
        _ = Write(line, _replies.Get(command.ReceiptNumber, command));
        return command.ReceiptNumber;
    }

    /// <summary>Ends when the answer comes, when none can come any more, or after the time-out. Failures are results too.</summary>
    /// <remarks>Whoever waits outside the main thread continues on the thread that hears the connector, and must not block it.</remarks>
    /// <param name="timeout">Milliseconds.</param>
    public async Task<T> ExpectResponse<T>(int timeout, int receiptNumber)
        where T : class, IDeviceResponse, new()
    {
        var heard = _connector.LinesHeard;
        var patience = TimeSpan.FromMilliseconds(Math.Max(timeout, 0));
        var reply = _replies.Get(receiptNumber);
        var waiting = reply.Wait(heard == 0 && patience < TimeToStart ? TimeToStart : patience);
        RestWhileAsked(reply);
        var answer = await waiting;
        _replies.Remove(receiptNumber);
        if (answer.ErrorCode == DeviceResponseCodes.TIMED_OUT && _connector.LinesHeard == heard) _ = GiveUpIfHung(heard);
        if (answer.Line is not { } line) return Fail(answer.ErrorCode, answer.ErrorMessage);
        try
        {
            return ReadPayload<T>(line);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The connector gave an unreadable answer: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            return Fail(-99, "Exception parsing response: " + ex.Message);
        }

        static T Fail(int code, string? message) => new() { ErrorCode = code, ErrorMessage = message };
    }

    /// <summary>Sends a command and waits for its answer.</summary>
    public Task<T> Ask<T>(Command command, int timeout)
        where T : class, IDeviceResponse, new()
        => ExpectResponse<T>(timeout, SendCommand(command));

    /// <param name="connectionKind">One of <see cref="ConnectionKinds"/>.</param>
    public async Task<ConnectionResult> Connect(string deviceId, int connectionKind)
    {
        var receipt = SendCommand(new ConnectCommand { CommandName = Command.CONNECT, DeviceID = deviceId, ConnectionKind = connectionKind });
        var connection = await ExpectResponse<ConnectionResult>(CONNECT_TIMEOUT_MS, receipt);
        if (connection.ErrorCode == DeviceResponseCodes.TIMED_OUT) _ = DropLateLink(deviceId, receipt);
        return connection;
    }

    /// <summary>Ends the connection with a device, or the attempt to make one, which then fails.</summary>
    public void DropLink(string deviceId) => SendCommand(new DisconnectCommand { CommandName = Command.DISCONNECT, DeviceID = deviceId });

    /// <summary>The connector gets a second to let go of its devices.</summary>
    public ValueTask DisposeAsync()
    {
        AppIsClosingDoNotReopen = true;
        return _connector.DisposeAsync();
    }

    /// <summary>Ends a connection that comes about after its attempt was given up.</summary>
    private async Task DropLateLink(string deviceId, int receipt)
    {
        DropLink(deviceId);
        var late = await ExpectResponse<ConnectionResult>(CONNECT_TIMEOUT_MS, receipt);
        if (late.Success) DropLink(deviceId);
    }
}
