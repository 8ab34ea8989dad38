using System.Runtime.InteropServices;
using Avalonia.Threading;

namespace Corvane.App.Machine;

/// <summary>
/// Gives the application time for some last work when the X server ends before it, as happens when the system shuts down. Without
/// this, the server's library would end the process at once.
/// </summary>
internal static class ScreenLoss
{
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(5);

    private static LossHandler? _handler;
    private static Task? _work;

    /// <summary>Called when the X server is gone. The process ends as soon as the handler returns on any thread.</summary>
    private delegate int LossHandler(nint display);

    /// <param name="lastWork">Runs on the main thread.</param>
    public static void Prepare(Func<Task> lastWork)
    {
        // The library keeps no more than the address of the handler, so it must not be collected.
        _handler = _ =>
        {
            // The thread that draws may notice first, and waits here for the main thread, which soon notices, too.
            if (Dispatcher.UIThread.CheckAccess()) Finish(_work ??= lastWork());
            else Thread.Sleep(LongestWait);
            return 0;
        };
        XSetIOErrorHandler(_handler);
    }

    private static void Finish(Task work)
    {
        for (var start = Environment.TickCount64; !work.IsCompleted && Environment.TickCount64 - start < LongestWait.TotalMilliseconds; Thread.Sleep(1))
            Dispatcher.UIThread.RunJobs();
    }

    [DllImport("libX11.so.6")]
    private static extern nint XSetIOErrorHandler(LossHandler handler);
}
