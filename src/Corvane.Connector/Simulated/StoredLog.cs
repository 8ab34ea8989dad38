/*
 * Holds one log as its file has it, together with the place it takes in the computer's log memory.
 * Read unpacks the file once to find the format, the dive and the length; Expand unpacks it again
 * on demand, and ToManifestRecord builds the entry that points to it.
 */
using System.Buffers.Binary;
using Corvane.DeviceProtocol;
using Corvane.Dives;

namespace Corvane.Connector;

/// <summary>A dive, or a whole memory image, in a simulated dive computer.</summary>
/// <param name="Compressed">As its file holds it.</param>
/// <param name="Address">Where it begins in the log memory.</param>
/// <param name="End">Where the next one can begin.</param>
internal sealed record StoredLog(LogSupportedFormat Format, DiveLog Dive, byte[] Compressed, int RowLength, uint Address, uint End)
{
    public static StoredLog Read(byte[] compressed, int rowLength, uint address)
    {
        var plain = ByteCompressionUtil.Decompress(compressed, rowLength);
        var parser = RawDiveLogParserDecider.Decide(plain);
        // The parser decides first: a native log stays native even with rows of 16 bytes. The row
        // length only tells the other two apart.
        var format = (parser, rowLength) switch
        {
            (QuilletNativeLogParser, _) => LogSupportedFormat.QuilletNativeFormat,
            (_, 16) => LogSupportedFormat.Brennic,
            _ => LogSupportedFormat.BrennicLike,
        };
        var dive = parser.GetDiveLog(plain) ?? throw new InvalidDataException("It holds no dive.");
        // The space taken is that of the unpacked log: 0x200 bytes at 0x1000 end at 0x1200,
        // however small the file is.
        return new(format, dive, compressed, rowLength, address, address + (uint)plain.Length);
    }

    public byte[] Expand() => ByteCompressionUtil.Decompress(Compressed, RowLength);

    /// <summary>Its line in the computer's list of dives; <see cref="ManifestRecord"/> has the table.</summary>
    public byte[] ToManifestRecord()
    {
        var (header, footer) = (Dive.DiveLogHeader, Dive.DiveLogFooter);
        var isNative = Format == LogSupportedFormat.QuilletNativeFormat;
        var record = new byte[ManifestRecord.MANIFEST_RECORD_SIZE_BYTES];
        Word(0, ManifestRecord.VALID_DIVE);
        Word(2, header.DiveNumber);
        Quad(4, header.Timestamp);
        Quad(8, footer.Timestamp);
        Quad(12, (uint)footer.DiveTimeInSeconds);
        // Depth is kept in tenths: 18.34 becomes 183.
        Word(16, (long)Math.Round(footer.MaxDiveDepth * 10));
        // Native logs have their DiveAutoIncValue in the place where others have the average depth
        // in tenths.
        Word(18, isNative ? header.DiveAutoIncValue : footer.AverageDiveDepth * 10);
        Quad(20, Address);
        // Points to where the last two records begin, not past them, so both sizes are taken off
        // End.
        Quad(24, End - ManifestRecord.FINAL_LOG_RECORD_SIZE - ManifestRecord.CLOSING_RECORD_SIZE);
        record[28] = (byte)header.DepthUnitSystem;
        // The temperature is that of the last sample, or 0 for a dive without samples.
        record[29] = (byte)(Dive.DiveLogSamples is [.., var last] ? last.WaterTemperature : 0);
        record[30] = (byte)header.Mode;
        record[31] = (byte)(isNative ? 2 : 1);
        return record;

        // Both write the high byte first: 183 at offset 16 gives 0x00, 0xB7.
        void Word(int offset, long value) => BinaryPrimitives.WriteUInt16BigEndian(record.AsSpan(offset), (ushort)value);
        void Quad(int offset, uint value) => BinaryPrimitives.WriteUInt32BigEndian(record.AsSpan(offset), value);
    }
}
