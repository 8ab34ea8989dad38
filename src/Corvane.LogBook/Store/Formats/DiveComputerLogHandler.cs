using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>Logs kept byte for byte as a dive computer wrote them, compressed in the first data field.</summary>
internal abstract class DiveComputerLogHandler(string formatName) : ILogDataFormatHandler
{
    public string FormatName => formatName;

    public int Version => 0;

    public virtual DiveLog? PopulateLogDataWithDataBytes(byte[] bytes, log_data row, object? otherData)
    {
        var parser = RawDiveLogParserDecider.Decide(bytes);
        SampleLimit.Check(parser.CountSamples(bytes));
        var dive = parser.GetDiveLog(bytes);
        if (dive is null) return null;
        Complete(dive, row);
        TimeSamples(dive);
        if (string.IsNullOrEmpty(row.file_name)) row.file_name = DiveLogFileNameUtils.GetDiveLogFileName(dive);
        row.data_bytes_1 = bytes.ToCompressedByteArray();
        return dive;
    }

    public int CountSamples(log_data row) => row.GetStored().ReadCompressed(bytes => RawDiveLogParserDecider.Decide(bytes).CountSamples(bytes));

    public DiveLog? GetDiveLog(log_data row)
    {
        var dive = row.GetStored().ReadCompressed(bytes => RawDiveLogParserDecider.Decide(bytes).GetDiveLogInfo(bytes));
        if (dive is null) return null;
        Complete(dive, row);
        dive.DiveLogSamples = new DeferredSamples(() =>
        {
            var bytes = GetBytes(row);
            return TimeSamples(RawDiveLogParserDecider.Decide(bytes).GetDiveLog(bytes)!);
        });
        return dive;
    }

    public virtual DiveLogDetails GetDiveDetails(log_data row, DiveLog dive) => DetailsFromDive.Make(row, dive);

    public ExtractLogDataResult ExtractLogDataForFile(log_data row)
    {
        // The bytes are no longer compressed as they were in the file that they came from.
        var name = string.IsNullOrEmpty(row.file_name) && GetDiveLog(row) is { } dive ? ExtractLogDataResult.NameOf(dive) : row.file_name;
        return new(GetBytes(row), row.file_name ?? "", Path.ChangeExtension(name, DiveLogFileExtensionConstants.UNCOMPRESSED_LEGACY_LOG_EXTENSION) ?? "");
    }

    /// <summary>Adds what the log itself does not tell.</summary>
    protected virtual void Complete(DiveLog dive, log_data row)
    {
        dive.DbVersion = DataService.CURRENT_DB_VERSION;
        dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.GetDisplayMode(dive.DiveLogHeader.Mode, dive.DiveLogSamples);
    }

    private static byte[] GetBytes(log_data row) => row.GetStored().FromCompressedByteArray();

    private static IReadOnlyList<DiveLogSample> TimeSamples(DiveLog dive)
    {
        LogDataUtil.PopulateSampleTimeStamp((IList<DiveLogSample>)dive.DiveLogSamples, UnitConverter.MsToSeconds(dive.DiveLogHeader.SampleRateMs));
        return dive.DiveLogSamples;
    }
}
