/*
 * Sorts what the connector writes into events, errors and answers, and keeps the daemon's picture
 * of links, scan and PIN questions in step with it. Hear takes a line, HearEvent tries it as an
 * event, and what is left goes by its receipt number to the Reply that ExpectResponse waits on.
 * When a connector ends, GiveUp brings scan, questions, replies and links to an end in that order.
 * The dictionaries are also used by threads that send commands, so the order of marking, pausing
 * and resuming matters.
 */
using System.Text.RegularExpressions;

namespace Corvane.DeviceProtocol;

/// <content>What the connector's lines mean. They come one after the other, on a thread of their own.</content>
public sealed partial class BTDesktopDaemon
{
    /// <summary>Characters of a long line's beginning, and of its end, that are logged: blocks of firmware would fill the log.</summary>
    private const int LoggedPart = 500;

    /// <summary>
    /// Has a code and no line, which ExpectResponse turns into a failed result instead of an
    /// exception. The text is looked up anew at each use.
    /// </summary>
    private static Answer Interrupted => new(null, LinkStatusCode.CONNECT_ERROR, LocalizeHelper.Get("dc_bt/connection_interrupted"));

    private static Answer NotStarted => new(null, LinkStatusCode.CONNECTOR_UNABLE_TO_LAUNCH, LocalizeHelper.Get("dc_bt/connector_not_started"));

    private static void Queue(Action raise) => EventProcessor.instance.QueueEvent(raise);

    /// <summary>
    /// Throws when the payload is missing or null. Hear logs that, HasSucceeded takes it for a
    /// failure, and ExpectResponse returns it as error -99.
    /// </summary>
    private static T ReadPayload<T>(string line)
        => line.FromJson<ConnectorResponseWithPayload<T>>() is { Payload: { } payload } ? payload : throw new FormatException("There is no payload.");

    /// <summary>Keeps the diver's PIN out of the log.</summary>
    private static string HidePin(string line) => Pin().Replace(line, "$1\"***\"");

    /// <summary>The line as the log has it.</summary>
    private static string Quote(string line)
    {
        // Hidden before the cut, because a cut through the PIN could leave a piece that the
        // pattern no longer matches.
        var text = HidePin(line);
        // Up to 1000 characters stay whole; a line of 1200 becomes its first 500, an ellipsis and
        // its last 500.
        return text.Length <= 2 * LoggedPart ? text : $"{text[..LoggedPart]}…{text[^LoggedPart..]}";
    }

    /// <summary>
    /// Takes a quoted value, escaped quotes included, or a bare one up to a comma, brace or space:
    /// "pin": 1234} becomes "pin": "***"}. The command name "pin" stays, as no colon follows it.
    /// </summary>
    [GeneratedRegex("""("pin"\s*:\s*)("(\\.|[^"\\])*"|[^,}\s]+)""", RegexOptions.IgnoreCase | RegexOptions.CultureInvariant)]
    private static partial Regex Pin();

    /// <summary>
    /// An unreadable answer counts as a failure here instead of throwing, so HearAnswer still hands
    /// it on and the waiting caller needn't run into the time-out.
    /// </summary>
    private static bool HasSucceeded(string answer)
    {
        try
        {
            return ReadPayload<BaseResponse>(answer).Success;
        }
        catch (Exception)
        {
            return false;
        }
    }

    private void Log(string what, string line) => _logAction?.Invoke($"{what}({HidePin(line)})");

    private void HearLog(string line)
    {
        Log("StandardError", line);
        ConnectorLogged.Raise(HidePin(line));
    }

    private void Hear(string line)
    {
        Log("DataReceived", line);
        // Anything that isn't a JSON object is only logged.
        if (!line.StartsWith('{')) return;
        try
        {
            var heard = line.FromJson<ConnectorLine>()!;
            if (HearEvent(heard.EventName, line)) return;
            if (heard.ErrorCode != 0) LogManager.Trace($"Error returned from {WinConsoleName}: {Quote(line)}", LogManager.LOGLEVEL.DEBUG);
            else HearAnswer(_replies.Get(heard.ReceiptNumber), line);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The connector's line makes no sense: {Quote(line)}\n{ex.Message}", LogManager.LOGLEVEL.ERROR);
        }
    }

    /// <summary>
    /// Payloads are read before anything is queued, so a bad one fails here, where Hear logs it,
    /// and not on the main thread. An unknown or missing name gives false, and the line is then
    /// tried as an error or answer.
    /// </summary>
    private bool HearEvent(string? name, string line)
    {
        switch (name)
        {
            case NamedEvent.DeviceDiscovered:
                var discovered = ReadPayload<DiscoveredDevice>(line);
                Queue(() => OnDeviceDiscovered.Raise(this, discovered));
                return true;
            case NamedEvent.DeviceRemoved:
                var removed = ReadPayload<DiscoveredDevice>(line);
                Queue(() => OnDeviceRemoved.Raise(this, removed));
                return true;
            case NamedEvent.DeviceUpdated:
                var updated = ReadPayload<DiscoveredDevice>(line);
                Queue(() => OnDeviceUpdated.Raise(this, updated));
                return true;
            case NamedEvent.ScanFinished:
                FinishScan();
                return true;
            case NamedEvent.DeviceDisconnected:
                Disconnect(ReadPayload<string>(line));
                return true;
            case NamedEvent.BlockReady:
                OnFrameReady.Raise(this, ReadPayload<string>(line));
                return true;
            case NamedEvent.PinRequest:
                AskForPin(ReadPayload<PinCommand>(line));
                return true;
            case NamedEvent.PinSettled:
                SettlePin(ReadPayload<string>(line));
                return true;
            default:
                return false;
        }
    }

