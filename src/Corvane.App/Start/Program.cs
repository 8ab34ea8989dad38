using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.ApplicationLifetimes;
using Corvane.App.Machine;
using Corvane.LogBook.Printing;
using Corvane.LogBook.Start;

namespace Corvane.App.Start;

public static class Program
{
    [STAThread]
    public static int Main(string[] args)
    {
        ScreenCulture.Install();
        if (args is [TemplateTrial.Argument, var template]) return TemplateTrial.Run(template);
        ConsoleHost.Start();
        MachinePorts.OwnProgram = FindOwnProgram();
        var options = StartOptions.Read(args);
        if (options.WantsHelp && FileUtil.LoadStringResource("help.txt", out var help))
        {
            Console.Write(help);
            return 0;
        }

        if (options.DataFolder is not null || options.PicturePath is null)
            PersistentData.Folder = options.DataFolder ?? PersistentData.UsualFolder;
        PersistentData.KeepOthersOut();
        using var instance = SingleInstance.TryBecome(PersistentData.Folder, options.Link, out var hasAnswer);
        if (instance is null)
        {
            if (options.PicturePath is null) return hasAnswer ? 0 : BuildAvaloniaApp().StartWithClassicDesktopLifetime(args, TellOfSilence);
            LogManager.Trace("No picture saved: this log book is open in another window.", LogManager.LOGLEVEL.ERROR);
            return 1;
        }

        var logBook = new LogBookStart();
        if (options.Link is { } link) logBook.OpenLink(link);
        _ = logBook.Run();
        return BuildAvaloniaApp().StartWithClassicDesktopLifetime(args, lifetime => lifetime.Startup += async (_, _) =>
        {
            var failures = new UncaughtFailures(() => lifetime.MainWindow is MainWindow { HasAppeared: true, IsVisible: true }, ex => GiveUp(lifetime, options, ex));
            lifetime.Exit += (_, _) => failures.Dispose();
            _ = instance.Listen(() => ((MainWindow?)lifetime.MainWindow)?.BringToFront(), logBook.OpenLink);
            await Open(lifetime, logBook, options);
        });
    }

    /// <summary>Tells the diver that another program has the log book open and doesn't answer, so that this one can't open it.</summary>
    private static void TellOfSilence(IClassicDesktopStyleApplicationLifetime lifetime) => lifetime.Startup += async (_, _) =>
    {
        var notice = new StartNotice();
        await MachinePorts.Dialogs.Show(new Alert("support/log_book_is_held", "common/error", AlertIcon.Error));
        notice.Close();
    };

    /// <summary>Tells the diver why there is no window, and ends the program.</summary>
    private static async Task GiveUp(IClassicDesktopStyleApplicationLifetime lifetime, StartOptions options, Exception failure)
    {
        try
        {
            LogManager.Trace($"The window does not open: {failure}", LogManager.LOGLEVEL.ERROR);
            if (options.PicturePath is not null) return;
            _ = new StartNotice();
            await ApplicationDialogues.ShowCriticalStartupError(failure, -1);
        }
        finally
        {
            lifetime.Shutdown(1);
        }
    }

    public static AppBuilder BuildAvaloniaApp()
        => SetWindowOptions(AppBuilder.Configure<CorvaneApplication>().UsePlatformDetect()).WithInterFont();

    /// <summary>
    /// Menus and lists open inside the window, so that pictures of it show them. On Linux the memory for a frame is reused:
    /// making it anew for each one would set off a garbage collection every few frames. Only the running system's options are
    /// touched, since those of the others would load their libraries.
    /// </summary>
    private static AppBuilder SetWindowOptions(AppBuilder builder)
    {
        return OperatingSystem.IsWindows() ? OnWindows() : OperatingSystem.IsMacOS() ? OnMac() : OnLinux();

        AppBuilder OnWindows() => builder.With(new Win32PlatformOptions { OverlayPopups = true });
        AppBuilder OnMac() => builder.With(new AvaloniaNativePlatformOptions { OverlayPopups = true });
        AppBuilder OnLinux() => builder.With(new X11PlatformOptions { OverlayPopups = true, UseRetainedFramebuffer = true });
    }

    /// <summary>Ends when the start sequence has ended, well or not.</summary>
    public static async Task Open(IClassicDesktopStyleApplicationLifetime lifetime, LogBookStart logBook, StartOptions options)
    {
        // The window needs what this reads.
        StartNotice? notice = null;
        try
        {
            await logBook.Run();
        }
        catch (Exception ex) when (options.PicturePath is null)
        {
            notice = new StartNotice();
            if (!await StartNotice.TryAgain(logBook, ex))
            {
                notice.Close();
                return;
            }
        }

        var window = new MainWindow { IsAlwaysPhone = options.IsPhone };
        window.SetSize(options.Size ?? (options.IsPhone ? new Size(420, 900) : new Size(1440, 900)));
        // A phone is held as the given size says, whatever the diver chose earlier.
        if (options is { IsPhone: true, Size: not null }) Settings.MobileDeviceOrientation = window.IsUpright ? 1 : 3;
        if (options is { PicturePath: null, IsPhone: false })
        {
            if (options.Size is null) WindowPlace.Restore(window);
            window.Closing += (_, _) => WindowPlace.Remember(window);
        }

        lifetime.MainWindow = window;
        var main = new Main(window, logBook);
        var outside = new OutsideEnd(main.EndFromOutside);
        lifetime.Exit += (_, _) =>
        {
            outside.Dispose();
            main.Dispose();
        };
        if (options.PicturePath is { } path) window.Opened += async (_, _) => await WindowPicture.SaveAndQuit(window, path, lifetime);
        var started = main.Start();
        window.Show();
        notice?.Close();
        await started;
    }

    /// <summary>The command that starts this application again, also when it was started with "dotnet".</summary>
    private static string[] FindOwnProgram()
    {
        var path = Environment.ProcessPath!;
        return Path.GetFileNameWithoutExtension(path) == "dotnet" ? [path, typeof(Program).Assembly.Location] : [path];
    }
}
