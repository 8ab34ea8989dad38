namespace Corvane.LogBook.DiveSync;

/// <summary>Waits for the next look at the cloud, where nothing tells of its changes. Lives on the main thread.</summary>
internal sealed class AutoSyncPollTimer(int delayMs, Action<PendingTaskTimer.TimerResult, Exception?> onTimerAction)
{
    private readonly PendingTaskTimer _timer = new(delayMs, onTimerAction);
    private int _delayMs = delayMs;

    public void SetPollDelay(int ms) => _delayMs = ms;

    public void Start() => Start(_delayMs);

    /// <summary>Does nothing for a delay that means never.</summary>
    public void Start(int ms)
    {
        if (ms > 0) _timer.Start(ms);
    }

    public void Stop() => _timer.Stop();
}
