namespace Corvane.DeviceProtocol;

/// <summary>Notifications are plain slices. A packet ends with its framing's last byte, wherever that stands in one.</summary>
public sealed class LoopbusDccp2ReceiveBuffer : IChunkedReceiveBuffer
{
    private readonly List<byte> _buffer = [];

    public IReadOnlyList<byte[]> OnData(ReadOnlySpan<byte> notification)
    {
        var packets = new List<byte[]>();
        foreach (var value in notification)
        {
            if (value == SLIPUtil.END && _buffer.Count == 0) continue;
            _buffer.Add(value);
            if (value == SLIPUtil.END) packets.Add([.. _buffer]);
            if (value == SLIPUtil.END || _buffer.Count > ConnectionProtocols.LongestPacket) _buffer.Clear();
        }

        return packets;
    }
}
