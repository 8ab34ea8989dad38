using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Store;
using Microsoft.Data.Sqlite;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Makes plain logs of what dive computers send, and names them. What has not come whole is refused: it could replace a good copy.</summary>
internal static class ReceivedLog
{
    private const int MemoryLength = 131_200;

    /// <summary>Answers the ids of the dives. Fails when one of them could not be read or stored.</summary>
    /// <param name="read">Runs on any thread.</param>
    public static async Task<IReadOnlyList<string>> Store(
        this ILocalCache localCache, DeviceResponse<byte[]> received, Func<DeviceResponse<byte[]>, IEnumerable<DeliveredLog>> read)
    {
        var import = await localCache.UpsertLogDataAsync([received], read, DiveOrigin.DiveComputer, CancellationToken.None);
        import.ThrowFirstError();
        return import.Ids;
    }

    /// <summary>Whether what kept one dive from being stored keeps the others out, too.</summary>
    public static bool ConcernsAllDives(Exception ex)
        => ex is SqliteException or UnauthorizedAccessException or OperationCanceledException or (IOException and not EndOfStreamException);

    /// <summary>The dives in a log that was read for the log book.</summary>
    /// <param name="folder">Keeps a copy of the log that came last, for support.</param>
    /// <param name="record">The dive's entry in the dive computer's list; none for its whole memory.</param>
    /// <param name="hasFinalRecord">Some dive computers leave it out of native logs.</param>
    public static IEnumerable<DeliveredLog> ReadDives(
        this DeviceResponse<byte[]> received, LogSupportedFormat format, string folder, string fileName, ManifestRecord? record, bool hasFinalRecord = true)
    {
        switch (format)
        {
            case LogSupportedFormat.QuilletNativeFormat:
                return [new("cv-qnf", received.ExpandWholeDive(folder, hasFinalRecord), fileName, record)];

            case LogSupportedFormat.BrennicLike:
                DeliveredLog[] dives = [.. ImportDiveUtil.ReadCvLog(received.ExpandDive(folder), fileName)];
                return dives.Length > 0 ? dives : throw new InvalidDataException("The log holds no whole dive.");

            default:
                return ImportDiveUtil.ReadCvLog(received.ExpandMemory(folder), fileName: null);
        }
    }

    /// <summary>One dive. Not all dive computers can compress: these send as much memory as the dive may take at most.</summary>
    public static byte[] ExpandDive(this DeviceResponse<byte[]> received, string folder)
    {
        if (received.IsCompressed) return Expand(received, DiveLogByteDecompression.DATA_FORMAT_SELECTIVE, folder);
        var memory = received.ReceivedBytes();
        return QuilletNativeLogParser.FindEnd(memory) is >= 0 and var end ? memory[..end] : memory;
    }

    /// <summary>One dive in the native form, whose last records tell that all of it has come.</summary>
    public static byte[] ExpandWholeDive(this DeviceResponse<byte[]> received, string folder, bool hasFinalRecord = true)
    {
        var log = received.ExpandDive(folder);
        return (hasFinalRecord ? QuilletNativeLogParser.FindEnd(log) >= 0 : QuilletNativeLogParser.HasClosingRecord(log)) ? log : throw new InvalidDataException("The log was cut short.");
    }

    /// <summary>The whole log memory of a dive computer of the oldest kind.</summary>
    private static byte[] ExpandMemory(this DeviceResponse<byte[]> received, string folder)
    {
        var memory = Expand(received, DiveLogByteDecompression.DATA_FORMAT_BRENNIC, folder);
        return memory.Length == MemoryLength ? memory : throw new InvalidDataException($"{memory.Length} bytes of memory came instead of {MemoryLength}.");
    }

    private static byte[] Expand(DeviceResponse<byte[]> received, uint dataFormat, string folder)
        => DiveLogByteDecompression.DecompressLog(received.ReceivedBytes(), dataFormat, folder)!;
}
