namespace Corvane.TestKit;

/// <summary>
/// Compresses a log as the dive computers do: each row as its difference (XOR) to the row before it, and that as
/// nine-bit tokens, a flag and a value: flag 1 is one byte, flag 0 so many zero bytes, or the end for none.
/// </summary>
public static class LogCompressor
{
    public static byte[] Compress(ReadOnlySpan<byte> log, int rowLength)
    {
        var tokens = new List<(bool IsByte, byte Value)>();
        byte zeros = 0;
        for (var i = 0; i < log.Length; i++)
        {
            var difference = i < rowLength ? log[i] : (byte)(log[i] ^ log[i - rowLength]);
            if (difference == 0 && ++zeros < byte.MaxValue) continue;
            if (zeros > 0) tokens.Add((false, zeros));
            if (difference != 0) tokens.Add((true, difference));
            zeros = 0;
        }

        if (zeros > 0) tokens.Add((false, zeros));
        tokens.Add((false, 0));
        return Pack(tokens);
    }

    private static byte[] Pack(List<(bool IsByte, byte Value)> tokens)
    {
        var bits = tokens.SelectMany(token => Enumerable.Range(0, 9).Select(i => i == 0 ? token.IsByte : (token.Value >> (8 - i) & 1) == 1));
        return [.. bits.Chunk(8).Select(chunk => (byte)chunk.Select((bit, i) => bit ? 0x80 >> i : 0).Sum())];
    }
}
