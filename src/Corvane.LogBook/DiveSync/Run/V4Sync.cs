/*
 * Carries one sync run through: it gathers what the cloud and the log book hold, weighs the
 * deletions, plans, and then alters the log book first and the cloud second. The context hands
 * listings, plans and the result from step to step, so the steps depend on their order. When the
 * cloud's only complaint is a token mismatch, the whole pass is repeated with fresh listings.
 * Progress of the steps and of the cloud service leaves through one event.
 */
namespace Corvane.LogBook.DiveSync;

/// <summary>The work of one run, from what both sides have to what each of them gets.</summary>
internal sealed class V4Sync : IProgressProvider
{
    /// <summary>How often a run may start over because another installation has sent something meanwhile.</summary>
    private const int MostRestarts = 3;

    /// <summary>Comes on the main thread.</summary>
    public event EventHandler<ProgressEvent>? Progress;

    /// <summary>What becomes of it stands in the run's result. Only what no step expects is thrown.</summary>
    public async Task RunSyncProcess(SyncProcessContext context, CancellationToken cancellation)
    {
        await context.DataService.AddMissingSyncMetadataAsync();
        await GatherAndExecute(context, cancellation);
        // With a limit of 3 there are at most four passes. A mismatch that is still there after
        // the last one stays in the result as a failure.
        for (var restarts = 0; restarts < MostRestarts && WasOvertaken(context.SyncV3Result); restarts++)
        {
            SyncDiagnosticUtil.Log("Another installation has sent something meanwhile: the run starts over.", context);
            // The next pass starts with an empty result, so the old one is kept aside and its
            // changes are added afterwards. Otherwise the run would report only its last pass.
            var overtaken = context.SyncV3Result;
            (context.SyncV3Result, context.UnprocessedIds) = (new(), []);
            await GatherAndExecute(context, cancellation);
            context.SyncV3Result.AddChangesOf(overtaken);
        }
    }

    /// <summary>
    /// All is true for an empty list, so Count has to be checked too, or a run without failures
    /// would start over. One failure of another kind is enough to prevent a restart.
    /// </summary>
    private static bool WasOvertaken(SyncV3Result result)
        => result.GetSyncFailureReasons() is { Count: > 0 } reasons && reasons.All(reason => reason.Code == CloudErrorCodes.TOKEN_MISMATCH_CODE);

    private async Task GatherAndExecute(SyncProcessContext context, CancellationToken cancellation)
    {
        context.ProgressProviderState = ProgressProviderState.GATHER_METADATA;
        Tell(new(ProgressEvent.CLOUDSYNC_RECEIVE, 0, 1));
        // A null here, or from the weighing below, ends the pass before anything is planned or
        // altered, and Conclude is not reached.
        if (await V4SyncGetMetaData.GatherRemoteData(context, cancellation) is not { } cloud) return;
        var local = await V4SyncGetMetaData.GetLocalData(context, cancellation);
        if (await DeletionScale.Weigh(context, local, cloud, cancellation) is not { } listings) return;
        V4SyncPlanner.PlanSyncWithContext(context, listings);
        await ExecuteSyncPlans(context, cloud, cancellation);
    }

    /// <summary>Does what is planned. What fails here does not keep the cloud from getting its part.</summary>
    private async Task ExecuteSyncPlans(SyncProcessContext context, CloudListing cloud, CancellationToken cancellation)
    {
        var result = context.SyncV3Result;
        var service = context.CloudService as IProgressProvider;
        service?.Progress += Relay;
        try
        {
            var (download, insert, upload) = (context.ToDownloadResource, context.ToInsertAndUpdateResource, context.ToUploadResource);
            SyncDiagnosticUtil.Log(
                $"V4Sync Check for any updates DiveLogsToUpdate[{download.DiveLogMetas!.Count}] "
                + $"detailsToUpdate[{download.DetailsMetas!.Count}] deletesToUpload[{insert.DeletesMetas!.Count}] ", context);
            if (download.DiveLogMetas.Count + download.DetailsMetas.Count + insert.DeletesMetas.Count + context.LogDataListToDownload.Count + context.OutlivedDeletions.Count > 0)
                result.LocalChangeReport = await V4SyncAlterLocal.AlterLocal(context, Tell, cancellation);

            SyncDiagnosticUtil.Log(
                $"V4Sync Check for any updates diveLogsToUpload[{upload.DiveLogMetas!.Count}] detailsToUpdate[{upload.DetailsMetas!.Count}] deletesToUpload[{upload.DeletesMetas!.Count}] ", context);
            // Counted only after AlterLocal, which rewrites these lists with what the cloud must
            // get in return: a plan that was empty before may have entries by now.
            if (upload.DiveLogMetas.Count + upload.DetailsMetas.Count + upload.DeletesMetas.Count + context.LogDataListToUpload.Count > 0)
            {
                SyncDiagnosticUtil.Log("V4Sync proceed to AlterCloud work", context);
                result.RemoteChangeReport = await V4SyncAlterCloud.AlterCloud(context, cloud, Tell, cancellation);
            }
        }
        finally
        {
            // A restart subscribes again, so a handler left on would relay the service's progress
            // twice.
            service?.Progress -= Relay;
        }

        context.ProgressProviderState = ProgressProviderState.FINISHED;
        Tell(new(ProgressEvent.FINISHING, 1, 1));
        result.Conclude();
    }

    private void Relay(object? sender, ProgressEvent progress) => Tell(progress);

    private void Tell(ProgressEvent progress) => EventProcessor.instance.QueueEvent(() => Progress.Raise(this, progress));
}
