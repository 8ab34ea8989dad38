/*
 * Runs posted actions one by one on a single thread, in the order of the queue. Post fills the
 * queue and Run empties it; NextFrame only posts an action that ends its task.
 */
using System.Collections.Concurrent;

namespace Corvane.Foundation;

/// <summary>The main loop where no window runs: one background thread, begun with the first action.</summary>
public sealed class BackgroundMainLoop : IMainLoop
{
    private readonly BlockingCollection<Action> _actions = [];
    private readonly Lazy<Thread> _thread;

    public BackgroundMainLoop() => _thread = new Lazy<Thread>(() =>
    {
        var thread = new Thread(Run) { IsBackground = true, Name = "Main loop" };
        thread.Start();
        return thread;
    });

    /// <summary>
    /// Asks IsValueCreated first, since reading Value would start the thread.
    /// </summary>
    public bool IsMainThread => _thread.IsValueCreated && Thread.CurrentThread == _thread.Value;

    public void Post(Action action)
    {
        _ = _thread.Value;
        _actions.Add(action);
    }

    public Task NextFrame()
    {
        // Keeps awaiting code from running inside SetResult, in the middle of the loop's action.
        var turn = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        Post(turn.SetResult);
        return turn.Task;
    }

    public Task EndOfFrame() => NextFrame();

    public Task Delay(TimeSpan time, CancellationToken cancellation = default) => Task.Delay(time, cancellation);

    private void Run()
    {
        SynchronizationContext.SetSynchronizationContext(new MainLoopContext(this));
        foreach (var action in _actions.GetConsumingEnumerable())
        {
            // An exception that got out of here would end the process, and no later action would
            // run.
            try
            {
                action();
            }
            catch (Exception ex)
            {
                LogManager.Trace($"Main loop: {ex}", LogManager.LOGLEVEL.ERROR);
            }
        }
    }
}
