using Avalonia;

namespace Corvane.App.Start;

public static class Program
{
    [STAThread]
    public static int Main(string[] args) => BuildAvaloniaApp().StartWithClassicDesktopLifetime(args);

    public static AppBuilder BuildAvaloniaApp()
        => AppBuilder.Configure<CorvaneApplication>().UsePlatformDetect().WithInterFont();
}
