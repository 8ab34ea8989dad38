using System.Diagnostics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.ApplicationLifetimes;
using Avalonia.Themes.Fluent;
using Corvane.App.Start;
using Corvane.LogBook.Start;
using CorvaneProgram = Corvane.App.Start.Program;

namespace Corvane.Benchmarks;

/// <summary>
/// From the start of the process to the first frame that the diver can use, against a process that opens an empty
/// window. Each run is a child process that ends as soon as its frame is drawn.
/// </summary>
public static class StartMeasure
{
    public const string ChildArgument = "--start-child";

    public static Measure Create() => new("start", () => RunChild("application"), () => RunChild("empty window"));

    public static int RunAsChild(string what) => what == "application" ? OpenApplication() : OpenEmptyWindow();

    private static void RunChild(string what)
    {
        using var child = Process.Start(Environment.ProcessPath!, [ChildArgument, what]);
        child.WaitForExit();
        if (child.ExitCode != 0) throw new InvalidOperationException($"The {what} did not open.");
    }

    private static int OpenApplication()
    {
        var logBook = new LogBookStart();
        _ = logBook.Run();
        return CorvaneProgram.BuildAvaloniaApp().StartWithClassicDesktopLifetime([], lifetime => lifetime.Startup += async (_, _) =>
        {
            await CorvaneProgram.Open(lifetime, logBook, new StartOptions());
            EndAfterFrame(lifetime.MainWindow!);
        });
    }

    private static int OpenEmptyWindow() => AppBuilder.Configure<Application>().UsePlatformDetect().StartWithClassicDesktopLifetime([], lifetime => lifetime.Startup += (_, _) =>
    {
        Application.Current!.Styles.Add(new FluentTheme());
        lifetime.MainWindow = new Window { Width = 1440, Height = 900 };
        lifetime.MainWindow.Opened += (_, _) => EndAfterFrame(lifetime.MainWindow);
    });

    /// <summary>The first animation frame begins the window's first frame; the second comes when that one is drawn.</summary>
    private static void EndAfterFrame(TopLevel window)
        => window.RequestAnimationFrame(_ => window.RequestAnimationFrame(_ => Environment.Exit(0)));
}
