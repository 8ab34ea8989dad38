using Corvane.Foundation.Bits;

namespace Corvane.Dives;

/// <summary>
/// Undoes the compression of the dive computers: each row was stored as its difference (XOR) to the row before it,
/// and the result as a stream of nine-bit tokens.
/// </summary>
/// <remarks>
/// <code>
/// flag 1, value      one byte
/// flag 0, value > 0  so many zero bytes
/// flag 0, value 0    the end
/// </code>
/// </remarks>
public static class ByteCompressionUtil
{
    /// <summary>
    /// The most bytes that a log may expand to, more than any dive computer holds. Without a limit a damaged stream of 1 MB could
    /// become 240 MB, and its samples gigabytes.
    /// </summary>
    public const int LongestLog = 64 << 20;

    /// <summary>A last row that is not whole is dropped.</summary>
    public static byte[] Decompress(byte[] logData, int rowLength)
    {
        var expanded = ExpandByteRuns(logData);
        if (expanded.Length == 0) return expanded;
        if (expanded.Length < rowLength) throw new InvalidDataException($"The log ends after {expanded.Length} bytes, within its first row.");

        var rows = expanded.AsSpan(0, expanded.Length / rowLength * rowLength);
        for (var i = rowLength; i < rows.Length; i++) rows[i] ^= rows[i - rowLength];
        return rows.ToArray();
    }

    /// <summary>Fails when the stream stops before its end token, for then a part of the log is missing, and when it becomes too long.</summary>
    public static byte[] ExpandByteRuns(byte[] data)
    {
        var bits = new BitArray(data);
        using var expanded = new MemoryStream((int)Math.Min(data.Length * 4L, LongestLog));
        while (expanded.Length <= LongestLog)
        {
            var isLiteral = bits.ReadBit();
            var value = bits.ReadByte();
            if (isLiteral) expanded.WriteByte(value);
            else if (value > 0) expanded.SetLength(expanded.Position += value);
            else return expanded.ToArray();
        }

        throw new InvalidDataException($"The log expands to more than {LongestLog} bytes.");
    }
}
