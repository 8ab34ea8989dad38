using Corvane.DeviceProtocol;

namespace Corvane.Connector;

/// <summary>
/// How a simulated dive computer misbehaves. A fault strikes once, so that the next try shows whether the application has
/// recovered, and again after the file has been written anew. The PIN stays until the pairing, the address, the pace and the kind of logs for good,
/// and air integration until it is switched on.
/// </summary>
public sealed class SimulatedFaults
{
    public bool RefusesConnection { get; set; }

    /// <summary>One piece that is written isn't taken.</summary>
    public bool RefusesPiece { get; set; }

    /// <summary>It goes by this Bluetooth address now, as after it was paired anew.</summary>
    public string? Id { get; set; }

    /// <summary>What the diver has to type before the first connection.</summary>
    public string? Pin { get; set; }

    /// <summary>The PIN is to be compared, not typed.</summary>
    public bool ComparesPin { get; set; }

    /// <summary>It answers nothing for one connection.</summary>
    public bool IsSilent { get; set; }

    /// <summary>This reply doesn't come, counted from the beginning of the connection.</summary>
    public int LostReply { get; set; }

    /// <summary>Milliseconds that one reply takes.</summary>
    public int LateReply { get; set; }

    /// <summary>Milliseconds that each block of memory takes.</summary>
    public int BlockPace { get; set; }

    /// <summary>One value comes under another identifier than it was read by.</summary>
    public bool WrongIdentifier { get; set; }

    /// <summary>One firmware or picture that is sent isn't taken.</summary>
    public bool RefusesFile { get; set; }

    /// <summary>Number of a dive that is refused.</summary>
    public int? RefusedDive { get; set; }

    /// <summary>Number of a dive of which only the first half comes.</summary>
    public int? CutDive { get; set; }

    /// <summary>Number of a dive that arrives with wrong bytes.</summary>
    public int? DamagedDive { get; set; }

    /// <summary>Blocks of memory after which the link drops, in the middle of the next one.</summary>
    public int DropsAfterBlocks { get; set; }

    /// <summary>Its air integration is switched off.</summary>
    public bool AirIntegrationIsOff { get; set; }

    public LogSupportKind LogSupport { get; set; } = LogSupportKind.Compressed;
}
