/*
 * Sends the connector program one command at a time and turns its numbered lines into events.
 * SendCommand puts the command into _current and starts Watch. Hear offers each line without
 * progress to HearOfLink, then to HearOfCommand, and an error that neither claims goes to Fail,
 * which gives up the connection. Complete empties _current, reports the result and, while the
 * queue runs, sends the next command. If the request for a device list goes unanswered,
 * AskForValues reads single values instead, and List announces the dive computer either way.
 */
using System.Text;
using Corvane.DeviceProtocol;
using static Corvane.Foundation.LinkStatusCode;

namespace Corvane.LogBook.LegacyComputers;

/// <content>What goes into the program, and what its lines mean.</content>
public sealed partial class PCConnector
{
    /// <summary>So long the program may say nothing about a value, and about anything else.</summary>
    private static readonly TimeSpan TimeForValue = TimeSpan.FromSeconds(12);
    private static readonly TimeSpan TimeForMore = TimeSpan.FromSeconds(30);

    private readonly List<ConnectorCommand> _queue = [];

    /// <summary>The command that the connector program has to answer.</summary>
    private ConnectorCommand? _current;
    private bool _isQueueRunning;

    /// <summary>A dive computer without a device list, while it is asked for its values one by one.</summary>
    private DiveComputer? _unlisted;

    /// <summary>A command that can't be sent ends at once, as a failure.</summary>
    public void SendCommand(ConnectorCommand command)
    {
        // The goodbye doesn't become _current, so the command under way keeps its place, and
        // nothing waits for an answer to this one.
        if (command == ConnectorCommand.GracefulExit(command.DeviceId))
        {
            // The dive computer hangs up on it, whatever else it was asked.
            _run?.Write(command);
            return;
        }

        // Set before the check, because Complete(false) below needs a command to report.
        _current = command;
        // Commands go in as lines, so a break inside one would make two of it.
        if (_run is { IsConnected: true } run && !command.ToString().AsSpan().ContainsAny('\r', '\n'))
        {
            run.Write(command);
            _ = Watch(run, command);
        }
        else
        {
            LogManager.Trace($"The dive computer can't be asked: {command}", LogManager.LOGLEVEL.ERROR);
            Complete(false);
        }
    }

    /// <summary>
    /// Nothing is sent until BeginUploadCommandQueue. One that is added while the queue runs still
    /// gets its turn, after those before it.
    /// </summary>
    public void QueueCommand(ConnectorCommand command) => _queue.Add(command);

    public void BeginUploadCommandQueue()
    {
        // Starting again during a run would replace the command that still awaits its answer. An
        // empty queue ends at once with OnDiveLogsDownloadComplete.
        if (!_isQueueRunning) ExecuteNextQueueCommand();
    }

    /// <summary>
    /// Turns hex pairs into characters and drops the zeros that fill up the end: 41 42 43 00 gives
    /// ABC.
    /// </summary>
    private static string ReadText(string pairs) => Encoding.Latin1.GetString(Convert.FromHexString(DcMessageParser.RemoveAllDashesAndBlankSpace(pairs))).TrimEnd('\0');

    private void ExecuteNextQueueCommand()
    {
        _isQueueRunning = _queue.Count > 0;
        if (_isQueueRunning)
        {
            var next = _queue[0];
            // Taken out before it is sent, for SendCommand may fail at once and come back here
            // through Complete.
            _queue.RemoveAt(0);
            SendCommand(next);
        }
        else
        {
            OnDiveLogsDownloadComplete.Raise();
        }
    }

    private void Complete(bool succeeded, string response = "")
    {
        if (_current is not { } command) return;
        // Emptied before the event, so that a handler may send a command of its own and a second
        // call for the same answer does nothing.
        _current = null;
        CommandComplete.Raise(new(command, succeeded, response));
        if (_isQueueRunning) ExecuteNextQueueCommand();
    }

    private void LoseCommands()
    {
        // The queue goes first. Complete(false) then reports the one command under way, and a
        // running queue finds nothing more to send and ends with OnDiveLogsDownloadComplete.
        _queue.Clear();
        _unlisted = null;
        Complete(false);
    }

    private async Task Watch(ProgramRun run, ConnectorCommand command)
    {
        var patience = command is RDBICommand or WDBICommand ? TimeForValue : TimeForMore;
        var asked = MachinePorts.Clock.GetTimestamp();
        // The time counts from the last line heard, if that came after the command. With 30
        // seconds of patience and a line at second 20, the check at second 30 waits 20 more, so a
        // slow transfer that keeps reporting goes on.
        while (patience - MachinePorts.Clock.GetElapsedTime(Math.Max(asked, run.LastHeard)) is var rest && rest > TimeSpan.Zero)
        {
            await MachinePorts.MainLoop.Delay(rest);
            // Compared by reference, as an equal command sent later has a watch of its own.
            if (!ReferenceEquals(_current, command)) return;
        }

        // SilentSince keeps what LastHeard was at the previous timeout. If both are equal, no line
        // has come since then. In a queue, a timeout after some new line costs one log, and the
        // next one without any line ends the connection.
        var wasSilent = run.SilentSince == run.LastHeard;
        run.SilentSince = run.LastHeard;
        // One that said nothing about the last log either would let the diver wait for each of the others.
        if (_isQueueRunning && wasSilent) LetGo(run, run.End());
        else GiveUpWaiting();
    }

