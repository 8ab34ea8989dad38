using Corvane.LogBook.Store;
using Newtonsoft.Json;

namespace Corvane.LogBook.DiveSync;

/// <summary>What support reads about a plan. The texts are long, so they are made piece by piece while somebody writes them.</summary>
internal static class PlanningReports
{
    private const string NoteOnTimes = """
        Planned
        Note: the meta LastModifiedTimeStamps are mutated in the planning process to ensure the local writes and remote pushes are both the same time. This is violating good coding principles. However the processing of the following sync systems are complex and without and the meta used may change depending on time stamps. So it is easier to mutate in the planning process than to mutate in the actual processing. So this is easier to to do.
        * Refer to the above detail planning for accurate meta times and below are times used to write local and remote.

        """;

    public static IEnumerable<string> Details(
        IReadOnlyList<DetailsPlan> plans, IReadOnlyList<SyncV3Metadata> toDownload, IReadOnlyList<SyncV3Metadata> toUpload, IReadOnlyList<SyncV3Metadata> toInsert)
    {
        yield return "DetailsUpdatePlanList\n";
        foreach (var (index, plan) in plans.Index()) yield return $"{(index > 0 ? "\n" : "")}{plan.DiveId} [{plan.Plan}]\n{plan.ToReport()}\n";
        yield return "\n\n" + NoteOnTimes;
        yield return $"ToDownload: {toDownload.ToJson(Formatting.Indented)}\n";
        yield return $"ToUpload: {toUpload.ToJson(Formatting.Indented)}\n";
        yield return $"ToInsertAndUpdateResource: {toInsert.ToJson(Formatting.Indented)}";
    }

    /// <summary>How many of each there were, and how many shall move.</summary>
    public static string DiveLogs(SyncProcessContext context, SyncListing local, SyncListing cloud)
    {
        var (download, upload) = (context.ToDownloadResource, context.ToUploadResource);
        return string.Concat(
            $"Local       - log_data  [{local.RawLogs.Count}]\n",
            $"Localmeta   - DivesLogs [{local.DiveLogs.Count}]\n",
            $"LocalMeta\t- Details   [{local.Details.Count}]\n",
            $"LocalMeta\t- Deletes   [{local.Deletes.Count}]\n\n",
            $"Remote    - log_data  [{cloud.RawLogs.Count}]\n",
            $"RemoteMeta- DiveLogs  [{cloud.DiveLogs.Count}]\n",
            $"RemoteMeta- Details   [{cloud.Details.Count}]\n",
            $"RemoteMeta- Deletes   [{cloud.Deletes.Count}]\n\n",
            $"Download    - log_data  [{context.LogDataListToDownload.Count}]\n",
            $"Download\t- Dives     [{download.DiveLogMetas?.Count}]\n",
            $"Download\t- Details   [{download.DetailsMetas?.Count}]\n",
            $"Download\t- Deletes   [{download.DeletesMetas?.Count}]\n\n",
            $"Upload\t- log_data     [{context.LogDataListToUpload.Count}]\n",
            $"Upload\t- Dives     [{upload.DiveLogMetas?.Count}]\n",
            $"Upload\t- Details   [{upload.DetailsMetas?.Count}]\n",
            $"Upload\t- Deletes   [{upload.DeletesMetas?.Count}]\n");
    }

    /// <summary>The report on deleted dives, line by line.</summary>
    public static IEnumerable<string> Deletes(
        IReadOnlyDictionary<string, SyncV3Metadata> deletes,
        IReadOnlyCollection<LogDataSyncItem> remoteAlive,
        IReadOnlyCollection<LogDataSyncItem> remoteDead,
        IReadOnlyCollection<LogDataSyncItem> localAlive,
        IReadOnlyCollection<LogDataSyncItem> localDead)
    {
        yield return "Remote Delete Report";
        foreach (var line in SyncDiagnosticUtil.CreateDeleteItemListReport(deletes, remoteAlive, "Remote Alive: ")) yield return line;
        foreach (var line in SyncDiagnosticUtil.CreateDeleteItemListReport(deletes, remoteDead, "Remote Dead: ")) yield return line;
        yield return "\nLocal Delete Report";
        foreach (var line in SyncDiagnosticUtil.CreateDeleteItemListReport(deletes, localAlive, "Local Alive: ")) yield return line;
        foreach (var line in SyncDiagnosticUtil.CreateDeleteItemListReport(deletes, localDead, "Local Dead: ")) yield return line;
    }
}
