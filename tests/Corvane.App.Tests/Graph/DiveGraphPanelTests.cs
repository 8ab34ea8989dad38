using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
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
using OxyPlot;
using OxyPlot.Annotations;

namespace Corvane.App.Tests.Graph;

public sealed class DiveGraphPanelTests : IDisposable
{
    private static readonly Point Middle = new(600, 200);

    private readonly FreshSettings _settings = new();
    private readonly DiveGraphPanel _panel = new();
    private readonly TextBox _notes = new();
    private readonly Window _window;

    public DiveGraphPanelTests()
    {
        DockPanel.SetDock(_notes, Dock.Bottom);
        _window = new Window { Width = 1248, Height = 400, Content = new DockPanel { Children = { _notes, _panel } } };
        _window.Show();
        Show(SampleDives.TrimixWreck());
    }

    private PlotRenderInterface Plot => Find<PlotRenderInterface>();

    private CVTimeAxis Time => PlotSeriesAxisTime.GetExistingTimeAxis(Plot.ActualModel!)!;

    private IEnumerable<GraphInfoDisplayPanel> ShownPanels => _window.GetVisualDescendants().OfType<GraphInfoDisplayPanel>().Where(panel => panel.IsVisible);

    public void Dispose()
    {
        _window.Close();
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void The_pointer_reads_values_while_it_is_on_the_profile()
    {
        _window.MouseMove(Middle);
        Assert.Single(ShownPanels);
        _window.MouseMove(new Point(600, 20));
        Assert.Empty(ShownPanels);

        // At the right end the panel goes to the other side of the pointer.
        _window.MouseMove(new Point(1100, 200));
        Dispatcher.UIThread.RunJobs();
        var panel = ShownPanels.Single();
        Assert.InRange(panel.TranslatePoint(new Point(panel.Bounds.Width, 0), _window)!.Value.X, 0, 1100);
    }

    [AvaloniaFact]
    public void The_plot_is_drawn_again_only_when_another_series_stands_out()
    {
        var profile = Plot.ActualModel!.Series.OfType<DepthLineSeries>().Single();
        var deepest = profile.Transform(profile.Points.MaxBy(point => point.Y));
        var corner = Plot.TranslatePoint(default, _window)!.Value;
        var counter = new FrameCounter();
        Plot.ActualModel.Annotations.Add(counter);
        Plot.InvalidatePlot(false);
        Move(0, -30);
        Assert.Equal(1, counter.Frames);

        for (var i = 1; i < 9; i++) Move(i, -30);
        Assert.Equal(1, counter.Frames);
        for (var i = 1; i < 9; i++) Move(i, 0);
        Assert.Equal(2, counter.Frames);

        void Move(double x, double y)
        {
            _window.MouseMove(corner + new Point(deepest.X + x, deepest.Y + y));
            Draw();
        }
    }

    [AvaloniaFact]
    public void Keys_reach_the_graph_only_when_it_has_the_focus()
    {
        _notes.Focus();
        _window.Press(Key.Add, Key.PageUp);
        Assert.False(Time.IsZoomedIn);

        _window.Click(Middle);
        _window.Press(Key.Add);
        Draw();
        Assert.True(Time.IsZoomedIn);
        var seen = Time.ActualMinimum;
        _window.Press(Key.Right);
        Draw();
        Assert.True(Time.ActualMinimum > seen);
        _window.Press(Key.A);
        Draw();
        Assert.False(Time.IsZoomedIn);
    }

    [AvaloniaFact]
    public void The_graph_fills_its_place()
    {
        var width = Plot.ActualModel!.PlotArea.Width;
        _window.Width += 200;
        Draw();
        Assert.Equal(width + 200, Plot.ActualModel.PlotArea.Width, 0.5);
    }

    [AvaloniaFact]
    public void Nothing_happens_below_an_open_menu()
    {
        _window.MouseMove(Middle);
        _window.GetVisualDescendants().OfType<CVUI_MenuOverlay>().First().IsOpen = true;
        _window.MouseMove(new Point(301, 200));
        Assert.Empty(ShownPanels);
        _window.Click(MenuButton(1));
        _window.MouseMove(new Point(300, 200));
        Assert.Empty(ShownPanels);
        Plot.Focus();
        _window.Press(Key.Add);
        Draw();
        Assert.False(Time.IsZoomedIn);
    }

    [AvaloniaFact]
    public void The_mouse_reads_drags_and_zooms_without_a_choice()
    {
        _window.MouseMove(Middle);
        _window.Click(Middle);
        Assert.Single(ShownPanels);
        var moment = Plot.Selection.Hover!.Hit.DataPoint.X;
        _window.MouseWheel(Middle, new Vector(0, 1));
        Draw();
        Assert.True(Time.IsZoomedIn);
        Assert.Equal(moment, Plot.Selection.Hover!.Hit.DataPoint.X, 0.01);

        Drag(new Point(300, 200), new Point(500, 200));
        Assert.Equal(2, ShownPanels.Count());
        _window.Click(ShownPanels.First().GetVisualDescendants().OfType<Button>().Single());
        Draw();
        Assert.Equal((false, 0), (Time.IsZoomedIn, ShownPanels.Count()));
        Drag(new Point(300, 200), new Point(500, 200), new Point(500, 395));
        Assert.Null(Plot.Selection.Selection);
    }

    [AvaloniaTheory]
    [InlineData(120, 220)]
    [InlineData(600, 700)]
    [InlineData(1000, 1100)]
    public void The_panels_cover_neither_the_stretch_nor_each_other(double from, double to)
    {
        Drag(new Point(from, 200), new Point(to, 200));
        Dispatcher.UIThread.RunJobs();
        List<(double Left, double Right)> taken = [.. ShownPanels.Select(panel => panel.TranslatePoint(default, _window)!.Value.X)
            .Zip(ShownPanels, (x, panel) => (x, x + panel.Bounds.Width)), (from, to)];
        taken.Sort();
        Assert.Equal(3, taken.Count);
        Assert.All(taken.Zip(taken.Skip(1)), pair => Assert.True(pair.First.Right < pair.Second.Left, string.Join(' ', taken)));
        // The first moment is told at the left, wherever both panels stand.
        Assert.Equal(ShownPanels.OrderBy(panel => panel.Panel!.Pointer.X), ShownPanels.OrderBy(panel => panel.Bounds.X));
    }

    [AvaloniaFact]
    public void The_moment_below_the_pointer_is_told_in_the_same_step_in_which_the_dive_moves()
    {
        _window.MouseMove(Middle);
        var moment = Plot.Selection.Hover!.Hit.DataPoint.X;
        foreach (var notch in new[] { 1, 1, 1, -1, 1, -1, -1 })
        {
            _window.MouseWheel(Middle, new Vector(0, notch));
            Assert.Equal(moment, Plot.Selection.Hover!.Hit.DataPoint.X, 0.01);
        }

        _window.MouseWheel(Middle, new Vector(0, 5));
        _window.MouseDown(Middle, MouseButton.Middle);
        _window.MouseMove(Middle + new Point(50, 0));
        Assert.Equal(moment, Plot.Selection.Hover!.Hit.DataPoint.X, 0.01);
        _window.MouseUp(Middle + new Point(50, 0), MouseButton.Middle);
    }

    [AvaloniaFact]
    public void A_finger_has_a_choice_in_the_menu_once_it_was_used()
    {
        _window.Click(MenuButton(1));
        var drag = _window.GetVisualDescendants().OfType<RadioButton>().Single(button => Equals(button.Content, "Drag"));
        Assert.False(drag.IsEffectivelyVisible);
        _window.Press(Key.Escape);
        Swipe();
        Assert.Null(Plot.Selection.Selection);

        _window.Click(MenuButton(1));
        _window.Click(drag);
        _window.Press(Key.Escape);
        Swipe();
        Assert.Equal(2, ShownPanels.Count());

        void Swipe()
        {
            var finger = _window.TouchBegin(new Point(300, 200));
            _window.TouchMove(finger, new Point(500, 200));
            _window.TouchEnd(finger, new Point(500, 200));
            Draw();
        }
    }

    [AvaloniaFact]
    public void A_dragged_out_stretch_stays_while_the_dive_stays()
    {
        Drag(new Point(300, 200), new Point(500, 200));
        var stretch = Plot.Selection.Stretch!.Value;
        Show(SampleDives.TrimixWreck());
        Assert.Equal(2, ShownPanels.Count());
        Assert.Equal(stretch.Anchor, Plot.Selection.Stretch!.Value.Anchor, 0.01);
        Assert.Equal(stretch.Moving, Plot.Selection.Stretch.Value.Moving, 0.01);
        Show(SampleDives.RebreatherWall());
        Assert.Null(Plot.Selection.Selection);
    }

    [AvaloniaFact]
    public void Both_ends_of_a_stretch_tell_a_series_that_is_chosen_meanwhile()
    {
        Drag(new Point(300, 200), new Point(500, 200));
        Assert.Equal((false, false), TellTemperature());
        _window.Click(MenuButton(0));
        _window.Click(Find<GraphSeriesToggleMenu>().GetVisualDescendants().OfType<CheckBox>().Single(toggle => (string)toggle.Content! == "Temperature"));
        Assert.Equal((true, true), TellTemperature());

        (bool, bool) TellTemperature() => Plot.Selection.Selection is var (left, right) ? (Tells(left), Tells(right)) : throw new InvalidOperationException();
        static bool Tells(GraphInfoPanel end) => end.Lines.Any(line => line.Title.Contains("Temperature"));
    }

    [AvaloniaFact]
    public void The_zoom_buttons_come_when_the_diver_wants_them()
    {
        var buttons = Find<PlotControlPanel>();
        Assert.False(buttons.IsVisible);
        GraphPreferences.SetPlotPanelPositionPreference((int)GraphPanelPositionPreference.Right);
        Draw();
        _window.Click(buttons.GetVisualDescendants().OfType<Button>().ElementAt(1));
        Draw();
        Assert.Equal((true, true), (buttons.IsVisible, Time.IsZoomedIn));
    }

    [AvaloniaFact]
    public void A_graph_away_from_the_screen_hears_nothing_and_catches_up()
    {
        var before = Plot.ActualModel;
        var place = (DockPanel)_window.Content!;
        var plot = Plot;
        place.Children.Remove(_panel);
        GraphPreferences.SetGraphGridPreference(true);
        Assert.Same(before, plot.ActualModel);
        place.Children.Add(_panel);
        Assert.NotSame(before, plot.ActualModel);
    }

    [AvaloniaFact]
    public void The_menu_offers_what_the_dives_have_and_hides_it_at_once()
    {
        _window.Click(MenuButton(0));
        var toggles = Find<GraphSeriesToggleMenu>().GetVisualDescendants().OfType<CheckBox>().ToDictionary(toggle => (string)toggle.Content!);
        Assert.Equal((true, true, false), (toggles["Deco"].IsChecked, toggles["Temperature"].IsEnabled, toggles["O2 sensors"].IsEnabled));
        _window.Click(toggles["Deco"]);
        Assert.False(Plot.ActualModel!.Series.OfType<DecoMessageAreaSeries>().Single().IsVisible);
        Assert.DoesNotContain("Deco", DisplayText.Plain(RichText.GetText(_panel.FindControl<TextBlock>("Legend")!)!));
    }

    [AvaloniaFact]
    public void The_menu_knows_when_it_is_opened_again_that_the_profile_is_hidden()
    {
        _window.Click(MenuButton(0));
        _window.Click(DepthToggle());
        Assert.False(Plot.ActualModel!.Series.OfType<DepthLineSeries>().Single().IsVisible);
        _window.Press(Key.Escape);
        _window.Click(MenuButton(0));
        Assert.False(DepthToggle().IsChecked);
        // It is hidden from this plot alone.
        Show(SampleDives.RebreatherWall());
        Assert.True(DepthToggle().IsChecked);

        CheckBox DepthToggle() => Find<GraphSeriesToggleMenu>().GetVisualDescendants().OfType<CheckBox>().First();
    }

    [AvaloniaFact]
    public void Without_dives_there_is_a_word_in_place_of_the_graph()
    {
        var word = _panel.FindControl<TextBlock>("NoGraph")!;
        Assert.False(word.IsVisible);
        _window.MouseMove(Middle);
        _panel.HideDisplay();
        _window.MouseMove(Middle + new Point(5, 5));
        Draw();
        Assert.Equal((true, 0), (word.IsVisible, ShownPanels.Count()));
        _panel.SetLoadingDives();
        Assert.False(word.IsVisible);
        _panel.DisplayDives([SampleDives.KelpForest()], [DiveLog.UnreadableSamples], 1);
        Assert.Equal((true, "The log of this dive is damaged"), (word.IsVisible, word.Text));
        _panel.HideDisplay();
        Assert.Equal("No profile to show", word.Text);
    }

    [AvaloniaFact]
    public void The_title_counts_the_dives_that_are_drawn()
    {
        Show([.. SampleDives.Daily(7)]);
        Assert.Equal("6 of 7 Dives", Title());
        Compare(1);
        Assert.Equal("7 Dives", Title());

        string? Title() => _panel.FindControl<TextBlock>("Title")!.Text;
    }

    [AvaloniaFact]
    public void Pictures()
    {
        Take("graph-one");
        foreach (var type in new[] { GraphSeriesType.Temperature, GraphSeriesType.Pressure }) GraphPreferences.UpdateGraphTogglePreference(type, true);
        Show(SampleDives.TrimixWreck());
        _window.MouseMove(new Point(700, 200));
        Take("graph-hover");
        Drag(new Point(400, 200), new Point(700, 240));
        Take("graph-stretch");
        for (var menu = 0; menu < 3; menu++)
        {
            _window.Click(MenuButton(menu));
            Take($"graph-menu-{menu}");
        }

        foreach (var type in Enum.GetValues<GraphSeriesType>()) GraphPreferences.UpdateGraphTogglePreference(type, true);
        Show(SampleDives.RebreatherWall());
        _window.Press(Key.Escape);
        _window.MouseMove(new Point(500, 200));
        Take("graph-all-series");
        foreach (var type in Enum.GetValues<GraphSeriesType>()) GraphPreferences.UpdateGraphTogglePreference(type, type is GraphSeriesType.Deco or GraphSeriesType.Events);
        Show([.. SampleDives.ReefDives(), SampleDives.SidemountCave()]);
        foreach (var (index, displayType) in Enum.GetNames<GraphDisplayType>().Index())
        {
            Compare(index);
            _window.MouseMove(new Point(501, 200));
            Take($"graph-{displayType}");
        }
    }

    private T Find<T>() => _window.GetVisualDescendants().OfType<T>().Single();

    private ToggleButton MenuButton(int menu) => (ToggleButton)Find<CVUI_ControlBarForTextButtons>().Children[menu];

    /// <summary>Chooses one of the ways in which several dives are shown.</summary>
    private void Compare(int displayType)
    {
        _window.Click(MenuButton(1));
        _window.Click(Find<DiveGraphAnalysisMenu>().GetVisualDescendants().OfType<RadioButton>().ElementAt(displayType));
        _window.Press(Key.Escape);
        Draw();
    }

    private void Show(params DiveLog[] recorded)
    {
        DiveLog[] dives = [.. recorded.Select(StoredDives.Of)];
        _panel.DisplayDives(dives, [.. dives.Select(dive => dive.DiveLogSamples)], dives.Length);
        Draw();
    }

    private void Draw()
    {
        Dispatcher.UIThread.RunJobs();
        _window.CaptureRenderedFrame();
    }

    private void Drag(Point from, params Point[] way)
    {
        _window.MouseMove(from);
        _window.MouseDown(from, MouseButton.Left);
        foreach (var point in way) _window.MouseMove(point);
        _window.MouseUp(way[^1], MouseButton.Left);
        Dispatcher.UIThread.RunJobs();
    }

    private void Take(string name)
    {
        Dispatcher.UIThread.RunJobs();
        Picture.Save(_window, name);
    }

    private sealed class FrameCounter : Annotation
    {
        public int Frames { get; private set; }

        public override void Render(IRenderContext rc) => Frames++;

        public override OxyRect GetClippingRect() => PlotModel.PlotArea;
    }
}
