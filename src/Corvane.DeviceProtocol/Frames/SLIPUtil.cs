namespace Corvane.DeviceProtocol;

/// <summary>The framing of everything that goes to and comes from a dive computer: each frame ends with 0xC0, which occurs nowhere else.</summary>
public static class SLIPUtil
{
    public const byte END = 0xC0;
    private const byte ESC = 0xDB;
    private const byte ESC_END = 0xDC;
    private const byte ESC_ESC = 0xDD;

    public static byte[] Encode(ReadOnlySpan<byte> frame)
    {
        var packet = new List<byte>(frame.Length + 8);
        foreach (var value in frame)
        {
            if (value is END or ESC) packet.AddRange(ESC, value == END ? ESC_END : ESC_ESC);
            else packet.Add(value);
        }

        packet.Add(END);
        return [.. packet];
    }

    /// <summary>The first frame that isn't empty; none when the bytes end before it does.</summary>
    /// <exception cref="FormatException">The bytes end within an escaped one.</exception>
    public static byte[]? Decode(ReadOnlySpan<byte> packet)
    {
        var frame = new List<byte>(packet.Length);
        for (var i = 0; i < packet.Length; i++)
        {
            switch (packet[i])
            {
                case END when frame.Count > 0:
                    return [.. frame];
                case END:
                    break;
                case ESC:
                    if (++i == packet.Length) throw new FormatException("The packet ends within an escaped byte.");
                    frame.Add(packet[i] switch { ESC_END => END, ESC_ESC => ESC, var other => other });
                    break;
                default:
                    frame.Add(packet[i]);
                    break;
            }
        }

        return null;
    }
}
