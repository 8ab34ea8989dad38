using Avalonia;
using Avalonia.Controls.ApplicationLifetimes;
using Avalonia.Markup.Xaml;
using Corvane.App.Start;

namespace Corvane.App;

public sealed class CorvaneApplication : Application
{
    public override void Initialize() => AvaloniaXamlLoader.Load(this);

    public override void OnFrameworkInitializationCompleted()
    {
        if (ApplicationLifetime is IClassicDesktopStyleApplicationLifetime desktop)
        {
            MachinePorts.MainLoop = new WindowMainLoop();
            var options = StartOptions.Read(desktop.Args ?? []);
            var window = new MainWindow { Width = options.Width, Height = options.Height };
            desktop.MainWindow = window;
            if (options.PicturePath is { } path) window.Opened += async (_, _) => await WindowPicture.SaveAndQuit(window, path, desktop);
        }

        base.OnFrameworkInitializationCompleted();
    }
}
