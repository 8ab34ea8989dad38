/*
 * Checks that exceptions from work on the UI thread are caught while an `UncaughtFailures` exists,
 * and that only the first of several is told. Its first argument says whether a window can show
 * the message. If so, `MachinePorts.Dialogs` is used, otherwise the callback gets the exception.
 */
using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.Threading;
using Corvane.App.Dialogs;
using Corvane.App.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.Start;

public sealed class UncaughtFailuresTests
{
    [AvaloniaFact]
    public void A_click_that_fails_is_told_once_and_does_not_end_the_application()
    {
        var host = new DialogHost();
        var window = new Window { Content = host };
        window.Show();
        var former = MachinePorts.Dialogs;
        MachinePorts.Dialogs = new WindowDialogs(host);
        using var log = new CapturedLog();
        using (new UncaughtFailures(() => true, _ => Task.CompletedTask))
        {
            // Posted rather than thrown here, so that the exceptions leave the dispatcher as those
            // of a click would. Both wait until `RunJobs`.
            foreach (var reason in new[] { "The disk is gone.", "It still is." }) Dispatcher.UIThread.Post(() => throw new IOException(reason));
            Dispatcher.UIThread.RunJobs();
        }

        MachinePorts.Dialogs = former;
        // Two failures, but one dialog; the log has both.
        Assert.Single(host.Children);
        Assert.Contains(log.Lines, line => line.Contains("The disk is gone.", StringComparison.Ordinal));
        Assert.Contains(log.Lines, line => line.Contains("It still is.", StringComparison.Ordinal));
        window.Close();
    }

    [AvaloniaFact]
    public void Without_a_window_the_first_failure_is_told_in_one_of_its_own()
    {
        using var log = new CapturedLog();
        List<string> told = [];
        using var failures = new UncaughtFailures(() => false, ex =>
        {
            told.Add(ex.Message);
            // This task never ends, so the first message still counts as open when the second
            // failure arrives.
            return new TaskCompletionSource().Task;
        });
        foreach (var reason in new[] { "The disk is gone.", "It still is." }) Dispatcher.UIThread.Post(() => throw new IOException(reason));
        Dispatcher.UIThread.RunJobs();
        Assert.Equal(["The disk is gone."], told);
    }
}
