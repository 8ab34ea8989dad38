namespace Corvane.DeviceProtocol;

/// <summary>A command that concerns one device.</summary>
public abstract class DeviceCommand : Command
{
    public string DeviceID { get; set; } = "";
}

public sealed class ScanCommand : Command
{
    public int ConnectionKind { get; set; }
}

public sealed class ConnectCommand : DeviceCommand
{
    public int ConnectionKind { get; set; }
}

public sealed class GetProtocolsCommand : DeviceCommand
{
    public int ConnectionKind { get; set; }
}

public sealed class PairCommand : DeviceCommand
{
    public int ConnectionKind { get; set; }
}

/// <summary>Asks the diver for a pairing's PIN, and brings the answer.</summary>
public sealed class PinCommand : DeviceCommand
{
    /// <summary>This kind compares a number with the one that the dive computer shows; those that aren't named here ask for it.</summary>
    public const string ConfirmPinMatch = "ConfirmPinMatch";
    public const string ProvidePin = "ProvidePin";

    /// <summary>The diver types this number on the dive computer. Nobody waits for an answer.</summary>
    public const string TypeOnDiveComputer = "TypeOnDiveComputer";

    /// <summary>
    /// No PIN yet: the dive computer has forgotten its pairing. With any answer the pairing is made anew, for which this asks again.
    /// </summary>
    public const string PairAnew = "PairAnew";

    public string? PairingKind { get; set; }

    /// <summary>Never logged.</summary>
    public string? Pin { get; set; }
}

public sealed class SendBlockCommand : DeviceCommand
{
    public byte[] Data { get; set; } = [];
}

public sealed class ReadBlockCommand : DeviceCommand
{
    /// <summary>Milliseconds.</summary>
    public int Timeout { get; set; }
}

public sealed class DisconnectCommand : DeviceCommand;

public sealed class LogLeveLCommand : Command
{
    public int Level { get; set; }
}

public sealed class UnPairCommand : Command;

public sealed class GetBlocksAvailableCommand : Command;
