using Avalonia.Threading;

namespace Corvane.App.Start;

/// <summary>
/// What fails where nobody catches it. The diver reads about a click that fails; work that nobody waits for stands in the
/// log. The application goes on with both.
/// </summary>
public sealed class UncaughtFailures : IDisposable
{
    private readonly Func<bool> _hasWindow;
    private Task _telling = Task.CompletedTask;

    /// <param name="hasWindow">Without one the program ends with the failure: it would run on where nobody sees it.</param>
    public UncaughtFailures(Func<bool> hasWindow)
    {
        _hasWindow = hasWindow;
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
        if (!_hasWindow()) return;
        e.Handled = true;
        // What fails again and again, with every frame perhaps, is told once.
        if (_telling.IsCompleted) _telling = ApplicationDialogues.Guard(() => Task.FromException(e.Exception));
        else LogManager.Trace(e.Exception.ToString(), LogManager.LOGLEVEL.ERROR);
    }
}
