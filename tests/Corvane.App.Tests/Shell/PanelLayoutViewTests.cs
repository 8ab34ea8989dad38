using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Shell;
using Corvane.App.Start;
using Corvane.LogBook.Browsing;
using Corvane.TestKit;

namespace Corvane.App.Tests.Shell;

public sealed class PanelLayoutViewTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly IMainLoop _formerLoop = MachinePorts.MainLoop;
    private readonly LogBookParts _parts = new();
    private readonly Window _window;

    public PanelLayoutViewTests()
    {
        MachinePorts.MainLoop = new WindowMainLoop();
        _window = new Window { Width = 1280, Height = 720, Content = _parts };
        _window.Show();
        Dispatcher.UIThread.RunJobs();
    }

    private PanelLayoutView Layout => _parts.FindControl<PanelLayoutView>("PanelLayout")!;

    public void Dispose()
    {
        _window.Close();
        MachinePorts.MainLoop = _formerLoop;
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void A_panel_goes_where_the_diver_drags_it()
    {
        Drag("details", PlaceOf("dives"), 0.1, 0.5);
        Assert.Equal("(profile / (details | dives))", Seen);
    }

    private string Seen => Describe(Layout.Arrangement);

    /// <summary>Side by side "a | b", one above the other "a / b", tabs "a, b".</summary>
    private static string Describe(PanelArrangement part)
        => part.Parts is null ? string.Join(", ", part.Tabs!) : $"({string.Join(part.Split == PanelSplit.SideBySide ? " | " : " / ", part.Parts.Select(Describe))})";

    private Rect PlaceOf(string panel)
    {
        var shown = Layout.GetVisualDescendants().OfType<LogBookPanel>().Single(shown => shown.Key == panel);
        return new Rect(shown.TranslatePoint(default, _window)!.Value, shown.Bounds.Size);
    }

    private void Drag(string panel, Rect place, double x, double y)
    {
        var grip = Layout.GetVisualDescendants().OfType<TabItem>().Single(tab => tab.Content is LogBookPanel shown && shown.Key == panel);
        var from = grip.TranslatePoint(new Rect(grip.Bounds.Size).Center, _window)!.Value;
        var to = place.Position + new Point(place.Width * x, place.Height * y);
        _window.MouseDown(from, MouseButton.Left);
        for (var i = 1; i <= 10; i++) _window.MouseMove(from + (to - from) * i / 10, RawInputModifiers.LeftMouseButton);
        Picture.Save(_window, "panel-dragged");
        _window.MouseUp(to, MouseButton.Left);
        Dispatcher.UIThread.RunJobs();
    }
}
