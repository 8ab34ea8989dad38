/*
 * Each line is looked up by its command name in a table that the constructor fills. The handler
 * found there parses the line again as the command's own type, starts the work and writes the
 * result as the answer. Handlers are started and not awaited, so answers may come in another order
 * than their commands. Commands that make or end a device's connection wait in that device's
 * Turns, as does the news that it has disconnected, while sends, reads and PINs go past that
 * queue.
 */
using System.Collections.Concurrent;
using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>Does with the radio what the application's lines ask for, and tells the application what the radio hears.</summary>
public sealed class Conversation : IConversation
{
    private readonly IRadio _radio;
    private readonly ApplicationPipe _application;
    /// <summary>
    /// An entry is made when an id is first named, by a command or by a disconnection, and stays
    /// until DisposeAsync.
    /// </summary>
    private readonly ConcurrentDictionary<string, HeldDevice> _devices = new();

    /// <summary>What is done with a line, by the name of its command.</summary>
    private readonly Dictionary<string, Func<string, Task>> _commands = [];

    /// <param name="lines">To the application.</param>
    public Conversation(IRadio radio, Stream lines)
    {
        _radio = radio;
        _application = new(lines);

        On(Command.AVAILABLE_SCANTYPES, (Command _) => Task.FromResult(radio.GetScanTypes()));
        On(Command.SCAN, (ScanCommand scan) => radio.Scan(scan.ConnectionKind));
        On(Command.STOPSCAN, (Command _) => radio.StopScan());
        On(Command.BONDED_DEVICES, (Command _) => radio.GetBondedDevices());
        InTurn(Command.CONNECT, (ConnectCommand connect, HeldDevice device) => device.Connect(connect.ConnectionKind));
        // GiveUp has to run ahead of the turn. If a CONNECT is still under way, it holds the turn:
        // GiveUp cancels it, its answer is written, and only then does Disconnect run. Queued with
        // the rest, it would wait for the very attempt it should end.
        InTurn(Command.DISCONNECT, (DisconnectCommand _, HeldDevice device) => device.Disconnect(), first: device => device.GiveUp());
        // Doesn't use the held device, but takes its turn because the radio must not be called for
        // one device by two at once.
        InTurn(Command.GET_AVAILABLE_PROTOCOLS, (GetProtocolsCommand query, HeldDevice _) => radio.GetProtocols(query.DeviceID, query.ConnectionKind));
        InTurn(Command.PAIR, (PairCommand pair, HeldDevice _) => radio.Pair(pair.DeviceID, pair.ConnectionKind));
        // Not in turn: the CONNECT or PAIR that waits for this PIN may hold the turn, and would
        // then never get it.
        On(Command.PROVIDE_PIN, (PinCommand pin) => Do(() => radio.AnswerPin(pin)));
        On(Command.SENDBLOCK, (SendBlockCommand send) => Find(send.DeviceID).Send(send.Data));
        On(Command.READBLOCK, (ReadBlockCommand read) => Find(read.DeviceID).Read(read.Timeout));
        On(Command.SET_LOG_LEVEL, (LogLeveLCommand log) => Do(() => ErrorStreamLogger.SetLevel(log.Level)));

        radio.Discovered += device => _application.Tell(NamedEvent.DeviceDiscovered, device);
        radio.Updated += device => _application.Tell(NamedEvent.DeviceUpdated, device);
        radio.Removed += device => _application.Tell(NamedEvent.DeviceRemoved, device);
        radio.ScanFinished += () => _application.Tell(NamedEvent.ScanFinished, new ScanFinishedEventArgs());
        radio.PinRequested += question => _application.Tell(NamedEvent.PinRequest, question);
        radio.PinSettled += id => _application.Tell(NamedEvent.PinSettled, id);
        // Waits for the turn, so that the answer to a CONNECT still under way is written before
        // the news that its link has ended.
        radio.Disconnected += id => _ = Find(id).Turns.Take(() => Do(() => _application.Tell(NamedEvent.DeviceDisconnected, id)));
    }

    /// <summary>
    /// Blocks its thread until ReadLine gives null. An empty line doesn't end it, but is refused by
    /// Hear.
    /// </summary>
    public void Run(TextReader commands)
    {
        while (commands.ReadLine() is { } line) _application.Gather(() => Hear(line));
    }

    /// <summary>Lets go of all devices.</summary>
    public async ValueTask DisposeAsync()
    {
        // Values is a snapshot, so clearing the dictionary doesn't empty it.
        var devices = _devices.Values;
        _devices.Clear();
        // A device that fails to let go must not keep the radio from being disposed. The radio
        // comes last because the devices still refuse PINs and disconnect through it.
        await Task.WhenAll(devices.Select(device => device.DisposeAsync().AsTask())).ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing);
        await _radio.DisposeAsync();
    }

    private static Task<BaseResponse> Do(Action work)
    {
        work();
        return Task.FromResult(new BaseResponse { Success = true });
    }

    private void On<TCommand, TResult>(string name, Func<TCommand, Task<TResult>> work)
        where TCommand : Command
        where TResult : BaseResponse, new()
        => _commands[name] = line =>
        {
            // Parsed outside Answer, so a line that doesn't fit the type throws straight into
            // Hear, which refuses it. Failures of the work itself become an answer.
            var command = line.FromJson<TCommand>()!;
            return Answer(command, () => work(command));
        };

    /// <summary>The answer is part of the turn: nothing else is told of the device before it.</summary>
    /// <param name="first">Doesn't wait for the turn.</param>
    private void InTurn<TCommand, TResult>(string name, Func<TCommand, HeldDevice, Task<TResult>> work, Action<HeldDevice>? first = null)
        where TCommand : DeviceCommand
        where TResult : BaseResponse, new()
        => _commands[name] = line =>
        {
            var command = line.FromJson<TCommand>()!;
            var device = Find(command.DeviceID);
            first?.Invoke(device);
            return device.Turns.Take(() => Answer(command, () => work(command, device)));
        };

    private HeldDevice Find(string deviceId)
        => _devices.GetOrAdd(deviceId, id => new(id, _radio, sender => _application.Tell(NamedEvent.BlockReady, sender)));

    private void Hear(string line)
    {
        try
        {
            // A missing name becomes "", which is no command. The catch below sees only what is
            // thrown before the handler returns its task.
            if (_commands.TryGetValue(line.FromJson<Command>()?.CommandName ?? "", out var obey)) _ = obey(line);
            else Refuse("There is no such command.");
        }
        catch (Exception)
        {
            // What is wrong with the line may be the diver's PIN, so it isn't repeated.
            Refuse("This line is no command.");
        }
    }

    private void Refuse(string reason) => _application.Write(new CommandError { ErrorCode = LinkStatusCode.COMMAND_FORMAT_ERROR, ErrorMessage = reason });

    private async Task<TResult> Answer<TResult>(Command command, Func<Task<TResult>> work)
        where TResult : BaseResponse, new()
    {
        TResult result;
        try
        {
            // Called inside the try, so that work which throws before it returns a task is
            // answered like work that fails later.
            result = await work();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"{command.CommandName} failed: {ex}", LogManager.LOGLEVEL.ERROR);
            result = new() { ErrorCode = LinkStatusCode.CONNECT_ERROR, ErrorMessage = ex.Message };
        }

        // The application's own exceptions are no text.
        result.Exception = null;
        _application.Answer(command, result);
        return result;
    }
}
