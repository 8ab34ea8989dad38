namespace Corvane.DeviceProtocol;

/// <summary>One request and its reply in a dive computer's script.</summary>
public sealed class MockDataLinkLine
{
    /// <summary>What the request begins with.</summary>
    public byte[] MatchMessage { get; set; } = [];

    /// <summary>Bytes of the request that may be any.</summary>
    public uint[] MatchIgnoreOffsets { get; set; } = [];

    /// <summary>The reply as a packet, with its framing.</summary>
    public byte[] ReplyBytes { get; set; } = [];

    /// <summary>Bytes that the reply takes from the request: the first number is their place there, the second in the reply.</summary>
    public (uint, uint)[] ReflectedReplyBytes { get; set; } = [];

    public bool Match(byte[] request)
        => request.Length >= MatchMessage.Length
            && !MatchMessage.Where((value, offset) => request[offset] != value && !MatchIgnoreOffsets.Contains((uint)offset)).Any();

    public byte[] GetReply(byte[] request)
    {
        var reply = ReplyBytes.ToArray();
        foreach (var (from, to) in ReflectedReplyBytes)
        {
            if (from < request.Length && to < reply.Length) reply[to] = request[from];
            else LogManager.Trace($"Tried to replace a byte in a reply with an index that's too big for the {(from < request.Length ? "output" : "input")}!", LogManager.LOGLEVEL.DEBUG);
        }

        return reply;
    }
}