    /// <summary>
    /// The state changes before the reply arrives, since the caller may go on at once and ask
    /// IsConnected or GetLinkNumber.
    /// </summary>
    private void HearAnswer(Reply reply, string line)
    {
        if (reply.Command is ConnectCommand connect && HasSucceeded(line)) _connected[connect.DeviceID] = connect.ReceiptNumber;
        else if (reply.Command is { CommandName: Command.SCAN or Command.STOPSCAN } scan && HasSucceeded(line))
            _isScanning = scan.CommandName == Command.SCAN;
        reply.Arrive(new(line));
    }

    private void FinishScan()
    {
        _isScanning = false;
        Queue(() => OnScanFinished.Raise(this, new ScanFinishedEventArgs()));
    }

    /// <summary>
    /// The link is removed at once, while the events wait for the main thread. PairingPinSettled is
    /// queued before DeviceDisconnected.
    /// </summary>
    private void Disconnect(string deviceId)
    {
        _connected.TryRemove(deviceId, out _);
        SettlePin(deviceId);
        Queue(() => DeviceDisconnected.Raise(this, deviceId));
    }

    private void AskForPin(PinCommand question)
    {
        // With no listener nobody could answer, so the time of waiting commands runs on.
        if (PairingPinRequested is null) return;
        // Marked before the replies are searched: a wait that begins meanwhile sees the mark
        // through ExpectResponse and pauses itself.
        _asked[question.DeviceID] = true;
        foreach (var reply in FindReplies(question.DeviceID)) RestWhileAsked(reply);
        Queue(() => PairingPinRequested.Raise(this, question));
    }

    private void SettlePin(string deviceId)
    {
        GoOn(deviceId);
        Queue(() => PairingPinSettled.Raise(this, deviceId));
    }

    /// <summary>The diver isn't asked about the device any more.</summary>
    private void GoOn(string deviceId)
    {
        // Only the caller that removes the mark restarts the clocks. After a PIN was sent, a later
        // "pinsettled" finds no mark and doesn't lengthen the wait again.
        if (!_asked.TryRemove(deviceId, out _)) return;
        foreach (var reply in FindReplies(deviceId)) reply.CountAnew();
    }

    private void RestWhileAsked(Reply reply)
    {
        if (reply.Command is not DeviceCommand { DeviceID: var deviceId } || !_asked.ContainsKey(deviceId)) return;
        reply.Rest();
        // The answer may have come in between.
        if (!_asked.ContainsKey(deviceId)) reply.CountAnew();
    }

    private List<Reply> FindReplies(string deviceId) => _replies.FindAll(reply => reply.Command is DeviceCommand command && command.DeviceID == deviceId);

    private void GiveUp(IConnectorProcess connector)
    {
        // First, or whoever misses a dive computer believes that it is being looked for.
        if (_isScanning) FinishScan();
        // Keys is a snapshot, so entries can be removed during the loop.
        foreach (var deviceId in _asked.Keys) SettlePin(deviceId);
        // Elsewhere, for whoever goes on may want the next connector, which can't begin before this is done.
        foreach (var reply in _replies.FindAll(reply => reply.Connector == connector)) Task.Run(() => reply.Arrive(Interrupted));
        foreach (var deviceId in _connected.Keys) Disconnect(deviceId);
    }

    /// <summary>Asks the connector something that needs no dive computer, and ends it when it doesn't answer.</summary>
    private async Task GiveUpIfHung(int heard)
    {
        // The answer isn't awaited; any line at all is a sign of life. If 12 lines had been heard
        // and it is still 12 after the delay, the connector is ended; at 13 it stays.
        SendCommand(new Command { CommandName = Command.AVAILABLE_SCANTYPES });
        await Task.Delay(TimeToGiveUp, MachinePorts.Clock).ConfigureAwait(false);
        if (!_connector.IsRunning || _connector.LinesHeard != heard) return;
        LogManager.Trace("The connector hangs and is ended.", LogManager.LOGLEVEL.WARNING);
        await _connector.GiveUp().ConfigureAwait(false);
    }

    /// <summary>
    /// Catches its failures because SendCommand doesn't await it; they reach the caller through the
    /// reply. A reply without a connector means that none took the command, otherwise the connector
    /// was lost on the way.
    /// </summary>
    private async Task Write(string line, Reply reply)
    {
        try
        {
            await _connector.Write(line, reply).ConfigureAwait(false);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Exception writing: ({Quote(line)}) In WriteCommand: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            _daemonError(ex.Message);
            reply.Arrive(reply.Connector is null ? NotStarted : Interrupted);
        }
    }
}
