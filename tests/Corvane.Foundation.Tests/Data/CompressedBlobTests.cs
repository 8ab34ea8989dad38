/*
 * Checks the compressed form of byte arrays and texts: a four-byte little-endian length of the
 * unpacked data, followed by a gzip member; texts are packed as UTF-8 and carried as Base64. Fixed
 * samples and a second gzip codec show that the form can be exchanged in both directions. The
 * remaining tests damage a blob. Byte arrays then throw, whereas texts log the error and come back
 * empty.
 */
using System.Buffers.Binary;
using System.IO.Compression;
using System.Text;
using Corvane.TestKit;
using ICSharpCode.SharpZipLib.GZip;

namespace Corvane.Foundation.Tests;

public class CompressedBlobTests
{
    // Written by another gzip codec: the first at level 6 with zero bytes behind it, the second at level 1 with a
    // file name in its header.
    [Theory]
    [InlineData("IgAAAB+LCAAATnJTAP8LyUxNS1UwNFLI1VEIgbCNkdgmCrkAhMVJ4iIAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA==")]
    [InlineData("IgAAAB+LCAgATnJTBP9kaXZlLmJpbgALyUxNS1UwNFLI1VEIgbCNkdgmCrkAhMVJ4iIAAAA=")]
    public void Blobs_of_other_installations_are_read(string blob)
        => Assert.Equal("Tiefe 12 m, Tiefe 13 m, Tiefe 14 m"u8, Convert.FromBase64String(blob).FromCompressedByteArray());

    [Theory]
    [InlineData("EgAAAB+LCAAATnJTAv/zOLwtIydV4dmWec9XzVf4MH/CAgDGMNp6EgAAAA==", "Höhle 洞窟 🐠")]
    [InlineData("AAAAAB+LCAAATnJTAP8DAAAAAAAAAAAA", "")]
    public void Texts_of_other_installations_are_read(string compressed, string text)
        => Assert.Equal(text, compressed.FromCompressedString());

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(8_169)] // its member ends where the codec's input buffer does
    [InlineData(100_000)]
    public void Other_installations_read_our_blobs(int length)
    {
        var data = Noise(length);
        var blob = data.ToCompressedByteArray();

        var unpacked = new MemoryStream();
        // The gzip member begins behind the four bytes of the prefix, which a plain gzip reader
        // would not understand.
        new GZipInputStream(new MemoryStream(blob, 4, blob.Length - 4)).CopyTo(unpacked);

        Assert.Equal(length, BinaryPrimitives.ReadInt32LittleEndian(blob));
        Assert.Equal(data, unpacked.ToArray());
        Assert.Equal(data, blob.FromCompressedByteArray());
    }

    [Theory]
    [InlineData("")]
    [InlineData("Höhle 洞窟 🐠")]
    public void A_text_comes_back_and_its_prefix_counts_bytes(string text)
    {
        var compressed = text.ToCompressedString();

        Assert.Equal(text, compressed.FromCompressedString());
        // The fish text has 11 UTF-16 units but 18 bytes in UTF-8, so a prefix taken from the
        // string's length would be wrong.
        Assert.Equal(Encoding.UTF8.GetByteCount(text), BinaryPrimitives.ReadInt32LittleEndian(Convert.FromBase64String(compressed)));
        Assert.Equal([0x1F, 0x8B], Convert.FromBase64String(compressed)[4..6]);
    }

    /// <summary>
    /// The cuts fall inside the prefix, right behind it, near the start of the gzip member and in
    /// its middle. The type of the exception is left open.
    /// </summary>
    [Theory]
    [InlineData(3)]
    [InlineData(4)]
    [InlineData(20)]
    [InlineData(2_000)]
    public void A_blob_that_was_cut_off_is_no_dive_with_zeros_at_its_end(int length)
        => Assert.ThrowsAny<Exception>(() => Noise(3_000).ToCompressedByteArray()[..length].FromCompressedByteArray());

    [Theory]
    [InlineData(-1)]
    [InlineData(0)]
    [InlineData(2_999)]
    [InlineData(3_001)]
    [InlineData(int.MaxValue)]
    public void A_prefix_that_tells_another_length_is_refused(int prefix)
    {
        var blob = Noise(3_000).ToCompressedByteArray();
        // Only the prefix changes; the member still unpacks to 3,000 bytes. One byte less or more
        // must be noticed too.
        BinaryPrimitives.WriteInt32LittleEndian(blob, prefix);

        Assert.Throws<InvalidDataException>(blob.FromCompressedByteArray);
    }

    /// <summary>So much of one byte is a small blob.</summary>
    [Fact]
    public void A_blob_that_holds_more_than_a_dive_is_refused()
    {
        // One byte over the limit of 64 MiB, which is 67,108,864 bytes.
        var data = new byte[(64 << 20) + 1];
        Assert.Throws<InvalidDataException>(data.ToCompressedByteArray);
        var blob = new MemoryStream();
        blob.Write(BitConverter.GetBytes(data.Length));
        // ToCompressedByteArray refuses this length, so the blob is made by hand to test the
        // reader by itself. Disposing the gzip stream writes the end of the member before the blob
        // is read.
        using (var gzip = new GZipStream(blob, CompressionLevel.Fastest, leaveOpen: true)) gzip.Write(data);
        Assert.Throws<InvalidDataException>(blob.ToArray().FromCompressedByteArray);
        // Without its first byte the array is exactly as long as the limit, which is still
        // allowed.
        Assert.Equal(data.Length - 1, data[1..].ToCompressedByteArray().FromCompressedByteArray().Length);
    }

    /// <summary>
    /// The last text is the beginning of a valid one from the test above, cut in the middle of its
    /// member.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("no Base64!")]
    [InlineData("AAA=")]
    [InlineData("EgAAAB+LCAAATnJTAv/zOLwtIydV4dmW")]
    public void A_damaged_text_is_logged_and_empty(string? compressed)
    {
        using var log = new CapturedLog();

        Assert.Equal("", compressed.FromCompressedString());
        Assert.Single(log.Lines, line => line.StartsWith("[ERROR]: Exception in StringExtensions.FromCompressedString() -- ", StringComparison.Ordinal));
    }

    private static byte[] Noise(int length)
    {
        var data = new byte[length];
        // The fixed seed gives the same bytes on each run. Random bytes hardly shrink, so 3,000 of
        // them make a blob well over the 2,000 bytes at which one test cuts it.
        new Random(1).NextBytes(data);
        return data;
    }
}
