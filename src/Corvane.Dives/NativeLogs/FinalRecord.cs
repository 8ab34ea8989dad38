using System.Text;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>The record that closes a log and tells which dive computer wrote it.</summary>
/// <remarks>
/// <code>
///  0-1   0xFF 0xFD
///  2-5   serial number
///  6-8   next EEPROM address
///  9     checksum, never verified
/// 10     software version
/// 11     computer model
/// 12     log version
/// 13     product
/// 14-15  features
/// 16-23  model number as text          from version 15
/// </code>
/// </remarks>
internal static class FinalRecord
{
    public static FinalLog Read(ReadOnlySpan<byte> log, int offset, int version)
    {
        var record = log[offset..];
        return new FinalLog
        {
            ComputerSerialNum = ReadUInt32BigEndian(record[2..]),
            NextEEPROMAddress = ReadUInt32BigEndian(record[5..]) & 0xFFFFFF,
            LogChecksum = record[9],
            SoftwareVersion = record[10],
            ComputerModel = record[11],
            LogVersion = record[12],
            Product = record[13],
            Features = ReadUInt16BigEndian(record[14..]),
            ModelNumberAscii = version >= 15 ? Encoding.Latin1.GetString(record[16..24]) : "",
        };
    }
}
