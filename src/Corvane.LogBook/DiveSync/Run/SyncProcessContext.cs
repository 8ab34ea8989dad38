using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>One run: what it works with, what it has found out and what it is going to do. Its listeners may keep it.</summary>
internal sealed class SyncProcessContext(
    AccountSession session, ILocalCache localCache, ISyncDataService dataService, ISyncCloudService cloudService, ISyncRawLogs rawLogs)
{
    /// <summary>The account and its log book, whichever is open by now. Its end cancels the run.</summary>
    public AccountSession Session { get; } = session;

    public string UserName => Session.Account.Config.AccountName;

    public ILocalCache LocalCache { get; } = localCache;
    public ISyncDataService DataService { get; } = dataService;
    public ISyncCloudService CloudService { get; } = cloudService;
    public ISyncRawLogs RawLogs { get; } = rawLogs;

    public SyncThreadState SyncState { get; set; }
    public ProgressProviderState ProgressProviderState { get; set; }

    /// <summary>The cloud's time when the run began, in whole seconds: with a fraction each run would find the cloud newer.</summary>
    public DateTime SyncedAt { get; set; }

    /// <summary>The latest change that the account's former runs have seen.</summary>
    public DateTime LastKnownSyncTime { get; set; }

    public SyncDataResource ToUploadResource { get; } = new();
    public SyncDataResource ToDownloadResource { get; } = new();
    public SyncDataResource ToInsertAndUpdateResource { get; } = new();
    public IReadOnlyList<LogDataSyncItem> LogDataListToUpload { get; set; } = [];
    public IReadOnlyList<LogDataSyncItem> LogDataListToDownload { get; set; } = [];

    /// <summary>The modes of the log book's dives, by their ids: only some modes are synced.</summary>
    public IReadOnlyDictionary<string, int> LogDataDTOHeaderModes { get; set; } = new Dictionary<string, int>();

    /// <summary>
    /// The cloud's records of details as it has listed them. The plan changes the times of the records in its lists, so whoever
    /// wants to know whether details are in step looks here. Details that are not here are not in the cloud.
    /// </summary>
    public IReadOnlyDictionary<string, SyncV3Metadata> CloudDetails { get; set; } = new Dictionary<string, SyncV3Metadata>();

    /// <summary>
    /// Dives that have outlived a deletion. The log that stands must get at least this modified_unixtime, here before anything is
    /// sent and then in the cloud: others see by it that the dive lives.
    /// </summary>
    public IReadOnlyDictionary<string, uint> OutlivedDeletions { get; set; } = new Dictionary<string, uint>();

    /// <inheritdoc cref="CloudChanges.Revivals"/>
    public IReadOnlyDictionary<string, Revival> Revivals { get; set; } = new Dictionary<string, Revival>();

    public SyncV3Result SyncV3Result { get; set; } = new();

    /// <summary>How the run has ended, in the words of the report; none while it works.</summary>
    public string? ProcessMessageStatus { get; set; }

    /// <summary>The run was stopped, or its account closed: nothing is wrong, and the diver hears nothing of it.</summary>
    public bool IsCancelled { get; set; }

    /// <summary>The diver waits for this run, and wants to read at once why it fails.</summary>
    public bool IsAskedFor { get; set; }

    /// <summary>Tells the account's other installations of a run that has succeeded.</summary>
    public Task Telling { get; set; } = Task.CompletedTask;

    /// <summary>Whether the run has succeeded, once all here have heard of it.</summary>
    public TaskCompletionSource<bool> End { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <summary>Records that the cloud has not taken although the run succeeded. Another run has to send them.</summary>
    public List<string> UnprocessedIds { get; set; } = [];

    /// <summary>The changes that the run set out to sync. A failed one gives them back.</summary>
    public int ChangeCount { get; set; }

    /// <summary>Counts the runs since one has done all its work, from 1. After an unfinished run, others may not have heard what it sent.</summary>
    public int Attempt { get; set; }

    /// <summary>The time in the account's status record when the run began, in Unix seconds; 0 when that isn't known.</summary>
    public uint SyncedStatus { get; set; }

    public bool FollowsUnfinishedRun => Attempt > 1;

    public DateTimeLog EntireProcessTimeLog { get; } = new();
    public DateTimeLog SyncProcessTimeLog { get; } = new();
    public DateTimeLog UIProcessTimeLog { get; } = new();

    // For the report. The two in pieces are long, and made while they are written.
    public IEnumerable<string> DetailPlanningReport { get; set; } = [];
    public string? DiveLogPlanningReport { get; set; }
    public IEnumerable<string> DeleteReport { get; set; } = [];
    public string? OrrerySyncReport { get; set; }
    public List<string> MergeReports { get; } = [];
    public List<string> Logs { get; } = [];

    /// <summary>The latest change of details and deletions that the run moved; the earliest time when it moved none.</summary>
    public DateTime GetLatestModifiedDateTime() => Max(GetLastLocalDateTime(), GetLastRemoteDateTime());

    public DateTime GetLastRemoteDateTime() => GetLastModifiedDateTime([.. ToDownloadResource.DetailsMetas ?? [], .. ToDownloadResource.DeletesMetas ?? []]);

    public DateTime GetLastLocalDateTime() => GetLastModifiedDateTime([.. ToUploadResource.DetailsMetas ?? [], .. ToUploadResource.DeletesMetas ?? []]);

    public static DateTime GetLastModifiedDateTime(IReadOnlyList<SyncV3Metadata>? metadata)
        => metadata is { Count: > 0 } ? metadata.Max(record => record.LastModifiedServerTime) : DateTime.SpecifyKind(DateTime.MinValue, DateTimeKind.Utc);

    private static DateTime Max(DateTime one, DateTime other) => one > other ? one : other;
}
