using System.Buffers.Binary;

namespace Corvane.Dives;

public static class ParseCVByteUtil
{
    public const int FINAL_LOG_SERIAL_1 = 2;
    public const int FINAL_LOG_SERIAL_2 = 3;
    public const int FINAL_LOG_SERIAL_3 = 4;
    public const int FINAL_LOG_SERIAL_4 = 5;

    public static uint GetFinalLogSerialNumber(byte[] logData, int offset)
        => BinaryPrimitives.ReadUInt32BigEndian(logData.AsSpan(offset + FINAL_LOG_SERIAL_1));

    /// <summary>A two-digit number of which each half of the byte holds one digit.</summary>
    public static uint VersionFrom2NibbleByte(uint fwByte) => ((fwByte >> 4) & 0xF) * 10 + (fwByte & 0xF);
}