    /// <summary>Ends the wait for the rest of an answer.</summary>
    private void GiveUpWaiting()
    {
        // This has to come first: _current is then an RDBICommand, which further down would count
        // as one failed value and leave the dive computer without a list.
        if (_unlisted is not null) Fail(DEVICELIST_ERROR, LocalizeHelper.Get("dc_bt/timeout_exceeded"));
        else if (_current is { Command: ConnectorCommand.CommandType.DEVICELIST }) AskForValues();
        else if (_isQueueRunning || _current is RDBICommand or WDBICommand) Complete(false);
        else if (_current is not null) Fail(_current is DownloadCommand ? SEND_ERROR : RECEIVE_TIMEOUT, LocalizeHelper.Get("dc_bt/timeout_exceeded"));
    }

    /// <summary>Takes a code and a text as if the program had written them, for support. Answers false while none runs.</summary>
    public bool StandardHandler(int code, string text)
    {
        // The line has its full effect: the code for a disconnected dive computer really lets the
        // program go.
        if (_run is not { } run) return false;
        Hear(run, new(code, text));
        return true;
    }

    private void Hear(ProgramRun run, ProgramLine line)
    {
        // Lines are queued from the reading thread, so some may arrive after their program was let
        // go.
        if (_run != run) return;
        run.LastHeard = MachinePorts.Clock.GetTimestamp();
        if (line.Progress is var (complete, total))
        {
            TransferProgress.Raise(new(line.Code == SENDING ? TransferDirection.Send : TransferDirection.Receive, complete, total));
            return;
        }

        if (line.Text.Length > 0) Info.Raise(new(line.Code, $"{line.Text} [{(run.ProtocolName == DiveComputer.CLASSIC_PROTOCOL_NAME ? "Classic" : "LE")}]"));
        // The order matters, since a claimed error doesn't reach Fail. That is how a queue
        // survives one bad log.
        if (!HearOfLink(run, line) && !HearOfCommand(run, line) && IsError(line.Code)) Fail(line.Code, line.Text);
    }

    private static bool IsError(int code) => code
        is COMMAND_FORMAT_ERROR or NO_IRDA_ADAPTER or NO_BLUETOOTH_RADIO or CONNECT_ERROR or CONNECT_TIMEOUT_ERROR or ALREADY_CONNECTED or SCAN_FOUND_NO_DEVICES_ERROR or SCAN_ERROR
        or RECEIVE_ERROR or RECEIVE_FILE_WRITE_ERROR or RECEIVE_CHECKSUM_ERROR or RECEIVE_TIMEOUT
        or SEND_ERROR or SEND_BEGIN_ERROR or SEND_SIZE_ERROR or SEND_CRC_ERROR or SEND_FILE_READ_ERROR or SEND_FILE_VERSION_ERROR
        or DEVICELIST_ERROR or UDS_ERROR or UDS_NEG_RES_ERROR;

    /// <summary>Answers whether the line was about the link.</summary>
    private bool HearOfLink(ProgramRun run, ProgramLine line)
    {
        switch (line.Code)
        {
            case CONNECTING or FOUND_DEVICE:
                // Keeps Search from changing to the other protocol when its delay is over.
                run.IsConnecting = true;
                DeviceConnecting.Raise();
                return true;
            case CONNECT_DETAILS:
                run.BluetoothID = line.LastBracket;
                return true;
            // A repeated line isn't claimed, so DeviceConnected is raised once for each run.
            case CONNECTED_CORVANE or CONNECTED_LOOPBUS when !run.IsConnected:
                run.IsConnecting = run.IsConnected = true;
                DeviceConnected.Raise();
                return true;
            case SCAN_FOUND_NO_DEVICES_ERROR when run.IsSearch:
                // The other kind of Bluetooth has its turn soon.
                return true;
            case CONNECT_TIMEOUT_ERROR when !run.IsConnected:
            case DIVE_COMPUTER_DISCONNECTED:
                // Let go first, so that what GiveUpConnecting starts or reports no longer finds
                // this run in _run.
                LetGo(run, run.End());
                if (!run.IsConnected) GiveUpConnecting(run, line.Text);
                return true;
            default:
                return false;
        }
    }

