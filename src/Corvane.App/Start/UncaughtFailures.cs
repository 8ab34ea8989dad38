using Avalonia.Threading;

namespace Corvane.App.Start;

/// <summary>
/// Handles exceptions that nobody catches, so that the application goes on. Those on the main thread, as after a click, are
/// shown to the diver. Those of tasks that nobody awaits are logged.
/// </summary>
public sealed class UncaughtFailures : IDisposable
{
    private readonly Func<bool> _hasWindow;
    private readonly Func<Exception, Task> _giveUp;
    private Task _telling = Task.CompletedTask;

    /// <param name="hasWindow">Whether there is a window in which a failure can be told.</param>
    /// <param name="giveUp">Tells of a failure without one, and ends the program, which would otherwise run on unseen.</param>
    public UncaughtFailures(Func<bool> hasWindow, Func<Exception, Task> giveUp)
    {
        (_hasWindow, _giveUp) = (hasWindow, giveUp);
        Dispatcher.UIThread.UnhandledException += Tell;
        TaskScheduler.UnobservedTaskException += Log;
    }

    public void Dispose()
    {
        Dispatcher.UIThread.UnhandledException -= Tell;
        TaskScheduler.UnobservedTaskException -= Log;
    }

    private static void Log(object? sender, UnobservedTaskExceptionEventArgs e)
        => LogManager.Trace($"Work that nobody waits for has failed: {e.Exception}", LogManager.LOGLEVEL.ERROR);

    private void Tell(object sender, DispatcherUnhandledExceptionEventArgs e)
    {
        e.Handled = true;
        // While one failure is on screen, others are only logged: the same one may come with every frame.
        if (!_telling.IsCompleted) LogManager.Trace(e.Exception.ToString(), LogManager.LOGLEVEL.ERROR);
        else _telling = _hasWindow() ? ApplicationDialogues.Guard(() => Task.FromException(e.Exception)) : _giveUp(e.Exception);
    }
}
