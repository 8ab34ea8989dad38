using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.DiveComputers;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.App.Widgets;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Start;
using Corvane.TestKit;

namespace Corvane.App.Tests.DiveComputers;

/// <summary>A diver at the application's window, with simulated dive computers in reach.</summary>
internal sealed class DiverAtWindow : IDisposable
{
    private readonly Main _main;

    public DiverAtWindow(params IEnumerable<LogFile> files)
    {
        Window = new MainWindow { Width = 1280, Height = 720 };
        _main = new Main(Window, new LogBookStart());
        // These play the main loop and the dialogs, so they come after the window's own.
        Connections = new SimulatedConnections(files);
        FirmwareDataSupport.Startup(FirmwareDataUtility.GetFirmwareDataCombined());
        CVDiveComputerImageHelper.Library = new ProductPictures(Connections.Diver.Module.Pictures).Get;
        Panels = new DCPanels(Connections.Diver.Module, Window.FrameController!, () => { });
        Window.Show();
    }

    public MainWindow Window { get; }

    public SimulatedConnections Connections { get; }

    public DCPanels Panels { get; }

    /// <summary>The title of the page that is on screen; none when the panel is closed.</summary>
    public string? Page
    {
        get
        {
            Settle();
            var panel = Window.FindControl<SidePanel>("SidePanel")!;
            return panel.IsVisible ? panel.FindControl<TextBlock>("Title")!.Text : null;
        }
    }

    /// <summary>What was posted has run, and the window has been laid out.</summary>
    public void Settle()
    {
        for (var i = 0; i < 3; i++)
        {
            Connections.Diver.Loop.PumpAll();
            Dispatcher.UIThread.RunJobs();
            AvaloniaHeadlessPlatform.ForceRenderTimerTick();
        }
    }

    /// <summary>Lets the dive computers and the log book work until that is so.</summary>
    public void WaitUntil(Func<bool> done)
    {
        Connections.Diver.Loop.PumpUntil(() =>
        {
            Dispatcher.UIThread.RunJobs();
            return done();
        });
        Settle();
    }

    /// <summary>The control of that name on the page that is on screen.</summary>
    public T Find<T>(string name) where T : Control
    {
        Settle();
        return Window.GetVisualDescendants().OfType<T>().Single(control => control.Name == name && control.IsEffectivelyVisible);
    }

    public void Click(string name)
    {
        Window.Click(Find<Button>(name));
        Settle();
    }

    public void Dispose()
    {
        // What the dive computers are still at may need the window's thread.
        var closing = Connections.Diver.Profile.CloseAsync();
        WaitUntil(() => closing.IsCompleted);
        Window.Close();
        Connections.Dispose();
        _main.Dispose();
    }
}
