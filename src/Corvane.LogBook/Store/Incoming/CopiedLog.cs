using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A log as it lies in another log book.</summary>
/// <param name="Dive">Decoded from the row.</param>
internal sealed record CopiedLog(log_data Row, DiveLog Dive, DiveLogDetails? Details) : DeliveredLog(Row.format!, [], Details: Details)
{
    internal override (log_data Row, DiveLog Dive) Open(uint now)
    {
        // The next sync takes it as changed now, and uploads it.
        Row.modified_unixtime = now;
        return (Row, Dive);
    }
}
