using System.Buffers.Binary;
using System.Globalization;
using System.Text;
using Corvane.Dives;
using Newtonsoft.Json;

namespace Corvane.LogBook.Store;

/// <summary>
/// Dives whose raw log is not there any more, or never was: the rows of the older tables as JSON, the summary compressed
/// in the first data field and the samples in the second.
/// </summary>
internal sealed class CVLogCloudDBFormatHandler : ILogDataFormatHandler
{
    private const int PrefixLength = 4;

    public string FormatName => "cv-clouddb";

    public int Version => 0;

    /// <summary>The length of the summary as 32 little-endian bits, the summary, and the samples.</summary>
    public static byte[] GetStorableBytes(dive_logs summary, IEnumerable<dive_log_records> samples)
    {
        var json = Encoding.UTF8.GetBytes(summary.ToJson());
        var prefix = new byte[PrefixLength];
        BinaryPrimitives.WriteInt32LittleEndian(prefix, json.Length);
        return [.. prefix, .. json, .. Encoding.UTF8.GetBytes(samples.ToJson())];
    }

    public DiveLog? PopulateLogDataWithDataBytes(byte[] bytes, log_data row, object? otherData)
    {
        var length = BinaryPrimitives.ReadUInt32LittleEndian(bytes);
        if (length > bytes.Length - PrefixLength) throw new InvalidDataException($"A stored dive of {bytes.Length} bytes cannot hold a summary of {length}.");
        var end = PrefixLength + (int)length;
        row.data_bytes_1 = bytes[PrefixLength..end].ToCompressedByteArray();
        row.data_bytes_2 = bytes[end..].ToCompressedByteArray();
        return GetDiveLog(row);
    }

    public int CountSamples(log_data row) => ReadText(row.data_bytes_2).CountJsonObjects();

    public DiveLog? GetDiveLog(log_data row)
    {
        var summary = GetSummary(row);
        var dive = summary.DiveLog ?? DiveLogMapping.ToDiveLog(summary);
        var (header, figures) = (dive.DiveLogHeader, dive.InterpretedLogData);
        if (summary.HasUnevenIntervals) header.SampleRateMs = -1;
        // For a dive with a profile it is worked out anew.
        figures.AverageDepth = dive.ToldAverageDepth ?? figures.AverageDepth;
        dive.DiveLogSamples = new DeferredSamples(() => DiveLogMapping.ToDiveLogRecords(GetSamples(row, summary), header.SampleRateMs));
        header.DisplayMode = GetDisplayMode(dive);

        // Older computers count their versions in decimal digits: 0x45 is 45.
        if (summary.DiveLog is null && dive.FinalLog.Product is not (FinalLog.HESSIK_PRODUCT or FinalLog.LORRIN_PRODUCT)
            && uint.TryParse(header.FirmwareVersion.ToString("X2", CultureInfo.InvariantCulture), CultureInfo.InvariantCulture, out var version))
        {
            header.FirmwareVersion = version;
        }

        return dive;
    }

    public DiveLogDetails GetDiveDetails(log_data row, DiveLog dive) => DetailsFromDive.Make(row, dive);

    public ExtractLogDataResult ExtractLogDataForFile(log_data row)
    {
        var summary = GetSummary(row);
        var json = new { info = summary, samples = GetSamples(row, summary) }.ToJson(Formatting.Indented);
        return new(Encoding.UTF8.GetBytes(json), row.file_name ?? "", $"{ExtractLogDataResult.NameOf(GetDiveLog(row)!)}_{FormatName}.json");
    }

    private static WholeSummary GetSummary(log_data row) => Read<WholeSummary>(row.data_bytes_1);

    private static dive_log_records[] GetSamples(log_data row, WholeSummary summary)
        => summary.DiveLog is null ? Read<dive_log_records[]>(row.data_bytes_2) : Read<WholeSample[]>(row.data_bytes_2);

    private static string ReadText(byte[]? blob) => Encoding.UTF8.GetString(blob?.FromCompressedByteArray() ?? []);

    private static T Read<T>(byte[]? blob) => ReadText(blob).FromJson<T>() ?? throw new InvalidDataException($"A stored dive has no {typeof(T).Name}.");

    /// <summary>A dive whose samples are damaged still has the rest.</summary>
    private static int GetDisplayMode(DiveLog dive)
    {
        try
        {
            return DiveLogModeUtils.GetDisplayMode(dive.DiveLogHeader.Mode, dive.DiveLogSamples);
        }
        catch (Exception ex) when (ex is JsonException or InvalidDataException)
        {
            return dive.DiveLogHeader.Mode;
        }
    }
}
