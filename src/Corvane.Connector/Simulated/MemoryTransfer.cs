namespace Corvane.Connector;

/// <summary>Memory on its way out of a simulated dive computer or into it, block by block.</summary>
/// <param name="content">What is given, or room for what is taken.</param>
/// <param name="isIncoming">The computer takes it.</param>
internal sealed class MemoryTransfer(uint address, byte[] content, bool isIncoming, bool isCompressed = false)
{
    private byte _counter;
    private int _position;

    public uint Address => address;
    public byte[] Content => content;
    public bool IsIncoming => isIncoming;
    public bool IsWhole => _position == content.Length;

    /// <summary>Blocks are counted from 1, and 255 is followed by 0.</summary>
    public bool IsNext(byte counter) => counter == (byte)(_counter + 1);

    public byte[] Give(int blockLength)
    {
        _counter++;
        var block = content.AsSpan(_position, Math.Min(blockLength, content.Length - _position));
        // Whoever reads a compressed log takes a zero at the end of a block for the end of the log.
        if (isCompressed && _position + block.Length < content.Length) block = block.TrimEnd((byte)0);
        _position += block.Length;
        return block.ToArray();
    }

    /// <summary>Fails when it is more than was announced.</summary>
    public bool Take(ReadOnlySpan<byte> block)
    {
        _counter++;
        if (!block.TryCopyTo(content.AsSpan(_position))) return false;
        _position += block.Length;
        return true;
    }
}
