using Corvane.Dives;

namespace Corvane.LogBook.Store;

internal static class LogDataCreation
{
    /// <summary>
    /// Makes the row for bytes that have arrived, and answers with it the dive that they hold, samples and all: whoever
    /// stores the dive needs no second decoding. Bytes that don't decode to the end are refused.
    /// </summary>
    /// <param name="createdUnixTime">0 stands for now.</param>
    public static (log_data Row, DiveLog Dive) CreateLogData(string format, byte[] bytes, string? fileName, object? otherData = null, uint createdUnixTime = 0)
    {
        var handler = LogDataDiscriminator.GetFormatHandler(format) ?? throw new NotSupportedException($"There is no log format \"{format}\".");
        var created = createdUnixTime == 0 ? (uint)MachinePorts.Clock.GetUtcNow().ToUnixTimeSeconds() : createdUnixTime;
        var row = new log_data
        {
            created_unixtime = created,
            modified_unixtime = created,
            file_name = fileName,
            format = format,
            format_version = handler.Version,
        };

        var dive = handler.PopulateLogDataWithDataBytes(bytes, row, otherData);
        row.log_id = dive is null ? "" : DiveLogSerialNumberUtil.GetDiveID(dive);
        if (dive is null || row.log_id.Length == 0) throw Refusal("Invalid LogId " + row.log_id);
        if (string.IsNullOrEmpty(row.file_name)) throw Refusal("Invalid filename " + row.file_name);
        try
        {
            dive.DecodeSamples();
        }
        catch (Exception ex)
        {
            throw Refusal("Unable to get samples " + row.log_id, ex);
        }

        LogDataDiveLogRetrieval.InterpretDiveLogData(dive, row);
        return (row, dive);

        InvalidDataException Refusal(string reason, Exception? inner = null)
            => new($"LogDataTable.StoreLog: {reason} format[{handler.FormatName}]", inner);
    }
}
