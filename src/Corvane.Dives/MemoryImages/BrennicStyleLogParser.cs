using static System.Buffers.Binary.BinaryPrimitives;

namespace Corvane.Dives;

/// <summary>
/// Reads the log memory of the older dive computers: a ring of 128 KiB in which a dive is an opening block, rows of
/// samples and a closing block, and behind it the final record. A log may also be one dive cut from the ring.
/// </summary>
/// <remarks>
/// <code>
/// mark    block or row                     length
/// 0xFFFF  opening block, then its number   128
/// 0xFFFE  closing block, then its number   128
/// 0xFFFD  final record, at the very end    128
/// 0xFFFC  info events, last in the ring    2,560    from log version 4, whole images only
/// 0xFF..  or sixteen zeros: no sample
/// others  sample row                       16, or 32 from selective download
/// </code>
/// </remarks>
public sealed class BrennicStyleLogParser : IDiveLogParser
{
    private const int BlockLength = 128;
    private const int RingLength = 0x20000;
    private const int WholeImageLength = RingLength + BlockLength;
    private const int InfoEventsLength = 2_560;
    private const int OpeningMark = 0xFFFF;
    private const int ClosingMark = 0xFFFE;
    private const int FinalMark = 0xFFFD;
    private const int InfoEventsMark = 0xFFFC;
    private const int ErasedNumber = 0xFFFF;
    private const int SecondsBetweenSamples = 10;

    public int CountSamples(ReadOnlySpan<byte> logData) => logData.Length / MemoryImageLayout.PlainRowLength;

    public DiveLog? GetDiveLog(byte[] logData) => GetDiveLogs(logData) is [var first, ..] ? first : null;

    /// <summary>The complete dives in ring order, from the first opening block on.</summary>
    public static IReadOnlyList<DiveLog> GetDiveLogs(byte[] logData)
    {
        var finalLog = GetFinalLog(logData);
        var layout = new MemoryImageLayout(finalLog.LogVersion, isSelectiveDive(logData));
        var dives = new List<DiveLog>();
        foreach (var (opening, closing) in FindDives(logData, layout.RowLength))
        {
            var header = layout.ReadOpeningBlock(logData.AsSpan(opening, BlockLength));
            var samples = new List<DiveLogSample>();
            foreach (var row in Rows(logData, opening, closing, layout.RowLength))
            {
                var sample = layout.ReadSample(logData.AsSpan(row, layout.RowLength));
                sample.Time = samples.Count * SecondsBetweenSamples;
                samples.Add(sample);
                header.Mode = DiveLogModeUtils.GetBrennicStyleDiveMode(sample.CircuitMode, sample.CircuitSwitchType);
            }

            header.DisplayMode = header.Mode;
            dives.Add(new DiveLog
            {
                DiveLogHeader = header,
                DiveLogFooter = layout.ReadClosingBlock(logData.AsSpan(closing, BlockLength), header.TempUnitSystem),
                FinalLog = finalLog,
                DiveLogSamples = samples,
                IsCut = !HasFinalRecord(logData),
            });
        }

        return dives;
    }

    /// <summary>
    /// One log for every complete dive of a whole image, each with the final record behind it. The log version is written
    /// into that record, since only the whole image tells it.
    /// </summary>
    public static IReadOnlyList<byte[]> SplitData(byte[] image)
    {
        var version = GetLogVersion(image);
        var finalRecord = image[^BlockLength..];
        if (version >= 0) finalRecord[12] = (byte)version;
        return
        [
            .. FindDives(image, isSelectiveDive(image) ? MemoryImageLayout.SelectiveRowLength : MemoryImageLayout.PlainRowLength)
                .Select(dive => (Start: dive.Opening, End: dive.Closing + BlockLength))
                .Select(dive => (byte[])(dive.Start < dive.End
                    ? [.. image.AsSpan(dive.Start..dive.End), .. finalRecord]
                    : [.. image.AsSpan(dive.Start..RingEnd(image)), .. image.AsSpan(0, dive.End), .. finalRecord])),
        ];
    }

    public static FinalLog GetFinalLog(byte[] logData)
    {
        if (!HasFinalRecord(logData)) return new FinalLog { LogVersion = -1, Product = FinalLog.UNKNOWN_PRODUCT };
        var finalLog = FinalRecord.Read(logData, logData.Length - BlockLength, version: 0);
        finalLog.LogVersion = GetLogVersion(logData);
        finalLog.Product = GetProduct(logData);
        return finalLog;
    }

