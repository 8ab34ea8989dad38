/*
 * Holds the outcome of one sync run: a status code, the first failure, and one report of changes
 * and failures for each side. A result starts as a success, and Conclude, called once both reports
 * are set, turns the failures in them into the final code and reason. The thread controller judges
 * the run by the code alone, and writes code and reason itself when an exception breaks the run
 * off.
 */
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>What became of a run.</summary>
internal sealed class SyncV3Result
{
    public const int STATUS_SUCCESS = 0;
    public const int STATUS_ERROR_CloudDiveLogSyncMetaResult = 1;
    public const int STATUS_ERROR_CloudDiveLogDetailsSyncMetaResult = 2;
    public const int STATUS_ERROR_CloudDeleteSyncMetaResult = 3;
    public const int STATUS_ERROR_LOCAL_DIVELOG = 4;
    public const int STATUS_ERROR_LOCAL_DIVEDETAILS = 5;
    public const int STATUS_ERROR_REMOTE_DIVELOG = 6;
    public const int STATUS_ERROR_REMOTE_DIVEDETAILS = 7;
    public const int STATUS_ERROR_REMOTE_DIVEDELETES = 8;
    public const int STATUS_ERROR_REMOTE_LOGDATA_SEND = 9;

    /// <summary>The cloud's raw logs could not be listed, or something failed that no report has.</summary>
    public const int STATUS_ERROR_UNIDENTIFIED_NO_REPORTED_ERROR = 10;

    /// <summary>
    /// Must stay 0 unless the run has failed: any other value makes the run end with the error
    /// event.
    /// </summary>
    public int StatusCode { get; set; } = STATUS_SUCCESS;

    /// <summary>The first failure; code 0 while there is none.</summary>
    public SyncFailureReason SyncFailReason { get; set; } = new(0);

    public LocalSyncV3Report LocalChangeReport { get; set; } = new();
    public RemoteSyncV3Report RemoteChangeReport { get; set; } = new();

    /// <summary>Says how the run has ended, once both reports are there.</summary>
    public void Conclude()
    {
        // A failure in a report outranks a code set before: with StatusCode 2 and failed local
        // details, the run ends with 5 and the reason of the details. With no failure in a report,
        // a reason set before keeps its own code.
        if (GetSyncFailureReasons() is [var first, ..])
            (StatusCode, SyncFailReason) = (GetFailureStatusCode(StatusCode), first);
        else if ((LocalChangeReport.LogDataFailureReason ?? LocalChangeReport.DeletesFailureReason) is { } other)
            (StatusCode, SyncFailReason) = (STATUS_ERROR_UNIDENTIFIED_NO_REPORTED_ERROR, other);
    }

    /// <summary>Counts what an earlier attempt of the same run has changed.</summary>
    public void AddChangesOf(SyncV3Result earlier)
    {
        // Only the changes are taken over; the status and reason of the earlier attempt are left
        // behind.
        LocalChangeReport.AddChangesOf(earlier.LocalChangeReport);
        RemoteChangeReport.AddChangesOf(earlier.RemoteChangeReport);
    }

    /// <summary>All failures, those of this side first.</summary>
    public List<SyncFailureReason> GetSyncFailureReasons()
    {
        // Keep this order in step with GetFailureStatusCode, since Conclude pairs the first reason
        // here with the first match there. Local failures of raw logs and deletions are not
        // listed; Conclude looks at them only when this list is empty.
        SyncFailureReason?[] reasons =
        [
            LocalChangeReport.DiveLogFailureReason,
            LocalChangeReport.DetailsFailureReason,
            RemoteChangeReport.DiveLogFailureReason,
            RemoteChangeReport.DetailsFailureReason,
            RemoteChangeReport.DeletesFailureReason,
            RemoteChangeReport.LogDataFailureReason,
            SyncFailReason.Code > 0 ? SyncFailReason : null,
        ];
        return [.. reasons.OfType<SyncFailureReason>()];
    }

    /// <param name="code">Stands when no report has a failure.</param>
    public int GetFailureStatusCode(int code) => this switch
    {
        { LocalChangeReport.DiveLogFailureReason: not null } => STATUS_ERROR_LOCAL_DIVELOG,
        { LocalChangeReport.DetailsFailureReason: not null } => STATUS_ERROR_LOCAL_DIVEDETAILS,
        { RemoteChangeReport.DiveLogFailureReason: not null } => STATUS_ERROR_REMOTE_DIVELOG,
        { RemoteChangeReport.DetailsFailureReason: not null } => STATUS_ERROR_REMOTE_DIVEDETAILS,
        { RemoteChangeReport.DeletesFailureReason: not null } => STATUS_ERROR_REMOTE_DIVEDELETES,
        { RemoteChangeReport.LogDataFailureReason: not null } => STATUS_ERROR_REMOTE_LOGDATA_SEND,
        _ => code,
    };

    public List<SyncV3Metadata> GetLocalChanges() => ChangesOf(LocalChangeReport);

    public List<SyncV3Metadata> GetRemoteChanges() => ChangesOf(RemoteChangeReport);

    /// <summary>
    /// A list that is null counts as empty, and a record that is in two lists comes twice.
    /// </summary>
    private static List<SyncV3Metadata> ChangesOf(SyncV3Report report)
        => [.. report.DiveLogsChanged ?? [], .. report.DetailsChanged ?? [], .. report.DeletesChanged ?? []];
}
