namespace Corvane.LogBook.DiveSync;

/// <summary>Elapses when nothing has started it for a while. Any thread may start and stop it; it elapses on the pool.</summary>
internal sealed class AutoSyncTimer(Action elapsed, float delayMs)
{
    private readonly PendingThreadTimer _timer = new(delayMs, elapsed);

    /// <summary>Comes before each start.</summary>
    public event Action? OnPendingSync;

    /// <summary>While it is not, starts do nothing. What counts already goes on.</summary>
    public bool Enabled { get; set; } = true;

    public bool IsPending => _timer.Enabled;

    public void StartAutoSyncTimer() => StartAutoSyncTimer(delayMs);

    /// <summary>Counts the whole delay from now.</summary>
    public void StartAutoSyncTimer(float delay)
    {
        if (!Enabled) return;
        OnPendingSync.Raise();
        _timer.Stop();
        _timer.SetTime(delay);
        _timer.Restart();
    }

    public void Stop() => _timer.Stop();
}
