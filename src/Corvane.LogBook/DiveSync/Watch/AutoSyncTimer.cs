namespace Corvane.LogBook.DiveSync;

/// <summary>Elapses when nothing has started it for a while. Any thread may start and stop it; it elapses on the pool.</summary>
/// <param name="elapsed">Comes once after the last start.</param>
/// <param name="baseDelay">In milliseconds, as the diver has it at the moment.</param>
internal sealed class AutoSyncTimer(Action elapsed, Func<float> baseDelay)
{
    private readonly PendingThreadTimer _timer = new(baseDelay(), elapsed);

    /// <summary>While false, the timer cannot be started. A delay that runs already goes on.</summary>
    public bool Enabled { get; set; }

    public bool IsPending => _timer.Enabled;

    public void StartAutoSyncTimer() => StartAutoSyncTimer(baseDelay());

    /// <summary>Counts the whole delay from now.</summary>
    public void StartAutoSyncTimer(float delayMs)
    {
        if (!Enabled) return;
        _timer.Stop();
        _timer.SetTime(delayMs);
        _timer.Restart();
    }

    public void Stop() => _timer.Stop();
}
