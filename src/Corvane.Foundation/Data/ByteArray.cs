namespace Corvane.Foundation;

/// <summary>Bytes that grow by appending.</summary>
public sealed class ByteArray(byte[]? start = null)
{
    private readonly List<byte> _bytes = [.. start ?? []];

    /// <summary>A copy of all bytes.</summary>
    public byte[] data => [.. _bytes];

    public void WriteBytes(byte[] dataToWrite) => _bytes.AddRange(dataToWrite);

    public void WriteBytes(byte[] dataToWrite, int offset, int length) => _bytes.AddRange(dataToWrite.AsSpan(offset, length));
}
