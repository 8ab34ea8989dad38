/*
 * Passes work to Avalonia's UI thread dispatcher, whose priorities decide when a caller awaiting a
 * frame goes on.
 */
using Avalonia.Threading;

namespace Corvane.App.Start;

/// <summary>Runs the main loop's work on the thread of the window.</summary>
public sealed class WindowMainLoop : IMainLoop
{
    public bool IsMainThread => Dispatcher.UIThread.CheckAccess();

    public void Post(Action action) => Dispatcher.UIThread.Post(action);

    public Task NextFrame() => After(DispatcherPriority.Render);

    public Task EndOfFrame() => After(DispatcherPriority.Background);

    public Task Delay(TimeSpan time, CancellationToken cancellation = default) => Task.Delay(time, cancellation);

    /// <summary>
    /// The empty job has its turn only after more urgent queued work, so Background comes later
    /// than Render.
    /// </summary>
    private static async Task After(DispatcherPriority priority) => await Dispatcher.UIThread.InvokeAsync(() => { }, priority);
}
