using Corvane.DeviceProtocol;
using Corvane.LogBook.DiveComputers;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>
/// The connector for older dive computers that is a program of its own: commands go in as lines, and numbered lines come
/// out. A search tries classic Bluetooth and Low Energy by turns until a dive computer answers.
/// </summary>
/// <remarks>For the main thread.</remarks>
public sealed partial class PCConnector : ITransferStateMachine, IAsyncDisposable
{
    private static readonly TimeSpan BT_TIMEOUT = TimeSpan.FromSeconds(7.5);
    private static readonly TimeSpan BLE_TIMEOUT = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan FAREWELL_TIME = TimeSpan.FromSeconds(0.5);

    private readonly Func<IReadOnlyList<string>, IConnectorProcess> _start;
    private readonly Turns _starts = new();

    /// <summary>The program that is heard; none while nothing is sought or connected.</summary>
    private ProgramRun? _run;

    /// <summary>Ends with the last program that was let go.</summary>
    private Task _ended = Task.CompletedTask;

    /// <summary>Whatever was begun under another number has been given up.</summary>
    private int _attempt;

    public PCConnector() => _start = Start;

    /// <param name="start">Starts a program with these arguments, on any thread.</param>
    internal PCConnector(Func<IReadOnlyList<string>, IConnectorProcess> start) => _start = start;

    /// <summary>Each line from the program, and each to it, from any thread.</summary>
    public event Action<string>? LineLogged;

    public event Action<CommandCompleteEventArgs>? CommandComplete;
    public event Action<LinkStatusInfoEventArgs>? Info;
    public event Action<LinkStatusErrorEventArgs>? Error;
    public event Action<LegacyTransferProgress>? TransferProgress;
    public event Action? DeviceConnecting;
    public event Action? DeviceConnected;
    public event Action? DeviceDisconnected;
    public event Action? OnBuildingManifest;
    public event Action? OnDiveLogsDownloadComplete;
    public event Action<DiveLogDownloadedEventArgs>? OnDiveLogDownloadComplete;
    public event Action<DiveComputer>? OnDeviceListReceived;
    public event Action? OnFirmwareUploadComplete;

    /// <summary>The program connects the first dive computer that it finds.</summary>
    event Action<DeviceDiscoveredEvent>? IDiveComputerConnector.DeviceDiscovered
    {
        add { }
        remove { }
    }

    /// <summary>Never raised: here it is an error like others.</summary>
    event Action? IDiveComputerConnector.OnBluetoothFailedInitialization
    {
        add { }
        remove { }
    }

    /// <summary>The maker's program, or what the build puts there in its place.</summary>
    public static string ProgramPath { get; } = Path.Combine(
        FileUtil.ShippedFolder, "corvaneconnector.bundle", OperatingSystem.IsMacOS() ? "Contents/Resources/CorvaneConnectorMac" : "CorvaneConnectorPC.exe");

    /// <summary>Gives the Bluetooth ids that a search passes over, for it is for new dive computers. It is asked from any thread.</summary>
    public Func<IEnumerable<string>> FindKnown { get; init; } = () => [];

    public IReadOnlyList<LoopbusDeviceVO> DeviceList { get; private set; } = [];

    public ConnectorTransferState State { get; set; }

    public void ScanAndConnect() => _ = Search(BeginAttempt());

    public void ConnectTo(string deviceId, CONNECTION_PROTOCOL protocol) => _ = Launch(protocol, deviceId, BeginAttempt());

    public void Disconnect()
    {
        _attempt++;
        if (_run is { } run) LetGo(run, run.End());
    }

    /// <summary>Completes when the connector program has ended.</summary>
    public async ValueTask DisposeAsync()
    {
        Disconnect();
        // One may be starting.
        await _starts.Take(() => _ended);
    }

    private IConnectorProcess Start(IReadOnlyList<string> arguments)
    {
        PlatformIntegration.MacModifyToEditorExecutable(ProgramPath);
        // The arguments are those that the maker's program takes.
        return ConnectorProcess.Start(
            ProgramPath,
            arguments,
            "older-connector.json",
            line => LogManager.Trace("Connector for older dive computers: " + line, LogManager.LOGLEVEL.DEBUG),
            ("CORVANE_KNOWN_COMPUTERS", string.Join(',', FindKnown())));
    }

