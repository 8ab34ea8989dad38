namespace Corvane.TestKit;

/// <summary>A device clock, with its timers, that only <see cref="Advance"/> moves. The time that it shows may be wrong.</summary>
public sealed class TestClock : TimeProvider
{
    private readonly List<Timer> _timers = [];
    private DateTimeOffset _now = new(2024, 6, 1, 12, 0, 0, TimeSpan.Zero);

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    /// <summary>How far the clock is ahead. Timers don't notice when somebody sets it.</summary>
    public TimeSpan IsAhead { get; set; }

    /// <summary>How long the next timer still has to wait, if it was set for <paramref name="longest"/> at most.</summary>
    public TimeSpan? UntilNext(TimeSpan longest)
    {
        lock (_timers)
        {
            var next = _timers.OrderBy(timer => timer.Due).ThenByDescending(timer => timer.Length).FirstOrDefault();
            return next?.Length <= longest ? next.Due - _now : null;
        }
    }

    public override DateTimeOffset GetUtcNow() => _now + IsAhead;

    public override long GetTimestamp() => _now.Ticks;

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        var timer = new Timer(this, () => callback(state));
        timer.Change(dueTime, period);
        return timer;
    }

    /// <summary>Fires the timers that become due, in their order, each at its time.</summary>
    public void Advance(TimeSpan time, Action? afterEach = null)
    {
        var end = _now + time;
        while (TakeNext(end) is { } timer)
        {
            timer.Fire();
            afterEach?.Invoke();
        }

        _now = end;
    }

    private Timer? TakeNext(DateTimeOffset end)
    {
        lock (_timers)
        {
            var next = _timers.MinBy(timer => timer.Due);
            if (next is null || next.Due > end) return null;
            _now = next.Due;
            next.Rearm();
            return next;
        }
    }

    private sealed class Timer(TestClock clock, Action fire) : ITimer
    {
        private TimeSpan _period;

        public DateTimeOffset Due { get; private set; }

        public TimeSpan Length { get; private set; }

        public Action Fire => fire;

        public bool Change(TimeSpan dueTime, TimeSpan period)
        {
            lock (clock._timers)
            {
                clock._timers.Remove(this);
                _period = period;
                if (dueTime == Timeout.InfiniteTimeSpan) return true;
                (Due, Length) = (clock._now + dueTime, dueTime);
                clock._timers.Add(this);
            }

            return true;
        }

        public void Rearm() => Change(_period > TimeSpan.Zero ? _period : Timeout.InfiniteTimeSpan, _period);

        public void Dispose() => Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

        public ValueTask DisposeAsync()
        {
            Dispose();
            return ValueTask.CompletedTask;
        }
    }
}
