namespace Corvane.Foundation;

public static class ByteExtensions
{
    /// <summary>Stored blobs have always ended in some zero bytes, and other installations read these.</summary>
    private const int StoredBlockSize = 256;

    /// <summary>No dive is longer. A few megabytes in a log book from elsewhere could fill the memory with it.</summary>
    private const int LongestDive = 64 << 20;

    /// <summary>Fails on what could not be read again.</summary>
    public static byte[] ToCompressedByteArray(this byte[] data) => data.Length <= LongestDive
        ? CompressedBlob.Pack(data, StoredBlockSize)
        : throw new InvalidDataException($"No dive has {data.Length} bytes.");

    /// <summary>Fails on a blob that is damaged or cut off, or holds more than a dive.</summary>
    public static byte[] FromCompressedByteArray(this byte[] compressed) => CompressedBlob.Unpack(compressed, LongestDive);

    /// <summary>The same for data that nobody needs after <paramref name="read"/>: thousands of them take no memory.</summary>
    public static T ReadCompressed<T>(this byte[] compressed, Func<ReadOnlySpan<byte>, T> read) => CompressedBlob.Read(compressed, read, LongestDive);
}
