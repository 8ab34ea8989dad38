using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A raw log as the cloud keeps it. It keeps the cloud's times.</summary>
internal sealed record CloudLog(log_data Row) : DeliveredLog(Row.format ?? "", [], Row.file_name)
{
    internal override (log_data Row, DiveLog Dive) Open(uint now)
    {
        var dive = LogDataDiveLogRetrieval.GetDiveLog(Row) ?? throw new InvalidDataException($"There is no dive in the log {Row.log_id}.");
        dive.DecodeSamples();
        return (Row, dive);
    }
}
