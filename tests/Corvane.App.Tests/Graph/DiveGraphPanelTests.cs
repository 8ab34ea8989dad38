using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Avalonia.VisualTree;
using Corvane.App.Graph;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;

namespace Corvane.App.Tests.Graph;

public sealed class DiveGraphPanelTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [AvaloniaFact]
    public void Pictures()
    {
        var wreck = StoredDives.Of(SampleDives.TrimixWreck());
        DiveLog[] three = [.. SampleDives.ReefDives().Select(StoredDives.Of), StoredDives.Of(SampleDives.SidemountCave())];
        Take("graph-one", wreck);
        foreach (var type in new[] { GraphSeriesType.Temperature, GraphSeriesType.Pressure }) GraphPreferences.UpdateGraphTogglePreference(type, true);
        Take("graph-hover", window => window.MouseMove(new Point(700, 200)), wreck);
        Take("graph-stretch", window =>
        {
            Plot(window).Selection.InteractionType = GraphInteractionType.Selection;
            window.MouseMove(new Point(200, 200));
            window.MouseDown(new Point(200, 200), MouseButton.Left);
            window.MouseMove(new Point(520, 240));
            window.MouseUp(new Point(520, 240), MouseButton.Left);
        }, wreck);
        for (var menu = 0; menu < 4; menu++)
            Take($"graph-menu-{menu}", window => window.GetVisualDescendants().OfType<CVUI_MenuOverlay>().ElementAt(menu).IsOpen = true, wreck);
        foreach (var type in Enum.GetValues<GraphSeriesType>()) GraphPreferences.UpdateGraphTogglePreference(type, true);
        Take("graph-all", window => window.MouseMove(new Point(700, 200)), wreck);
        foreach (var type in Enum.GetValues<GraphSeriesType>()) GraphPreferences.UpdateGraphTogglePreference(type, type is GraphSeriesType.Deco or GraphSeriesType.Events);
        for (var type = 0; type < 3; type++)
        {
            Take($"graph-three-{type}", window =>
            {
                window.Click(window.GetVisualDescendants().OfType<CVUI_ControlBarForTextButtons>().Single().Children[1]);
                window.Click(window.GetVisualDescendants().OfType<RadioButton>().ElementAt(type));
                window.Press(Key.Escape);
                window.CaptureRenderedFrame();
                window.MouseMove(new Point(501, 200));
            }, three);
        }
    }

    private static PlotRenderInterface Plot(Window window) => window.GetVisualDescendants().OfType<PlotRenderInterface>().Single();

    private static void Take(string name, params DiveLog[] dives) => Take(name, _ => { }, dives);

    private static void Take(string name, Action<Window> act, params DiveLog[] dives)
    {
        var window = Show(1248, 380, dives);
        act(window);
        Dispatcher.UIThread.RunJobs();
        Picture.Save(window, name);
        window.Close();
    }

    private static Window Show(int width, int height, params DiveLog[] dives)
    {
        var panel = new DiveGraphPanel();
        var window = new Window { Width = width, Height = height, Content = panel };
        window.Show();
        panel.DisplayDives(dives, [.. dives.Select(dive => dive.DiveLogSamples)]);
        Dispatcher.UIThread.RunJobs();
        window.CaptureRenderedFrame();
        return window;
    }
}
