using System.Buffers.Binary;
using System.Text;

namespace Corvane.Dives.CoreParserUtilities;

/// <summary>Reads the big-endian values of a dive computer's log. A number past the end is logged and reads 0; a text fails.</summary>
public static class ParsingUtil
{
    public const string HEXADECIMAL_FORMAT = "X2";

    public static uint ParseWord(ReadOnlySpan<byte> byteArray, int offset)
        => offset + 1 < byteArray.Length ? BinaryPrimitives.ReadUInt16BigEndian(byteArray[offset..]) : PastTheEnd("word");

    public static uint ParseWord(ReadOnlySpan<byte> entireByteArray, int recordOffset, int logOffset) => ParseWord(entireByteArray, recordOffset + logOffset);

    public static int ParseWordAs16BitSigned(ReadOnlySpan<byte> byteArray, int offset) => (short)ParseWord(byteArray, offset);

    public static uint ParseQuad(ReadOnlySpan<byte> byteArray, int offset)
        => offset + 3 < byteArray.Length ? BinaryPrimitives.ReadUInt32BigEndian(byteArray[offset..]) : PastTheEnd("quad");

    public static int ParseQuadAsSigned(ReadOnlySpan<byte> byteArray, int offset) => (int)ParseQuad(byteArray, offset);

    /// <summary>Degrees of a recorded temperature byte: 128 to 153 are below zero, 154 to 255 are 0 to 101.</summary>
    public static int CorrectByteForNegativeTemperature(int value) => value > 127 ? value - 154 : value;

    /// <summary>One character for every byte, both ends included, zero bytes too.</summary>
    public static string ParseAsciiToString(ReadOnlySpan<byte> logData, int logOffset, int startBlockOffset, int endBlockOffset)
        => Encoding.Latin1.GetString(Range(logData, logOffset, startBlockOffset, endBlockOffset));

    /// <summary>Two upper-case digits for every byte, both ends included.</summary>
    public static string ParseAsciiToHexString(ReadOnlySpan<byte> logData, int logOffset, int startBlockOffset, int endBlockOffset)
        => Convert.ToHexString(Range(logData, logOffset, startBlockOffset, endBlockOffset));

    private static ReadOnlySpan<byte> Range(ReadOnlySpan<byte> logData, int logOffset, int start, int end)
        => end < start ? [] : logData.Slice(logOffset + start, end - start + 1);

    private static uint PastTheEnd(string what)
    {
        LogManager.Trace("Error parsing " + what, LogManager.LOGLEVEL.ERROR);
        return 0;
    }
}
