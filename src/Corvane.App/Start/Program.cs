using System.Runtime.InteropServices;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.ApplicationLifetimes;
using Corvane.App.Machine;
using Corvane.LogBook.Start;

namespace Corvane.App.Start;

public static class Program
{
    private static readonly PosixSignal[] EndSignals = [PosixSignal.SIGTERM, PosixSignal.SIGINT, PosixSignal.SIGHUP];

    [STAThread]
    public static int Main(string[] args)
    {
        var options = StartOptions.Read(args);
        if (options.DataFolder is not null || options.PicturePath is null)
            PersistentData.Folder = options.DataFolder ?? PersistentData.UsualFolder;
        using var instance = SingleInstance.TryBecome(PersistentData.Folder);
        if (instance is null) return 0;
        var logBook = new LogBookStart();
        _ = logBook.Run();
        return BuildAvaloniaApp().StartWithClassicDesktopLifetime(args, lifetime => lifetime.Startup += (_, _) =>
        {
            _ = Open(lifetime, logBook, options);
            _ = instance.Listen(() => ((MainWindow?)lifetime.MainWindow)?.BringToFront());
        });
    }

    public static AppBuilder BuildAvaloniaApp()
        => ShowPopupsInTheWindow(AppBuilder.Configure<CorvaneApplication>().UsePlatformDetect()).WithInterFont();

    /// <summary>
    /// Menus and lists open inside the window, where its pictures show them. Only this system's options are touched:
    /// the others would load their libraries.
    /// </summary>
    private static AppBuilder ShowPopupsInTheWindow(AppBuilder builder)
    {
        return OperatingSystem.IsWindows() ? OnWindows() : OperatingSystem.IsMacOS() ? OnMac() : OnLinux();

        AppBuilder OnWindows() => builder.With(new Win32PlatformOptions { OverlayPopups = true });
        AppBuilder OnMac() => builder.With(new AvaloniaNativePlatformOptions { OverlayPopups = true });
        AppBuilder OnLinux() => builder.With(new X11PlatformOptions { OverlayPopups = true });
    }

    /// <summary>Ends when the start sequence has ended, well or not.</summary>
    public static async Task Open(IClassicDesktopStyleApplicationLifetime lifetime, LogBookStart logBook, StartOptions options)
    {
        // The window's texts and sizes follow the preferences. Of a failure it tells itself.
        await logBook.Run().ConfigureAwait(ConfigureAwaitOptions.SuppressThrowing | ConfigureAwaitOptions.ContinueOnCapturedContext);
        var window = new MainWindow();
        window.SetSize(options.Width, options.Height);
        lifetime.MainWindow = window;
        var main = new Main(window, logBook);
        var signals = EndSignals.Select(signal => PosixSignalRegistration.Create(signal, EndInOrder)).ToList();
        if (OperatingSystem.IsLinux()) ScreenLoss.Prepare(main.EndFromOutside);
        lifetime.Exit += (_, _) =>
        {
            signals.ForEach(signal => signal.Dispose());
            main.Dispose();
        };
        if (options.PicturePath is { } path) window.Opened += async (_, _) => await WindowPicture.SaveAndQuit(window, path, lifetime);
        var started = main.Start();
        window.Show();
        await started;

        void EndInOrder(PosixSignalContext signal)
        {
            signal.Cancel = true;
            MachinePorts.MainLoop.Post(() => main.EndFromOutside());
        }
    }
}
