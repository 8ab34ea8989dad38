/*
 * Holds, for each step of a sync, the records it changed and the reason if it failed, with one
 * subclass for the local side and one for the remote. The changes of an earlier report can be
 * merged into a later one.
 */
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>What a sync run changed on one side, and what failed there. A step without a failure has succeeded.</summary>
internal abstract class SyncV3Report
{
    public SyncFailureReason? DiveLogFailureReason { get; set; }
    public SyncFailureReason? DetailsFailureReason { get; set; }
    public SyncFailureReason? DeletesFailureReason { get; set; }
    public SyncFailureReason? LogDataFailureReason { get; set; }

    public IReadOnlyList<SyncV3Metadata>? DiveLogsChanged { get; set; }
    public IReadOnlyList<SyncV3Metadata>? DetailsChanged { get; set; }
    public IReadOnlyList<SyncV3Metadata>? DeletesChanged { get; set; }
    public IReadOnlyList<LogDataSyncItem>? LogDataChanged { get; set; }

    /// <summary>
    /// Failure reasons are not taken over. Where both reports have a record with the same Id, this
    /// one's stays: Ids 1, 2 joined with earlier 2, 3 give 1, 2, 3. Lists that were null become
    /// empty.
    /// </summary>
    public void AddChangesOf(SyncV3Report earlier)
    {
        DiveLogsChanged = Join(DiveLogsChanged, earlier.DiveLogsChanged);
        DetailsChanged = Join(DetailsChanged, earlier.DetailsChanged);
        DeletesChanged = Join(DeletesChanged, earlier.DeletesChanged);
        // Compares whole items by their own equality, not by an Id.
        LogDataChanged = [.. (LogDataChanged ?? []).Union(earlier.LogDataChanged ?? [])];

        static IReadOnlyList<SyncV3Metadata> Join(IReadOnlyList<SyncV3Metadata>? records, IReadOnlyList<SyncV3Metadata>? earlier)
            => [.. (records ?? []).UnionBy(earlier ?? [], record => record.Id)];
    }
}

internal sealed class LocalSyncV3Report : SyncV3Report;

internal sealed class RemoteSyncV3Report : SyncV3Report;
