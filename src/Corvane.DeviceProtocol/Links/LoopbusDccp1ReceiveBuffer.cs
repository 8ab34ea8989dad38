namespace Corvane.DeviceProtocol;

/// <summary>Notifications carry the number of all slices and their own, from 0, in front. The last one ends the packet.</summary>
public sealed class LoopbusDccp1ReceiveBuffer : IChunkedReceiveBuffer
{
    private readonly List<byte> _buffer = [];
    private bool _hasBegun;

    public IReadOnlyList<byte[]> OnData(ReadOnlySpan<byte> notification)
    {
        if (notification is not [var count, var index, .. var slice]) return [];
        if (index == 0)
        {
            _buffer.Clear();
            _hasBegun = true;
        }

        if (!_hasBegun) return [];
        _buffer.AddRange(slice);
        if (index + 1 != count && _buffer.Count <= ConnectionProtocols.LongestPacket) return [];
        _hasBegun = false;
        return index + 1 == count ? [[.. _buffer]] : [];
    }
}
