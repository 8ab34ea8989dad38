using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Corvane.Dives;

/// <summary>
/// Reads a native log: a stream of 32-byte big-endian records whose first byte is the type, closed by a final
/// record of 128 bytes. One reader serves the format versions 7 to 17, which differ in the records they know.
/// </summary>
/// <remarks>
/// <code>
/// versions  samples           opening    closing          extension  0x28     others
/// 7, 8      0x01              0x10-0x15  0x20-0x25        skipped    skipped  skipped
/// 9, 10     0x01, 0x02        0x10-0x15  0x20-0x25        kept raw   raw      kept raw
/// 11, 12    0x01, 0x02        0x10-0x16  0x20-0x26        kept raw   raw      kept raw
/// 13        0x01, 0x02        0x10-0x17  0x20-0x27        read       raw      kept raw
/// 14, 15    0x01, 0x02        0x10-0x18  0x20-0x27        read       skipped  kept raw
/// 16, 17    0x01, 0x02, 0x03  0x10-0x19  0x20-0x27, 0x29  read       skipped  kept raw
/// </code>
/// A dive is complete or not there at all: whatever lacks a byte that it needs fails the whole log.
/// </remarks>
public sealed class QuilletNativeLogParser(int version) : IDiveLogParser
{
    public const int RecordSize = 32;
    public const int FinalRecordSize = 128;

    private const int SampleRateMsBeforeVersion9 = 10_000;
    private const int SecondsBetweenSamplesBeforeVersion9 = 10;

    private readonly int _lastOpening = RecordType.Opening0 + version switch { >= 16 => 9, >= 14 => 8, 13 => 7, >= 11 => 6, _ => 5 };
    private readonly int _lastClosing = RecordType.Closing0 + version switch { >= 13 => 7, >= 11 => 6, _ => 5 };

    public int Version { get; } = version;

    /// <summary>Versions 16 and 17 call it with a copy of every record but the final one.</summary>
    public ParseRecordDelegate? ParseRecord { get; set; }

    /// <summary>Versions 16 and 17 call it with a copy of every record that made or changed a sample.</summary>
    public ParseSampleDelegate? ParseSample { get; set; }

    /// <summary>The length of the log at the beginning of this memory; -1 when its final record is missing.</summary>
    public static int FindEnd(ReadOnlySpan<byte> memory)
    {
        for (var offset = 0; offset + FinalRecordSize <= memory.Length; offset += RecordSize)
        {
            if (memory[offset] == RecordType.Final && memory[offset + 1] == RecordType.FinalSecond) return offset + FinalRecordSize;
        }

        return -1;
    }

    /// <summary>Whether the dive had ended when these records were made. Searches from the end, where the record should be.</summary>
    public static bool HasClosingRecord(ReadOnlySpan<byte> records)
    {
        for (var offset = records.Length - RecordSize; offset >= 0; offset -= RecordSize)
        {
            if (records[offset] == RecordType.Closing0) return true;
        }

        return false;
    }

    /// <summary>So that their list isn't made too large, either: a log book reads thousands.</summary>
    public int CountSamples(ReadOnlySpan<byte> logData)
    {
        var count = 0;
        for (var offset = 0; offset < logData.Length;)
        {
            var type = logData[offset];
            var isFinalRecord = type == RecordType.Final && offset + 1 < logData.Length && logData[offset + 1] == RecordType.FinalSecond;
            if (type == RecordType.FreediveSamples) count += SampleRecords.MostFreediveSamples;
            else if (type is not (RecordType.Empty or RecordType.Final) && !IsState(type) && !(type == RecordType.SampleExtension && Version is < 9 or >= 13)) count++;
            offset += isFinalRecord ? FinalRecordSize : RecordSize;
        }

        return count;
    }

    public DiveLog GetDiveLog(byte[] logData) => Read(logData ?? throw new ArgumentNullException(nameof(logData)), wholeProfile: true);

    public DiveLog GetDiveLogInfo(ReadOnlySpan<byte> logData) => Read(logData, wholeProfile: false);

