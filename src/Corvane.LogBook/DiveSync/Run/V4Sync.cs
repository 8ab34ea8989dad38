namespace Corvane.LogBook.DiveSync;

/// <summary>The work of one run, from what both sides have to what each of them gets.</summary>
internal sealed class V4Sync : IProgressProvider
{
    /// <summary>Comes on the main thread.</summary>
    public event EventHandler<ProgressEvent>? Progress;

    /// <summary>What becomes of it stands in the run's result. Only what no step expects is thrown.</summary>
    public Task RunSyncProcess(SyncProcessContext context, CancellationToken cancellation)
    {
        Tell(new(ProgressEvent.FINISHING, 1, 1));
        return Task.CompletedTask;
    }

    private void Tell(ProgressEvent progress) => EventProcessor.instance.QueueEvent(() => Progress.Raise(this, progress));
}
