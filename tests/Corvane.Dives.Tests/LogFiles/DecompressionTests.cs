using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public class DecompressionTests
{
    [Fact]
    public void Tokens_expand_to_bytes_and_runs_of_zeros()
        => Assert.Equal("41000000", Convert.ToHexString(ByteCompressionUtil.ExpandByteRuns(Bits("1 01000001 0 00000011 0 00000000"))));

    [Fact]
    public void Each_row_is_the_difference_to_the_row_before_and_a_broken_last_row_is_dropped()
    {
        var stream = Bits("1 00000001 1 00000010  0 00000001 1 00000011  1 00000100 0 00000001  1 11111111  0 00000000");
        Assert.Equal("010201010501", Convert.ToHexString(ByteCompressionUtil.Decompress(stream, 2)));
    }

    [Fact]
    public void A_stream_without_its_end_fails()
        => Assert.Throws<EndOfStreamException>(() => ByteCompressionUtil.Decompress([0x80, 0x00], 16));

    /// <summary>300 KB of zero runs, which would become two million samples.</summary>
    [Fact]
    public void A_stream_that_expands_without_measure_fails()
    {
        var runs = Bits(string.Concat(Enumerable.Repeat("0 11111111", 8)));
        byte[] stream = [.. Enumerable.Repeat(runs, 33_000).SelectMany(bytes => bytes), 0, 0];
        Assert.Throws<InvalidDataException>(() => ByteCompressionUtil.Decompress(stream, 32));
    }

    [Fact]
    public void The_log_is_not_lost_when_its_copy_cannot_be_written()
    {
        using var log = new CapturedLog();
        using var folder = new TemporaryFolder();
        var row = Bits("0 00010000 0 00000000");
        Assert.Equal(new byte[16], DiveLogByteDecompression.DecompressLog(row, DiveLogByteDecompression.DATA_FORMAT_BRENNIC, folder.File("missing")));
        DiveLogByteDecompression.DecompressLog(row, DiveLogByteDecompression.DATA_FORMAT_BRENNIC, folder.Path);
        Assert.Equal(new byte[16], File.ReadAllBytes(folder.File("recent.cvlogdata")));
    }

    private static byte[] Bits(string bits)
    {
        bits = bits.Replace(" ", "");
        return [.. bits.PadRight((bits.Length + 7) / 8 * 8, '0').Chunk(8).Select(chunk => Convert.ToByte(new string(chunk), 2))];
    }
}
