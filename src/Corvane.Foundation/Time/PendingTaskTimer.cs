namespace Corvane.Foundation;

/// <summary>
/// A delay that tells how it ended: completed, cancelled by a later start or stop, or failed. Started and stopped on
/// the main thread, it reports there too, but never within the call that cancelled it.
/// </summary>
public sealed class PendingTaskTimer(int msDelay, Action<PendingTaskTimer.TimerResult, Exception?> onTimerAction)
{
    private int _msDelay = msDelay;
    private CancellationTokenSource? _wait;

    public enum TimerResult
    {
        Complete = 0,
        Canceled = 1,
        Error = 2,
    }

    public void Start(int msDelay)
    {
        _msDelay = msDelay;
        Start();
    }

    public void Start()
    {
        Stop();
        var wait = new CancellationTokenSource();
        _wait = wait;
        _ = Run(wait);
    }

    public void Stop() => _ = _wait?.CancelAsync();

    private async Task Run(CancellationTokenSource wait)
    {
        try
        {
            await Task.Delay(TimeSpan.FromMilliseconds(_msDelay), MachinePorts.Clock, wait.Token);
            // The time may have run out just before the stop.
            wait.Token.ThrowIfCancellationRequested();
            onTimerAction(TimerResult.Complete, null);
        }
        catch (OperationCanceledException ex)
        {
            onTimerAction.Raise(TimerResult.Canceled, ex);
        }
        catch (Exception ex)
        {
            onTimerAction.Raise(TimerResult.Error, ex);
        }

        // The callback, or a restart, may have begun a newer wait.
        if (_wait == wait) _wait = null;
    }
}
