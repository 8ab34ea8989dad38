using Corvane.Dives;
using Corvane.LogBook.Uddf;

namespace Corvane.LogBook.Store;

/// <summary>A dive on its way into the log book: its bytes, the format that reads them, and what came with them.</summary>
/// <param name="FileName">Only logs of dive computers can do without: one is made up for them.</param>
/// <param name="OtherData">For example the entry in the dive computer's list.</param>
/// <param name="CreatedUnixTime">0 stands for now.</param>
/// <param name="Details">What a diver noted about the dive elsewhere.</param>
public record DeliveredLog(
    string Format, byte[] Bytes, string? FileName = null, object? OtherData = null, uint CreatedUnixTime = 0, DiveLogDetails? Details = null)
{
    /// <summary>Written down from a dive that had been read from its log: where there is such a log, that stays.</summary>
    internal bool IsTranscript { get; init; }

    /// <summary>The log book had the dive already, in another place. So nobody takes it in now, and it keeps its times.</summary>
    internal bool IsMoved { get; init; }

    /// <summary>The dive sites of the file that the log comes from, by their ids.</summary>
    internal IReadOnlyDictionary<string, UddfSite>? Sites { get; init; }

    /// <summary>How much of its source has been read with this log: 1 is all.</summary>
    internal double ReadSoFar { get; init; } = 1;

    /// <summary>The row for the log, and the dive in it. Bytes that don't decode to the end are refused.</summary>
    /// <param name="now">Unix seconds.</param>
    internal virtual (log_data Row, DiveLog Dive) Open(uint now)
        => LogDataCreation.CreateLogData(Format, Bytes, FileName, OtherData, CreatedUnixTime == 0 ? now : CreatedUnixTime);
}
