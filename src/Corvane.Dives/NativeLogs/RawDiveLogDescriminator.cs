using System.Buffers.Binary;
using System.Globalization;

namespace Corvane.Dives;

/// <summary>Tells in which format a raw log is written.</summary>
public static class RawDiveLogDescriminator
{
    private const int LogVersionOffset = 16;
    private const int MemoryImageSize = 131_200;

    public static RawDiveLogType WhatKindIsThis(byte[] rawLogBytes) => rawLogBytes is not null
        ? WhatKindIsThis(rawLogBytes.AsSpan())
        : throw new ArgumentNullException(null, "Descriminator can't decide if there is no data to decide with!");

    public static RawDiveLogType WhatKindIsThis(ReadOnlySpan<byte> rawLogBytes)
    {
        if (IsMemoryImage(rawLogBytes)) return RawDiveLogType.SELECTIVE;
        var version = GetLogVersion(rawLogBytes);
        return version > 0 ? FromQNFVersion(version) : RawDiveLogType.SELECTIVE;
    }

    /// <summary>The version in the first opening record 4, or −1 without one.</summary>
    public static int GetLogVersion(ReadOnlySpan<byte> rawLog)
        => GetFirstRecordByType(rawLog, RecordType.Opening4) is { } record ? record[LogVersionOffset] : -1;

    public static RawDiveLogType FromQNFVersion(int logVersion) => RawDiveLogType.Native(Math.Clamp(logVersion, 7, 17));

    public static byte[]? GetFirstRecordByType(ReadOnlySpan<byte> rawLog, byte recordType)
    {
        for (var offset = 0; offset < rawLog.Length; offset += QuilletNativeLogParser.RecordSize)
        {
            if (rawLog[offset] != recordType) continue;
            return offset + QuilletNativeLogParser.RecordSize <= rawLog.Length
                ? rawLog.Slice(offset, QuilletNativeLogParser.RecordSize).ToArray()
                : throw new InvalidDataException($"The log is damaged: its record at byte {offset} is cut off.");
        }

        return null;
    }

    /// <summary>
    /// A row of a memory image may look like an opening record 4, so its own marks are asked for first: an opening
    /// block, which begins with 0xFFFF and a dive number, or the size of a whole image.
    /// </summary>
    private static bool IsMemoryImage(ReadOnlySpan<byte> log)
        => log.Length >= 4 && BinaryPrimitives.ReadUInt16BigEndian(log) == 0xFFFF && BinaryPrimitives.ReadUInt16BigEndian(log[2..]) != 0xFFFF
        || log.Length == MemoryImageSize && log[0] != RecordType.Opening0;
}

/// <summary>The kind of a raw log as it is stored with the log: "QNF_V7" to "QNF_V17", or "SELECTIVE" for a memory image.</summary>
public sealed record RawDiveLogType
{
    private RawDiveLogType(string type, int version) => (Type, NativeVersion) = (type, version);

    public static RawDiveLogType SELECTIVE { get; } = new("SELECTIVE", 0);

    public string Type { get; }

    /// <summary>0 for a memory image.</summary>
    internal int NativeVersion { get; }

    internal static RawDiveLogType Native(int version) => new(string.Create(CultureInfo.InvariantCulture, $"QNF_V{version}"), version);
}
