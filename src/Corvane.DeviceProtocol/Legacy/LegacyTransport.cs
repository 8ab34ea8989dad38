using System.Globalization;

namespace Corvane.DeviceProtocol.Mobile;

/// <summary>
/// Carries out what an older dive computer is asked over its Bluetooth link, one command after the other, and tells of it in
/// numbered lines. It lives on the main thread.
/// </summary>
public sealed partial class LegacyTransport : IDiveComputerTransport
{
    private const int Farewell = 0x9020;

    private readonly IBluetoothConnection _connection;
    private readonly Turns _turns = new();

    /// <summary>None while no dive computer is connected.</summary>
    private LegacyDataLink? _link;

    /// <summary>The dive computer was bidden farewell: what now fails was given up.</summary>
    private bool _isLeaving;
    private bool _isQueueRunning;

    public LegacyTransport(IBluetoothConnection connection)
    {
        _connection = connection;
        connection.DeviceConnected += () => (_link, _isLeaving) = (new(connection), false);
        connection.DeviceDisconnected += () =>
        {
            _link = null;
            CommandQueueCommands.Clear();
        };
    }

    public event Action<CommandCompleteEventArgs>? CommandComplete;
    public event Action<LinkStatusInfoEventArgs>? LinkStatusInfo;
    public event Action<LinkStatusErrorEventArgs>? LinkStatusError;
    public event Action<LegacyTransferProgress>? TransferProgress;
    public event Action<DiveComputer>? DeviceListReceived;
    public event Action? OnBuildingManifest;
    public event Action<DiveLogDownloadedEventArgs>? OnDiveLogDownloadComplete;
    public event Action? OnDiveLogsDownloadComplete;
    public event Action? OnFirmwareUploadComplete;

    public IReadOnlyList<LoopbusDeviceVO> GetDeviceList { get; private set; } = [];

    public ConnectorTransferState TransportStateState { get; set; }

    public List<ConnectorCommand> CommandQueueCommands { get; } = [];

    public void SendCommand(ConnectorCommand command)
    {
        var purpose = TransportStateState;
        _ = command is WDBICommand { DataID: Farewell } ? Run(command, purpose) : _turns.Take(() => Run(command, purpose));
    }

    public void BeginUploadCommandQueue()
    {
        if (!_isQueueRunning) _ = RunQueue();
    }

    public Task Settle() => _turns.Take(() => Task.CompletedTask);

    private static byte[] ReadBytes(string byteList)
        => [.. byteList.Split(' ').Select(digits => byte.Parse(digits, NumberStyles.HexNumber, CultureInfo.InvariantCulture))];

    private async Task RunQueue()
    {
        _isQueueRunning = true;
        while (CommandQueueCommands is [var command, ..])
        {
            CommandQueueCommands.RemoveAt(0);
            await _turns.Take(() => Run(command, purpose: null));
        }

        _isQueueRunning = false;
        OnDiveLogsDownloadComplete.Raise();
    }

    /// <param name="purpose">None for an upload of the queue.</param>
    private async Task Run(ConnectorCommand command, ConnectorTransferState? purpose)
    {
        var end = new Outcome(false, null);
        try
        {
            if (_link is { } link) end = await Obey(command, link, purpose);
        }
        catch (Exception ex)
        {
            // What the diver has written may be in the command, so it isn't repeated.
            LogManager.Trace($"{command.Command} can't be sent: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            end = new(false, "55,Command format not recognized.");
        }

        if (end.StatusLine is { } line && (end.Succeeded || !_isLeaving))
        {
            if (end.Succeeded || purpose is null) Tell(line);
            else LinkStatusError.Raise(new(line));
        }

        if (!end.Succeeded || command.Command != ConnectorCommand.CommandType.DEVICELIST) CommandComplete.Raise(new(command, end.Succeeded, end.Response));
    }

    private Task<Outcome> Obey(ConnectorCommand command, LegacyDataLink link, ConnectorTransferState? purpose)
    {
        var requests = new LoopbusTransport(link, command.DeviceId);
        return command switch
        {
            RDBICommand read => Read(read, requests),
            WDBICommand write => Write(write, requests),
            UDSCommand request => Send(request, requests),
            UploadCommand upload => Upload(new(upload.MemAddress, upload.MemSize, upload.FilePath, 0), requests, purpose),
            UploadCompressedCommand upload => Upload(new(upload.MemAddress, upload.MemSize, upload.FilePath, upload.Format), requests, purpose),
            DownloadCommand download => Download(download, requests),
            _ => ListDevices(requests, link),
        };
    }

    private async Task<Outcome> Read(RDBICommand command, LoopbusTransport requests)
    {
        Tell("520,RDBI message sent.");
        var reply = await requests.SendRDBIAsync(command.DataID);
        if (reply.Response is not { DataRecords: var data }) return new(false, "525,RDBI message error.");
        var text = BitConverter.ToString(data);
        return new(true, "521," + text, text);
    }

    private async Task<Outcome> Write(WDBICommand command, LoopbusTransport requests)
    {
        var data = ReadBytes(command.ByteList);
        Tell("510,WDBI message sent.");
        if (command.DataID == Farewell)
        {
            // The dive computer doesn't answer: it ends the link.
            _isLeaving = true;
            return new((await requests.SendWDBIWithoutResponseAsync(command.DataID, data)).Success, null);
        }

        var reply = await requests.SendWDBIAsync(command.DataID, data);
        return reply.Response is null ? new(false, "515,WDBI message error.") : new(true, "511,WDBI returned successfully.");
    }

    private async Task<Outcome> Send(UDSCommand command, LoopbusTransport requests)
    {
        var request = ReadBytes(command.ByteList);
        Tell("500,UDS message sent.");
        var reply = await requests.SendRequestAsync(request);
        return reply.Response is { } answer ? new(true, "501," + BitConverter.ToString(answer)) : new(false, "505,UDS message error.");
    }

    private void Tell(string statusLine) => LinkStatusInfo.Raise(new(statusLine));

    /// <summary>How a command has ended.</summary>
    /// <param name="StatusLine">The last one about it, if there is something to say.</param>
    private sealed record Outcome(bool Succeeded, string? StatusLine, string Response = "");
}