    /// <summary>Answers whether the line was about the present command. A late one about another is none.</summary>
    private bool HearOfCommand(ProgramRun run, ProgramLine line)
    {
        switch (line.Code)
        {
            case RESPONSE_TIMEOUT_ERROR:
            // Must stand before the case for a plain RDBICommand, which would fail just the one
            // value. Here a refused value ends the whole attempt.
            case RDBI_ERROR or RDBI_NEG_RES_ERROR when _unlisted is not null:
                GiveUpWaiting();
                return true;
            case DEVICELIST_RESULT when _current is { Command: ConnectorCommand.CommandType.DEVICELIST }:
                List(run, new(line.Text));
                return true;
            // List empties _current, so this still matches only when no line named the handset.
            case DEVICELIST_END when _current is { Command: ConnectorCommand.CommandType.DEVICELIST }:
                Fail(DEVICELIST_ERROR, "Could not retrive device list.");
                return true;
            case RECEIVE_COMPLETE when _current is UploadCommand upload:
                TakeFile(upload.FilePath, upload.MemAddress);
                return true;
            case RECEIVE_COMPLETE when _current is UploadCompressedCommand upload:
                TakeFile(upload.FilePath, upload.MemAddress);
                return true;
            // Outside a queue these codes fall through to IsError and end the connection.
            case RECEIVE_ERROR or RECEIVE_FILE_WRITE_ERROR or RECEIVE_CHECKSUM_ERROR or RECEIVE_TIMEOUT when _isQueueRunning:
                // The next log may be better.
                Complete(false);
                return true;
            case SEND_COMPLETE when _current is DownloadCommand:
                OnFirmwareUploadComplete.Raise();
                Complete(true);
                return true;
            case RDBI_RESPONSE when _current is RDBICommand read:
                TakeValue(run, read.DataID, line.Text.Split(']')[0].Replace(" ", "", StringComparison.Ordinal));
                return true;
            case WDBI_RESPONSE when _current is WDBICommand:
            case UDS_RESPONSE when _current is UDSCommand:
                Complete(true);
                return true;
            case RDBI_ERROR or RDBI_NEG_RES_ERROR when _current is RDBICommand:
            case WDBI_ERROR or WDBI_NEG_RES_ERROR when _current is WDBICommand:
                Complete(false);
                return true;
            default:
                return false;
        }
    }

    private void TakeFile(string path, uint address)
    {
        // The file is announced before Complete, which may send the next command or, after the
        // last file, raise OnDiveLogsDownloadComplete.
        if (_isQueueRunning) OnDiveLogDownloadComplete.Raise(DiveLogDownloadedEventArgs.OfDive(path, address));
        else if (State is ConnectorTransferState.BuildManifest or ConnectorTransferState.DiagnosticsManifestTransfer) OnBuildingManifest.Raise();
        else if (State == ConnectorTransferState.LegacyLogTransfer) OnDiveLogDownloadComplete.Raise(new(path, DiveLogDownloadedEventArgs.LEGACY_LOG_FORMAT));
        Complete(true);
    }

    /// <summary>Other devices on the bus have other numbers.</summary>
    private void List(ProgramRun run, DiveComputer device)
    {
        if (device.Id != ConnectorCommand.HANDSET_DEVICE_ID) return;
        (device.BluetoothID, device.BluetoothProtocol) = (run.BluetoothID, run.ProtocolName);
        (_current, _unlisted, DeviceList) = (null, null, [device]);
        // Takes the place of CommandComplete, for _current was emptied without Complete.
        OnDeviceListReceived.Raise(device);
    }

    /// <summary>What it doesn't tell is that of the model which is known to have no device list.</summary>
    private void AskForValues()
    {
        _unlisted = new DiveComputer
        {
            Id = ConnectorCommand.HANDSET_DEVICE_ID,
            Description = "Quillet",
            SerialNumber = "12345678",
            SoftwareVersion = "v44 Loopbus ISC",
            HardwareType = "08-08",
            FirmwareLanguage = "xx",
            FirmwareDownloadSupported = true,
            FirmwareMemAddress = 0x8000000,
            LogUploadSupported = true,
        };
        SendCommand(ConnectorCommand.ReadSerialNumber(ConnectorCommand.GATEWAY_DEVICE_ID));
    }

    private void TakeValue(ProgramRun run, int identifier, string value)
    {
        // Without _unlisted somebody else asked for the value and gets it as hex digits.
        if (_unlisted is not { } device)
        {
            Complete(true, value);
            return;
        }

        // Each answer asks for the next value: 0x8010, then 0x8050, then 0x8011, which ends in the
        // default case. These reads raise no CommandComplete when they succeed.
        switch (identifier)
        {
            case 0x8010:
                device.SerialNumber = ReadText(value);
                SendCommand(ConnectorCommand.RDBI(0x8050, ConnectorCommand.GATEWAY_DEVICE_ID));
                break;
            case 0x8050:
                device.HardwareType = value;
                SendCommand(ConnectorCommand.RDBI(0x8011, ConnectorCommand.GATEWAY_DEVICE_ID));
                break;
            default:
                device.SoftwareVersion = ReadText(value);
                List(run, new(device.ToString()));
                break;
        }
    }
}
