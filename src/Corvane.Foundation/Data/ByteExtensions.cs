namespace Corvane.Foundation;

public static class ByteExtensions
{
    /// <summary>Stored blobs have always ended in some zero bytes, and other installations read these.</summary>
    private const int StoredBlockSize = 256;

    public static byte[] ToCompressedByteArray(this byte[] data) => CompressedBlob.Pack(data, StoredBlockSize);

    /// <summary>Fails on a blob that is damaged or cut off.</summary>
    public static byte[] FromCompressedByteArray(this byte[] compressed) => CompressedBlob.Unpack(compressed);

    /// <summary>The same for data that nobody needs after <paramref name="read"/>: thousands of them take no memory.</summary>
    public static T ReadCompressed<T>(this byte[] compressed, Func<ReadOnlySpan<byte>, T> read) => CompressedBlob.Read(compressed, read);
}
