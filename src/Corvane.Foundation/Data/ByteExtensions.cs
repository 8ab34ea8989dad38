namespace Corvane.Foundation;

public static class ByteExtensions
{
    /// <summary>Zero bytes fill a stored blob up to a multiple of this, as they always have: other installations read it.</summary>
    private const int StoredBlockSize = 256;

    /// <summary>No dive has more bytes. Without a limit, a few megabytes from elsewhere could unpack to fill the memory.</summary>
    private const int LongestDive = 64 << 20;

    /// <summary>Fails on more bytes than could be read again.</summary>
    public static byte[] ToCompressedByteArray(this byte[] data) => data.Length <= LongestDive
        ? CompressedBlob.Pack(data, StoredBlockSize)
        : throw new InvalidDataException($"No dive has {data.Length} bytes.");

    /// <summary>Fails on a blob that is damaged or cut off, or holds more than a dive.</summary>
    public static byte[] FromCompressedByteArray(this byte[] compressed) => CompressedBlob.Unpack(compressed, LongestDive);

    /// <summary>Unpacks into a shared buffer that <paramref name="read"/> must not keep, so that thousands take no memory.</summary>
    public static T ReadCompressed<T>(this byte[] compressed, Func<ReadOnlySpan<byte>, T> read) => CompressedBlob.Read(compressed, read, LongestDive);
}
