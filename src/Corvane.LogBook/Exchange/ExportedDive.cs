using Corvane.Dives;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.Exchange;

/// <summary>A dive on its way into a file, read anew from the log book.</summary>
/// <param name="logData">Its raw log; none when the log book has lost it.</param>
/// <param name="details">What the diver knows of the dive.</param>
internal sealed class ExportedDive(log_data? logData, DiveLogDetails details)
{
    private readonly Lazy<DiveLog> _diveLog = new(() => Read(logData, details));

    public log_data LogData => logData ?? throw new InvalidDataException(DiveExportMessages.MISSING_DATA);

    /// <summary>With its details, and its whole profile in recorded order, the records kept raw among the samples. Fails when it cannot be decoded.</summary>
    public DiveLog DiveLog => _diveLog.Value;

    /// <summary>Set by a format whose files have names of their own; otherwise the diver chooses one, or it is made from the dive.</summary>
    public string? FileName { get; set; }

    private static DiveLog Read(log_data? row, DiveLogDetails details)
    {
        if (row is null || LogDataDiveLogRetrieval.GetDiveLog(row) is not { } dive) throw new InvalidDataException(DiveExportMessages.MISSING_DATA);
        dive.DiveLogDetails = details;
        return dive;
    }
}