    // Compiled at its first call, for the reason given at DiveLogSample.ReadRecord.
    [MethodImpl(MethodImplOptions.AggressiveOptimization)]
    private DiveLog Read(ReadOnlySpan<byte> logData, bool wholeProfile)
    {
        var dive = new DiveLog
        {
            DiveLogHeader = new DiveLogHeader(),
            DiveLogFooter = new DiveLogFooter(),
            FinalLog = new FinalLog { Product = FinalLog.UNKNOWN_PRODUCT },
            IsCut = true,
        };
        if (Version < 9) dive.DiveLogHeader.SampleRateMs = SampleRateMsBeforeVersion9;

        var samples = new List<DiveLogSample>(wholeProfile ? CountSamples(logData) : 1);
        var hasHooks = Version >= 16 && (ParseRecord is not null || ParseSample is not null);
        var offset = 0;
        try
        {
            while (offset < logData.Length)
            {
                var type = logData[offset];
                if (type == RecordType.Final && logData[offset + 1] == RecordType.FinalSecond)
                {
                    dive.FinalLog = FinalRecord.Read(logData, offset, Version);
                    dive.IsCut = !HasClosingRecord(logData[..offset]);
                    offset += FinalRecordSize;
                    continue;
                }

                if (wholeProfile || IsState(type) || type == RecordType.DiveSample && SampleRecords.ChangesCircuit(logData[offset..], samples))
                {
                    var touched = type == RecordType.DiveSample ? AddDiveSample(logData, offset, dive, samples) : ReadRecord(type, logData, offset, dive, samples);
                    if (hasHooks) CallHooks(type, logData, offset, dive, samples, touched);
                }

                offset += RecordSize;
            }
        }
        catch (Exception ex) when (ex is ArgumentException or IndexOutOfRangeException)
        {
            throw new InvalidDataException($"The log is damaged: its record at byte {offset} is cut off or out of place.", ex);
        }

        dive.DiveLogSamples = samples;
        dive.DiveLogHeader.DisplayMode = dive.DiveLogHeader.Mode;
        return dive;
    }

    /// <summary>Answers the place of the sample that the record made.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private int AddDiveSample(ReadOnlySpan<byte> log, int offset, DiveLog dive, List<DiveLogSample> samples)
    {
        var (place, time) = (samples.Count, NextTime(dive, samples));
        CollectionsMarshal.SetCount(samples, place + 1);
        ref var sample = ref CollectionsMarshal.AsSpan(samples)[place];
        sample.ReadRecord(log[offset..], Version, dive.DiveLogHeader);
        sample.Time = time;
        return place;
    }

    /// <summary>Answers the place of the sample that the record made or changed, if any.</summary>
    private int? ReadRecord(byte type, ReadOnlySpan<byte> log, int offset, DiveLog dive, List<DiveLogSample> samples)
    {
        switch (type)
        {
            case RecordType.AveloSample when Version >= 16:
                var added = AddDiveSample(log, offset, dive, samples);
                SampleRecords.ApplyAvelo(log[offset..], ref CollectionsMarshal.AsSpan(samples)[added]);
                return added;

            case RecordType.FreediveSamples when Version >= 9:
                var first = samples.Count;
                SampleRecords.ReadFreediveSamples(log[offset..], NextTime(dive, samples), dive.DiveLogHeader, samples);
                return first;

            case >= RecordType.Opening0 and <= RecordType.Opening9 when IsState(type):
                StateRecords.ReadOpening(type - RecordType.Opening0, log, offset, Version, dive);
                return null;

            case >= RecordType.Closing0 and <= RecordType.Closing9 when IsState(type):
                StateRecords.ReadClosing(type - RecordType.Closing0, log, offset, Version, dive.DiveLogFooter);
                return null;

            case RecordType.SampleExtension when Version >= 13:
                CollectionsMarshal.AsSpan(samples)[^1].ReadExtension(log, offset, Version);
                return samples.Count - 1;

            case RecordType.Empty or RecordType.Final:
            case RecordType.Closing8 when Version >= 14:
                return null;

            default:
                if (Version >= 9) samples.Add(new DiveLogSample { RawBytes = log.Slice(offset, RecordSize).ToArray() });
                return null;
        }
    }

    private bool IsState(byte type)
        => type >= RecordType.Opening0 && type <= _lastOpening
            || type >= RecordType.Closing0 && type <= _lastClosing
            || type == RecordType.Closing9 && Version >= 16;

    /// <summary>Seconds in versions 7 and 8, milliseconds from 9 on; records kept raw count as steps too.</summary>
    private int NextTime(DiveLog dive, List<DiveLogSample> samples)
        => samples.Count * (Version < 9 ? SecondsBetweenSamplesBeforeVersion9 : dive.DiveLogHeader.SampleRateMs);

    private void CallHooks(byte type, ReadOnlySpan<byte> log, int offset, DiveLog dive, List<DiveLogSample> samples, int? touched)
    {
        var record = log.Slice(offset, Math.Min(RecordSize, log.Length - offset)).ToArray();
        if (touched is { } place) ParseSample?.Invoke(record, samples[place]);
        ParseRecord?.Invoke(type, record, dive);
    }
}