    /// <summary>−1 without a final record. Version 4 calls itself 3, but keeps info events at the end of the ring.</summary>
    public static int GetLogVersion(byte[] logData)
    {
        if (!HasFinalRecord(logData)) return -1;
        var version = logData[^(BlockLength - 12)];
        return version == 3 && logData.Length == WholeImageLength && Word(logData, RingLength - InfoEventsLength) == InfoEventsMark ? 4 : version;
    }

    public static int GetProduct(byte[] logData)
    {
        if (!HasFinalRecord(logData)) return FinalLog.UNKNOWN_PRODUCT;
        var product = logData[^(BlockLength - 13)];
        var softwareVersion = logData[^(BlockLength - 10)];
        if (product != 0) return product;
        if (GetLogVersion(logData) > 3) return FinalLog.BRENNIC_PRODUCT;
        return softwareVersion switch
        {
            >= 64 and <= 105 => FinalLog.DUNNEL_PRODUCT,
            > 25 => FinalLog.UNKNOWN_PRODUCT,
            _ => FinalLog.FENDLE_PRODUCT,
        };
    }

    /// <summary>
    /// Whether rows are 32 bytes long, and not 16. A single dive does not say so, but there is a row every ten seconds: the
    /// length that fits the dive's duration better is the right one.
    /// </summary>
    public static bool isSelectiveDive(byte[] logData)
    {
        if (logData.Length == WholeImageLength || GetProduct(logData) == FinalLog.BRENNIC_PRODUCT) return false;
        var (opening, closing) = FindDives(logData, MemoryImageLayout.PlainRowLength).FirstOrDefault();
        if (closing <= opening) return true;

        var seconds = (long)ReadUInt32BigEndian(logData.AsSpan(closing + 12)) - ReadUInt32BigEndian(logData.AsSpan(opening + 12));
        // The clock stood still, as it may in the oldest computers. They still have counted the minutes of the dive.
        if (seconds == 0) seconds = Word(logData, closing + 6) * 60;
        return Difference(MemoryImageLayout.SelectiveRowLength) <= Difference(MemoryImageLayout.PlainRowLength);

        long Difference(int rowLength) => Math.Abs((closing - opening - BlockLength) / rowLength * SecondsBetweenSamples - seconds);
    }

    private static bool HasFinalRecord(byte[] log)
        => log.Length >= BlockLength
            ? Word(log, log.Length - BlockLength) == FinalMark
            : throw new InvalidDataException($"A log of {log.Length} bytes is too short for its final record.");

    /// <summary>
    /// Opening and closing block of each complete dive. An opening block is dropped when the next closing block has another
    /// number. The ring is walked twice, so that a dive across its end is found too.
    /// </summary>
    private static IEnumerable<(int Opening, int Closing)> FindDives(byte[] log, int rowLength)
    {
        var end = RingEnd(log);
        int? first = null;
        int? opening = null;
        for (var pass = 1; pass <= 2; pass++)
        {
            for (var offset = 0; offset + rowLength <= end;)
            {
                if (pass == 2 && offset >= first) yield break;
                if (IsBlock(log, offset, OpeningMark))
                {
                    opening = offset;
                    first ??= offset;
                }
                else if (IsBlock(log, offset, ClosingMark) && first is not null)
                {
                    if (opening is { } start && Word(log, start + 2) == Word(log, offset + 2)) yield return (start, offset);
                    opening = null;
                }
                else
                {
                    offset += rowLength;
                    continue;
                }

                offset += BlockLength;
            }

            if (first is null) yield break;
        }
    }

    private static IEnumerable<int> Rows(byte[] log, int opening, int closing, int rowLength)
    {
        var end = RingEnd(log);
        var offset = opening + BlockLength;
        while (offset != closing)
        {
            if (offset + rowLength > end)
            {
                offset = 0;
                continue;
            }

            if (log[offset] != 0xFF && log.AsSpan(offset, MemoryImageLayout.PlainRowLength).ContainsAnyExcept((byte)0)) yield return offset;
            offset += rowLength;
        }
    }

    private static int RingEnd(byte[] log)
    {
        if (!HasFinalRecord(log)) return log.Length;
        var hasInfoEvents = log.Length == WholeImageLength && GetLogVersion(log) > 3;
        return log.Length - BlockLength - (hasInfoEvents ? InfoEventsLength : 0);
    }

    private static bool IsBlock(byte[] log, int offset, int mark)
        => Word(log, offset) == mark && Word(log, offset + 2) != ErasedNumber && offset + BlockLength <= log.Length;

    private static int Word(byte[] log, int offset) => ReadUInt16BigEndian(log.AsSpan(offset));
}
