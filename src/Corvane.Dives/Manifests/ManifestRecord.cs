using System.Globalization;
using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>One line of a dive computer's list of its dives: a dive in short, and where its log lies in the computer's memory.</summary>
public sealed class ManifestRecord
{
    public const uint VALID_DIVE = 0xA5C4;
    public const uint DELETED_DIVE = 0x5A23;
    public const int MANIFEST_RECORD_SIZE_BYTES = 32;
    public const int CLOSING_RECORD_SIZE = 32;
    public const int FINAL_LOG_RECORD_SIZE = 128;
    public const int LOG_FORMAT = 10;

    // Memory addresses of a dive computer: its list of dives, and the bases to which a record's addresses are added.
    public const uint QUILLET_MANIFEST_LOCATION = 0xE0000000;
    public const uint LOG_START_ADDRESS_BRENNIC = 0xDD000000;
    public const uint LOG_START_ADDRESS_QUILLET = 0xC0000000;
    public const uint LOG_START_ADDRESS_QNF = 0x90000000;
    public const uint LOG_START_ADDRESS_QNF_WITH_FINALLOG = 0x80000000;
    public const uint LOG_DIAGNOSTIC_START_ADDRESS = 0xB0000000;

    private const uint MemorySizeOfWrappedDive = 1_600_000;

    public uint AutoIncrementValue { get; set; }
    public uint Mode { get; set; }
    public uint Temperature { get; set; }
    public uint Version { get; set; }
    public uint DiveNumber { get; set; }

    /// <summary>Unix seconds.</summary>
    public uint StartTime { get; set; }

    /// <summary>Unix seconds.</summary>
    public uint EndTime { get; set; }

    public uint DiveTimeInSeconds { get; set; }

    /// <summary>In the unit that <see cref="UnitSystem"/> names.</summary>
    public double MaxDepth { get; set; }

    public double AverageDepth { get; set; }
    public uint OpeningRecordAddress { get; set; }
    public uint ClosingRecordAddress { get; set; }
    public uint UnitSystem { get; set; }
    public uint ComputerSerial { get; set; }
    public byte[] RawBytes { get; set; } = [];

    /// <summary>Bytes to fetch for the dive; a fixed number when it runs across the end of the memory.</summary>
    public uint MemorySize
    {
        get
        {
            if (ClosingRecordAddress <= OpeningRecordAddress) return MemorySizeOfWrappedDive;
            var length = ClosingRecordAddress - OpeningRecordAddress;
            return unchecked(length + ((length + 384) >> 3) + 416);
        }
    }

    /// <summary>Name of the log file that the dive gets.</summary>
    public string FileLocation { get; set; } = "";

    //  0-1   mark                     18-19  average depth × 10; from version 2 the count of all dives
    //  2-3   dive number              20-23  opening record address
    //  4-7   start                    24-27  closing record address
    //  8-11  end                      28     unit system
    // 12-15  dive time                29     temperature
    // 16-17  maximum depth × 10       30     dive mode      from version 1
    //                                 31     version
    public static ManifestRecord Read(ReadOnlySpan<byte> bytes)
    {
        if (bytes.Length != MANIFEST_RECORD_SIZE_BYTES)
            throw new ArgumentOutOfRangeException(null, string.Create(CultureInfo.InvariantCulture, $"Expected 32 bytes. Size was {bytes.Length}"));
        var version = bytes[31];
        if (version > 2) throw new NotSupportedException("This manifest version is not yet supported");

        var word18 = ReadUInt16BigEndian(bytes[18..]);
        return new ManifestRecord
        {
            Version = version,
            DiveNumber = ReadUInt16BigEndian(bytes[2..]),
            StartTime = ReadUInt32BigEndian(bytes[4..]),
            EndTime = ReadUInt32BigEndian(bytes[8..]),
            DiveTimeInSeconds = ReadUInt32BigEndian(bytes[12..]),
            MaxDepth = ReadUInt16BigEndian(bytes[16..]) / 10.0,
            AverageDepth = version < 2 ? word18 / 10.0 : 0,
            AutoIncrementValue = version < 2 ? 0u : word18,
            OpeningRecordAddress = ReadUInt32BigEndian(bytes[20..]),
            ClosingRecordAddress = ReadUInt32BigEndian(bytes[24..]),
            UnitSystem = bytes[28],
            Temperature = bytes[29],
            Mode = version < 1 ? 0u : bytes[30],
            RawBytes = bytes.ToArray(),
        };
    }

    public uint GetDiagnosticMemoryAddress() => unchecked(OpeningRecordAddress + LOG_DIAGNOSTIC_START_ADDRESS);

    public override string ToString()
        => string.Create(CultureInfo.InvariantCulture, $"diveNumber: {DiveNumber} - openingRecordAddress: {OpeningRecordAddress:X}");
}