    private int BeginAttempt()
    {
        Disconnect();
        return _attempt;
    }

    private async Task Search(int attempt)
    {
        var protocol = Settings.BluetoothScanPriority == 0 ? CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC : CONNECTION_PROTOCOL.BLUETOOTH_LOW_ENERGY;
        while (await Launch(protocol, deviceId: null, attempt) is { } run)
        {
            var isClassic = protocol == CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC;
            await MachinePorts.MainLoop.Delay(isClassic ? BT_TIMEOUT : BLE_TIMEOUT);
            if (attempt != _attempt || run.IsConnecting) return;
            if (_run == run) LetGo(run, run.End());
            protocol = isClassic ? CONNECTION_PROTOCOL.BLUETOOTH_LOW_ENERGY : CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC;
        }
    }

    /// <summary>None when the program could not be started, or nobody wants it any more.</summary>
    private Task<ProgramRun?> Launch(CONNECTION_PROTOCOL protocol, string? deviceId, int attempt) => _starts.Take(async () =>
    {
        // Two of them would take the dive computer from each other.
        await _ended;
        if (attempt != _attempt) return null;
        List<string> arguments = ["-p", protocol == CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC ? "bluetooth" : "bluetooth_le"];
        if (deviceId is not null) arguments.AddRange("-d", deviceId);
        IConnectorProcess program;
        try
        {
            program = await Task.Run(() => _start(arguments));
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The connector program can't be started: {ex}", LogManager.LOGLEVEL.ERROR);
            if (attempt == _attempt) Error.Raise(new(LinkStatusCode.CONNECTOR_UNABLE_TO_LAUNCH, LocalizeHelper.Get("dc_bt/connector_not_started")));
            return null;
        }

        var run = new ProgramRun(program, protocol, isSearch: deviceId is null, line => LineLogged.Raise(line));
        if (attempt != _attempt)
        {
            await run.End();
            return null;
        }

        _run = run;
        _ = Task.Factory.StartNew(() => ReadLines(run), CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);
        return run;
    });

    /// <summary>What it has said before its end is heard before that.</summary>
    private void ReadLines(ProgramRun run)
    {
        try
        {
            while (run.Read() is { } line) EventProcessor.instance.QueueEvent(() => Hear(run, ProgramLine.Read(line)));
        }
        catch (IOException ex)
        {
            LogManager.Trace($"The connector program can't be heard any more: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }

        EventProcessor.instance.QueueEvent(() => HearEnd(run));
    }

    private void HearEnd(ProgramRun run)
    {
        if (_run != run) return;
        LetGo(run, run.End());
        if (!run.IsConnected) GiveUpConnecting(run, LocalizeHelper.Get("dc_bt/connection_interrupted"));
    }

    /// <summary>Its dive computer counts as gone from now on.</summary>
    /// <param name="end">Ends with the program.</param>
    private void LetGo(ProgramRun run, Task end)
    {
        (_run, _ended) = (null, end);
        LoseCommands();
        if (run.IsConnected) DeviceDisconnected.Raise();
    }

    /// <summary>A search goes on, in which another dive computer may answer, or the same one the next time.</summary>
    private void GiveUpConnecting(ProgramRun run, string text)
    {
        if (!run.IsSearch) Fail(LinkStatusCode.CONNECT_ERROR, text);
        else if (run.IsConnecting) ScanAndConnect();
    }

    /// <summary>Ends whatever is going on, and tells why.</summary>
    private void Fail(int code, string text)
    {
        LogManager.Trace($"Got an error from the DC! {code} {text}", LogManager.LOGLEVEL.ERROR);
        Error.Raise(new(code, text));
        _attempt++;
        if (_run is { } run) LetGo(run, run.IsConnected ? SayFarewell(run) : run.End());
    }

    private static async Task SayFarewell(ProgramRun run)
    {
        run.Write(ConnectorCommand.GracefulExit(ConnectorCommand.GATEWAY_DEVICE_ID));
        await MachinePorts.MainLoop.Delay(FAREWELL_TIME);
        await run.End();
    }
}
