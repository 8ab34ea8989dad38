using System.Collections.Concurrent;
using System.Diagnostics;

namespace Corvane.TestKit;

/// <summary>
/// A main loop that a test pumps by hand. The thread that makes it is the main thread. Installs itself and its
/// <see cref="Clock"/> as the application's until it is disposed of.
/// </summary>
public sealed class PumpedMainLoop : IMainLoop, IDisposable
{
    private readonly IMainLoop _former = MachinePorts.MainLoop;
    private readonly TimeProvider _formerClock = MachinePorts.Clock;
    private readonly EventProcessor _formerEvents = EventProcessor.instance;
    private readonly SynchronizationContext? _formerContext = SynchronizationContext.Current;
    private readonly Thread _mainThread = Thread.CurrentThread;
    private readonly ConcurrentQueue<Action> _posted = new();
    private readonly AutoResetEvent _news = new(false);

    public PumpedMainLoop()
    {
        MachinePorts.MainLoop = this;
        MachinePorts.Clock = Clock;
        EventProcessor.instance = new EventProcessor(this);
        Enter();
    }

    public TestClock Clock { get; } = new();

    public bool IsMainThread => Thread.CurrentThread == _mainThread;

    /// <summary>
    /// What is begun from now on goes on in this loop. To be called again where a loop that a test's method has made is used after it,
    /// since the test framework takes the thread back then.
    /// </summary>
    public void Enter() => SynchronizationContext.SetSynchronizationContext(new MainLoopContext(this));

    public void Post(Action action)
    {
        _posted.Enqueue(action);
        _news.Set();
    }

    public Task NextFrame()
    {
        var turn = new TaskCompletionSource();
        Post(turn.SetResult);
        return turn.Task;
    }

    public Task EndOfFrame() => NextFrame();

    public Task Delay(TimeSpan time, CancellationToken cancellation = default) => Task.Delay(time, Clock, cancellation);

    /// <summary>One frame: runs what was posted before it, not what that posts.</summary>
    public void Pump()
    {
        for (var i = _posted.Count; i > 0 && _posted.TryDequeue(out var action); i--) action();
    }

    /// <summary>Waits for so many milliseconds until something is posted, and pumps. False when nothing was.</summary>
    public bool PumpNext(int patience)
    {
        if (_posted.IsEmpty) _news.WaitOne(patience);
        var isNews = !_posted.IsEmpty;
        Pump();
        return isNews;
    }

    /// <summary>Pumps until nothing is posted any more. What looks at something in every frame needs <see cref="Pump"/>.</summary>
    public void PumpAll()
    {
        for (var frames = 0; !_posted.IsEmpty; frames++)
        {
            if (frames == 10_000) throw new TimeoutException("Something posts itself anew in every frame.");
            Pump();
        }
    }

    /// <summary>Pumps, while other threads work, until <paramref name="done"/>; fails when its <see cref="Patience"/> is at its end.</summary>
    public void PumpUntil(Func<bool> done)
    {
        var start = Stopwatch.GetTimestamp();
        while (!done())
        {
            if (Stopwatch.GetElapsedTime(start) > Patience.Longest) throw new TimeoutException("The main loop was pumped in vain.");
            if (_posted.IsEmpty) _news.WaitOne(1);
            Pump();
        }
    }

    /// <summary>
    /// Pumps until <paramref name="done"/>, and the clock skips pauses up to so long. Whoever is pausing does nothing else,
    /// while a time-out, which takes longer, would end what a busy machine is still at.
    /// </summary>
    public void PumpUntil(Func<bool> done, TimeSpan longestPause) => PumpUntil(() =>
    {
        if (done()) return true;
        if (Clock.UntilNext(longestPause) is { } pause) Advance(pause);
        return false;
    });

    /// <summary>Pumps until the task has ended, and passes on its failure.</summary>
    public void PumpUntil(Task task)
    {
        PumpUntil(() => task.IsCompleted);
        task.GetAwaiter().GetResult();
    }

    public T PumpUntil<T>(Task<T> task)
    {
        PumpUntil((Task)task);
        return task.Result;
    }

    /// <inheritdoc cref="PumpUntil(Func{bool}, TimeSpan)"/>
    public T PumpUntil<T>(Task<T> task, TimeSpan longestPause)
    {
        PumpUntil(() => task.IsCompleted, longestPause);
        return PumpUntil(task);
    }

    /// <summary>Moves the clock, ends the delays that are due, in their order, and pumps after each.</summary>
    public void Advance(TimeSpan time)
    {
        PumpAll();
        Clock.Advance(time, PumpAll);
    }

    public void Dispose()
    {
        MachinePorts.MainLoop = _former;
        MachinePorts.Clock = _formerClock;
        EventProcessor.instance = _formerEvents;
        SynchronizationContext.SetSynchronizationContext(_formerContext);
    }
}
