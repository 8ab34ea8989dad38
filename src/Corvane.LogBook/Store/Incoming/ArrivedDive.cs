using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A dive that has come in and is decoded: all is done for it that can be done before it is its turn at the file.</summary>
internal sealed class ArrivedDive
{
    private readonly DiveLogDetails? _details;
    private readonly log_data _row;
    private readonly DetailsChange _firstDetails;

    /// <summary>The start by the dive computer's clock, which the diver may have put right.</summary>
    private readonly DateTime _recordedStart;

    /// <summary>Every installation that takes the log in stamps this number as if somebody had just written it.</summary>
    private readonly string? _recordedNumber;

    public ArrivedDive(DeliveredLog log)
    {
        var now = RemoteDateTime.UtcNow;
        _details = log.Details;
        (_row, var dive) = log.Open(now.ToUnixTimeStamp());
        dive.DiveLogDetails = LogDataDiveLogRetrieval.GetDiveLogDetails(_row, dive);
        StoredDivePatcher.BringUpToDate(_row, dive, now.ToUnixTimeStamp());
        (_recordedStart, _recordedNumber) = (dive.DiveLogDetails.DiveDate, dive.DiveLogDetails.DiveNumber.Value);
        if (_details is not null) Take(dive.DiveLogDetails, _details);
        _firstDetails = new(dive.DiveLogDetails, now);
    }

    public string DiveId => _row.log_id;

    /// <summary>Stores the dives within the caller's transaction. When one is there twice, the second meets the first.</summary>
    public static void Store(DatabaseConnection connection, IEnumerable<ArrivedDive> dives)
    {
        foreach (var different in dives.GroupBy(dive => dive.DiveId).SelectMany(same => same.Index()).GroupBy(dive => dive.Index, dive => dive.Item))
            StoreDifferent(connection, [.. different]);
    }

    private static void StoreDifferent(DatabaseConnection connection, ArrivedDive[] dives)
    {
        string[] ids = [.. dives.Select(dive => dive.DiveId)];
        var logs = new LogDataTablePersistence(connection);
        var details = StoredDetails.Read(connection, ids).ToDictionary(stored => stored.DiveId);

        logs.WriteLogData([.. dives.Select(dive => dive._row).ExceptBy(GetBetterCopies(logs, dives), row => row.log_id)]);
        DetailsChange.Write(connection, [.. dives.Select(dive => details.TryGetValue(dive.DiveId, out var stored) ? dive.Update(stored.ToDiveLogDetails()) : dive._firstDetails)]);
        connection.DeleteAll<DeletedLogs>(ids);
    }

    /// <summary>What a diver has written counts more than what the log tells, whenever that was.</summary>
    private static void Take(DiveLogDetails fromLog, DiveLogDetails other)
    {
        foreach (var field in DetailsField.All)
        {
            if (field.Of(other) is var theirs && (theirs.Timestamp > DateTime.MinValue || !string.IsNullOrEmpty(theirs.Value))) field.Set(fromLog, theirs);
        }

        if (HasStart(other)) fromLog.DiveDate = other.DiveDate;
    }

    /// <summary>Takes the texts that were edited later, and of two that were edited at the same time, or never, the one that says something.</summary>
    private void Merge(DiveLogDetails stored, DiveLogDetails other)
    {
        foreach (var field in DetailsField.All)
        {
            var (mine, theirs) = (field.Of(stored), field.Of(other));
            var isLater = EditTime(field, theirs).CompareTo(EditTime(field, mine));
            if (isLater > 0 || (isLater == 0 && string.IsNullOrEmpty(mine.Value))) field.Set(stored, theirs);
        }

        if (HasStart(other) && other.DiveDate != _recordedStart && (stored.DiveDate == _recordedStart || other.Timestamp > stored.Timestamp))
            stored.DiveDate = other.DiveDate;
    }

    private DateTime EditTime(DetailsField field, XMLNode text)
        => field.Name == nameof(DiveLogDetails.DiveNumber) && text.Value == _recordedNumber ? DateTime.MinValue : text.Timestamp;

    /// <summary>Details that have lost their date lie where clocks begin.</summary>
    private static bool HasStart(DiveLogDetails details) => details.DiveDate.Year > DateTime.UnixEpoch.Year;

    private DetailsChange Update(DiveLogDetails stored)
    {
        if (DiveLogDetailsPatcher.DetailsRequireUpdating(stored) && LogDataDiveLogRetrieval.TryGetDiveLog(_row) is { } dive)
        {
            dive.DiveLogDetails = stored;
            StoredDivePatcher.BringUpToDate(_row, dive, timeStamp: 0);
        }

        if (_details is not null) Merge(stored, _details);
        return new(stored, RemoteDateTime.UtcNow);
    }

    /// <summary>Logs nearer to what the dive computer wrote stay, if they can still be read.</summary>
    private static IEnumerable<string> GetBetterCopies(LogDataTablePersistence logs, ArrivedDive[] dives)
    {
        var formats = dives.ToDictionary(dive => dive.DiveId, dive => dive._row.format);
        return from stored in logs.GetLogDataSyncInfo(formats.Keys)
               where FormatWeight.Compare(stored.format, formats[stored.log_id]) == FormatWeight.WeightResult.Left
               where LogDataDiveLogRetrieval.TryGetDiveLog(logs.GetLogData(stored.log_id)!) is not null
               select stored.log_id;
    }
}
