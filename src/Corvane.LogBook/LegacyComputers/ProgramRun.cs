using Corvane.DeviceProtocol;

namespace Corvane.LogBook.LegacyComputers;

/// <summary>A connector program from its start to its end. It holds one dive computer at most.</summary>
/// <param name="protocol">The kind of Bluetooth that it uses.</param>
/// <param name="isSearch">It takes any dive computer, not a given one.</param>
/// <param name="log">Gets each line from it and to it.</param>
internal sealed class ProgramRun(IConnectorProcess program, CONNECTION_PROTOCOL protocol, bool isSearch, Action<string> log)
{
    /// <summary>The program may still have to take leave of a dive computer.</summary>
    private static readonly TimeSpan TimeToEnd = TimeSpan.FromSeconds(2);

    private readonly Turns _writes = new();

    public bool IsSearch => isSearch;

    /// <summary>It has found a dive computer, which need not become connected.</summary>
    public bool IsConnecting { get; set; }

    public bool IsConnected { get; set; }

    /// <summary>When it has said its last line, by the machine's clock.</summary>
    public long LastHeard { get; set; }

    /// <summary>The last line after which it said no more for too long.</summary>
    public long? SilentSince { get; set; }

    /// <summary>By which the dive computer is connected again.</summary>
    public string BluetoothID { get; set; } = "";

    public string ProtocolName => protocol == CONNECTION_PROTOCOL.BLUETOOTH_CLASSIC ? DiveComputer.CLASSIC_PROTOCOL_NAME : DiveComputer.BTLE_PROTOCOL_NAME;

    /// <summary>Waits for the next line. There is none when the program has ended.</summary>
    public string? Read()
    {
        var line = program.Read();
        if (line is not null) log($"[Received]: {line}");
        return line;
    }

    /// <summary>Returns at once, whether the program reads or not.</summary>
    public async void Write(ConnectorCommand command)
    {
        log($"[Sent]: {command}");
        try
        {
            await _writes.Take(() => program.Write(command.ToString()));
        }
        catch (Exception ex) when (ex is IOException or ObjectDisposedException or InvalidOperationException)
        {
            // Its end is heard as well.
            LogManager.Trace($"The connector program doesn't take \"{command}\": {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }
    }

    public async Task End()
    {
        using var patience = new CancellationTokenSource(TimeToEnd, MachinePorts.Clock);
        await program.End(patience.Token);
    }
}
