using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>A dive on its way into a file. Its log is read when a format asks for it, which fails if it is missing or damaged.</summary>
/// <param name="cached">The dive as the diver sees it, without its samples.</param>
internal sealed class ExportedDive(DatabaseConnection logBook, DiveLog cached)
{
    private log_data? _logData;
    private DiveLog? _diveLog;

    public DiveLog Cached => cached;

    /// <summary>The raw log.</summary>
    public log_data LogData => _logData ??= logBook.Find<log_data>(DiveLogSerialNumberUtil.GetDiveID(cached)) ?? throw Missing();

    /// <summary>The dive with its details and all samples, and between these records that are kept as raw bytes.</summary>
    public DiveLog DiveLog => _diveLog ??= Read();

    /// <summary>Set by a format whose files have names of their own.</summary>
    public string? FileName { get; set; }

    private static InvalidDataException Missing() => new(DiveExportMessages.MISSING_DATA);

    private DiveLog Read()
    {
        var dive = LogDataDiveLogRetrieval.GetDiveLog(LogData) ?? throw Missing();
        dive.DiveLogDetails = cached.DiveLogDetails;
        return dive;
    }
}
