using Corvane.Dives;

namespace Corvane.LogBook.Store;

/// <summary>A dive that has come in and is decoded: all is done for it that can be done before it is its turn at the file.</summary>
internal sealed class ArrivedDive
{
    private readonly DeliveredLog _log;
    private readonly log_data _row;
    private readonly DiveLog _dive;

    public ArrivedDive(DeliveredLog log)
    {
        _log = log;
        var now = RemoteDateTime.UtcNow.ToUnixTimeStamp();
        (_row, _dive) = LogDataCreation.CreateLogData(log.Format, log.Bytes, log.FileName, log.OtherData, log.CreatedUnixTime == 0 ? now : log.CreatedUnixTime);
        _dive.DiveLogDetails = LogDataDiveLogRetrieval.GetDiveLogDetails(_row, _dive);
        StoredDivePatcher.BringUpToDate(_row, _dive, now);
    }

    public string DiveId => _row.log_id;

    /// <summary>Within the caller's transaction.</summary>
    public void Store(DatabaseConnection connection)
    {
        if (!HasBetterCopy(connection)) connection.InsertOrReplace(_row);
        var isNew = true;
        if (StoredDetails.Read(connection, [DiveId]) is [var stored])
        {
            isNew = false;
            _dive.DiveLogDetails = stored.ToDiveLogDetails();
            StoredDivePatcher.BringUpToDate(_row, _dive, 0);
        }

        if (_log.Details is not null) Merge(_dive.DiveLogDetails, _log.Details, prefersOther: isNew);
        DetailsChange.Write(connection, new DetailsChange(_dive.DiveLogDetails, RemoteDateTime.UtcNow));
        connection.Delete<DeletedLogs>(DiveId);
    }

    /// <summary>
    /// Takes the texts that were edited later, and of two that were edited at the same time, or never, the one that says something.
    /// </summary>
    /// <param name="prefersOther">Whether the other's text counts when both say something.</param>
    private static void Merge(DiveLogDetails details, DiveLogDetails other, bool prefersOther)
    {
        foreach (var field in DetailsField.All)
        {
            var (mine, theirs) = (field.Of(details), field.Of(other));
            var isLater = theirs.Timestamp.CompareTo(mine.Timestamp);
            var isFuller = !string.IsNullOrEmpty(theirs.Value) && (prefersOther || string.IsNullOrEmpty(mine.Value));
            if (isLater > 0 || (isLater == 0 && isFuller)) field.Set(details, theirs);
        }
    }

    /// <summary>A log nearer to what the dive computer wrote stays, if it can still be read.</summary>
    private bool HasBetterCopy(DatabaseConnection connection)
        => connection.QueryValues<string>("SELECT format FROM log_data WHERE log_id=?", DiveId) is [var format]
            && FormatWeight.Compare(format, _row.format) == FormatWeight.WeightResult.Left
            && LogDataDiveLogRetrieval.TryGetDiveLog(connection.Find<log_data>(DiveId)!) is not null;
}
