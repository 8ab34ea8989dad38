using System.Buffers;
using System.Buffers.Binary;
using System.IO.Compression;

namespace Corvane.Foundation;

/// <summary>
/// The form in which raw dives lie in the database and, as Base64, travel to the cloud:
/// <code>
/// offset 0       length of the data, signed 32 bits, little-endian
/// offset 4       the data as one gzip member
/// behind it      any number of zero bytes
/// </code>
/// </summary>
internal static class CompressedBlob
{
    private const int PrefixLength = 4;

    /// <summary>No deflate stream expands further; a prefix that claims more is damaged.</summary>
    private const long MostBytesFromOne = 1032;

    /// <summary>The gzip member of no data, for which .NET's codec writes nothing at all.</summary>
    private static ReadOnlySpan<byte> EmptyMember =>
        [0x1F, 0x8B, 8, 0, 0, 0, 0, 0, 0, 0xFF, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0];

    /// <summary>Zero bytes fill the blob up to a multiple of <paramref name="blockSize"/>.</summary>
    public static byte[] Pack(byte[] data, int blockSize)
    {
        var blob = new MemoryStream(256 + data.Length / 2);
        Write(blob, data.Length, gzip => gzip.Write(data));
        blob.SetLength((blob.Length + blockSize - 1) / blockSize * blockSize);
        return blob.ToArray();
    }

    /// <summary>Writes a blob without zero bytes at its end, for data that need not be in memory.</summary>
    public static void Write(Stream blob, int length, Action<Stream> writeData)
    {
        Span<byte> prefix = stackalloc byte[PrefixLength];
        BinaryPrimitives.WriteInt32LittleEndian(prefix, length);
        blob.Write(prefix);
        if (length == 0) blob.Write(EmptyMember);
        using var gzip = new GZipStream(blob, CompressionLevel.Optimal, leaveOpen: true);
        writeData(gzip);
    }

    public static byte[] Unpack(byte[] blob, int longest = int.MaxValue)
    {
        var data = GC.AllocateUninitializedArray<byte>(LengthOfData(blob, longest));
        Unpack(blob, data);
        return data;
    }

    /// <summary>Unpacks into a shared buffer, which is used again as soon as <paramref name="read"/> has returned.</summary>
    public static T Read<T>(byte[] blob, Func<ReadOnlySpan<byte>, T> read, int longest)
    {
        var length = LengthOfData(blob, longest);
        var buffer = ArrayPool<byte>.Shared.Rent(length);
        try
        {
            Unpack(blob, buffer.AsSpan(0, length));
            return read(buffer.AsSpan(0, length));
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(buffer);
        }
    }

    private static int LengthOfData(byte[] blob, int longest)
    {
        var length = BinaryPrimitives.ReadInt32LittleEndian(blob);
        return length >= 0 && length <= longest && length <= (blob.Length - PrefixLength) * MostBytesFromOne
            ? length
            : throw new InvalidDataException($"A compressed blob of {blob.Length} bytes cannot hold {length} bytes.");
    }

    private static void Unpack(byte[] blob, Span<byte> data)
    {
        using var gzip = new GZipStream(new MemoryStream(blob, PrefixLength, blob.Length - PrefixLength), CompressionMode.Decompress);
        // The codec takes a member that is cut off for a whole one. Reading past the end also lets it verify the checksum.
        if (gzip.ReadAtLeast(data, data.Length, throwOnEndOfStream: false) < data.Length || gzip.ReadByte() >= 0)
            throw new InvalidDataException($"A compressed blob does not hold the {data.Length} bytes that it claims.");
    }
}
