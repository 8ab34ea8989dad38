namespace Corvane.Foundation;

/// <summary>
/// A one-shot timer whose action runs on a thread of the pool, so work for the screen belongs in
/// <see cref="EventProcessor"/>. Any thread may restart and stop it.
/// </summary>
public sealed class PendingThreadTimer
{
    private readonly Action? _elapsedEvent;
    private float _timeInMs;
    private CancellationTokenSource? _run;

    public PendingThreadTimer(float timeInMs, Action? callback)
    {
        _elapsedEvent = callback;
        SetTime(timeInMs);
    }

    public bool Enabled => _run is not null;

    /// <summary>Starts the timer, which then counts the full interval from now.</summary>
    public void Restart()
    {
        var run = new CancellationTokenSource();
        Interlocked.Exchange(ref _run, run)?.Cancel();
        _ = Elapse(run);
    }

    public void Stop() => Interlocked.Exchange(ref _run, null)?.Cancel();

    /// <summary>A running timer starts its count again.</summary>
    public void SetTime(float timeInMs)
    {
        ArgumentOutOfRangeException.ThrowIfNegativeOrZero(timeInMs);
        _timeInMs = timeInMs;
        if (Enabled) Restart();
    }

    private async Task Elapse(CancellationTokenSource run)
    {
        await Task.Delay(TimeSpan.FromMilliseconds(_timeInMs), MachinePorts.Clock, run.Token)
            .ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ForceYielding);
        // If the timer was stopped or restarted meanwhile, this run is no longer the current one.
        if (Interlocked.CompareExchange(ref _run, null, run) == run) _elapsedEvent.Raise();
    }
}
