/*
 * Drives a DiveGraphDisplayController through showing dives, changing the layout, toggling series
 * and zooming, and reads the OxyPlot model it leaves in PlotModel. Most tests begin with Show,
 * which hands over dives made by Dive together with their samples. The drawn range of an axis
 * follows a zoom only once the plot is drawn, so tests call Draw before they read it.
 * FreshSettings is held for the length of a test, because preferences and units are shared
 * settings.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Tests.Graph;

public sealed class DiveGraphDisplayTests : IDisposable
{
    /// <summary>
    /// Stands before the controller because field initializers run in order, so the settings are
    /// fresh when the controller is made.
    /// </summary>
    private readonly FreshSettings _settings = new();
    private readonly DiveGraphDisplayController _graph = new();

    public void Dispose() => _settings.Dispose();

    /// <summary>
    /// Looked up on each read, as another display may have put a new model in place. It fails when
    /// no graph is shown.
    /// </summary>
    private CVTimeAxis Time => PlotSeriesAxisTime.GetExistingTimeAxis(_graph.PlotModel!)!;

    [Fact]
    public void What_cannot_be_shown_leaves_no_graph_of_other_dives()
    {
        var dive = Dive(1);
        Show(dive);
        Assert.NotNull(_graph.PlotModel);
        // Two dives with one list of samples don't match, and the graph shown before has to go as
        // well.
        _graph.DisplayDives([dive, Dive(2)], [dive.DiveLogSamples]);
        Assert.Null(_graph.PlotModel);
        Show(dive);
        _graph.HideDisplay();
        Assert.Equal((null, 0), (_graph.PlotModel, _graph.ValidSeries.Count));
        Show(GraphDives.Dive(3, new float[0]));
        Assert.Null(_graph.PlotModel);
    }

    [Fact]
    public void The_first_dives_are_shown_but_all_say_which_series_there_are()
    {
        // The rebreather is the seventh dive and the standard layout draws six, so its sensor
        // series can be reported only if the dives left out are counted too. The sequential layout
        // then draws it.
        var rebreather = Dive(7);
        rebreather.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_CC_BO_1;
        rebreather.DiveLogSamples = [.. rebreather.DiveLogSamples.Select(sample => sample with { Sensor1Millivolts = 40 })];
        Show([.. Enumerable.Range(1, 6).Select(Dive), rebreather]);

        Assert.Equal(["#1", "#2", "#3", "#4", "#5", "#6"], _graph.PlotModel!.Series.OfType<DepthLineSeries>().Select(series => series.ToolTip));
        Assert.True(_graph.ValidSeries[GraphSeriesType.O2Sensor]);
        Assert.Equal((true, false), (_graph.ValidSeries[GraphSeriesType.Depth], _graph.ValidSeries[GraphSeriesType.Pressure]));
        _graph.UpdateGraphDisplayType(GraphDisplayType.Sequential);
        Assert.Contains(_graph.PlotModel!.Series, series => series.ToolTip == "#7");
    }

    [Fact]
    public void The_same_dives_stay_zoomed_in_when_a_preference_or_a_unit_changes()
    {
        Show(Dive(1));
        var whole = (Time.Minimum, Time.Maximum);
        Time.Zoom(100, 200);
        GraphPreferences.SetGraphGridPreference(true);
        _graph.GraphPreferencesChanged();
        Assert.Equal((100, 200), Seen());

        Settings.SetLengthUnits(1);
        // Dive(1) is made again with the same DiveID, so the zoom has to outlast new dive data and
        // a depth scale in feet. Dive(2) starts with its whole time again.
        Show(Dive(1));
        Assert.Equal((100, 200), Seen());
        Assert.Equal("ft", DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(GraphSeriesType.Depth, _graph.PlotModel!)!.Unit);
        Show(Dive(2));
        Assert.Equal(whole, Seen());

        (double, double) Seen()
        {
            // The actual range is brought up to date by drawing; without this the values from
            // before the change would be read.
            _graph.PlotModel!.Draw();
            return (Time.ActualMinimum, Time.ActualMaximum);
        }
    }

    /// <summary>
    /// No range has been drawn yet when the preferences change, and that must not be carried over
    /// as if it were a zoom.
    /// </summary>
    [Fact]
    public void A_graph_that_was_never_drawn_was_never_zoomed()
    {
        Show(Dive(1));
        _graph.GraphPreferencesChanged();
        _graph.PlotModel!.Draw();
        Assert.Equal((Time.Minimum, Time.Maximum), (Time.ActualMinimum, Time.ActualMaximum));
    }

    [Fact]
    public void The_scale_of_a_series_goes_with_it()
    {
        Show(Dive(1));
        var scale = DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(GraphSeriesType.GF99, _graph.PlotModel!)!;
        Assert.True(scale.IsAxisVisible);
        _graph.ToggleGraphSeriesTypeVisible(GraphSeriesType.GF99, false);
        Assert.False(scale.IsAxisVisible);
    }

    [Fact]
    public void Nobody_zooms_in_until_the_time_has_no_marks()
    {
        Show(Dive(1));
        var plot = _graph.PlotModel!;
        // Unlimited, 200 steps of 1.15 would magnify about 1.4 million million times and leave far
        // less than a second. The limit has to keep at least one label in the first minutes in
        // view.
        for (var i = 0; i < 200; i++)
        {
            plot.Draw();
            GraphPlotViewZoomController.ZoomAt(plot, 500, 1.15);
        }

        Assert.Contains(plot.Draw().Texts, text => text.StartsWith("00:0", StringComparison.Ordinal));
    }

    [Fact]
    public void A_series_is_shown_and_hidden_in_the_same_plot_and_in_later_ones()
    {
        Show(Dive(1));
        var plot = _graph.PlotModel;
        _graph.ToggleGraphSeriesTypeVisible(GraphSeriesType.GF99, false);
        Assert.Same(plot, _graph.PlotModel);
        Assert.False(IsShown(GraphSeriesType.GF99));
        // Hiding the depth holds for the present plot alone: after GraphPreferencesChanged it is
        // back, while GF99 stays hidden.
        _graph.ToggleGraphSeriesTypeVisible(GraphSeriesType.Depth, false);
        Assert.False(IsShown(GraphSeriesType.Depth));

        _graph.GraphPreferencesChanged();
        Assert.Equal((false, true), (IsShown(GraphSeriesType.GF99), IsShown(GraphSeriesType.Depth)));

        // Tag is an object, so Equals compares the enum values where == would not compile. Single
        // also fails if a type has no series or more than one.
        bool IsShown(GraphSeriesType type) => _graph.PlotModel!.Series.Single(series => type.Equals(series.Tag)).IsVisible;
    }

    [Fact]
    public void Gas_switches_that_are_hidden_stay_so_on_the_next_dive()
    {
        // Oxygen goes from 21 to 50 at the third sample, which gives a gas switch to hide.
        var dive = GraphDives.Dive(1, [.. new[] { 21, 21, 50, 50 }.Select(oxygen => new DiveLogSample { Depth = 15, CurrentGasO2Percent = oxygen })]);
        Show(dive);
        Assert.True(HasSwitches());
        _graph.ToggleGraphSeriesTypeVisible(GraphSeriesType.GasSwitches, false);
        Assert.False(HasSwitches());
        // Another dive comes between, so the choice has to be kept outside the plot in which it
        // was made.
        Show(Dive(2));
        Show(dive);
        Assert.False(HasSwitches());

        bool HasSwitches() => _graph.PlotModel!.Annotations.Any(annotation => GraphSeriesType.GasSwitches.Equals(annotation.Tag));
    }

    [Fact]
    public void Dives_in_a_row_keep_their_names_without_events()
    {
        // The names of dives in a row are drawn as texts in the plot, and hiding the events must
        // not take them along.
        _graph.UpdateGraphDisplayType(GraphDisplayType.Sequential);
        _graph.ToggleGraphSeriesTypeVisible(GraphSeriesType.Events, false);
        Show(Dive(1), Dive(2));
        Assert.Equal(["Dive #1", "Dive #2"], _graph.PlotModel!.Draw().Texts.Where(text => text.StartsWith("Dive", StringComparison.Ordinal)));
    }

    [Fact]
    public void The_legend_names_the_series_of_one_dive_and_the_dives_when_there_are_several()
    {
        Show(Dive(1));
        Assert.Equal("–––  Depth      –––  GF99      –––  Gas density      –––  NDL", Legend());
        // Side by side, dives are told apart by their strokes, so the legend lists dives. In a row
        // they need no telling apart, and it lists series again.
        Show(Dive(1), Dive(2));
        Assert.Equal("–––  Depth #1      ‒\u2009‒  Depth #2", Legend());
        _graph.UpdateGraphDisplayType(GraphDisplayType.Sequential);
        Assert.StartsWith("–––  Depth      –––  GF99", Legend());

        string Legend() => DisplayText.Plain(GraphLegend.Write(_graph.PlotModel!, _graph.DisplayType));
    }

    /// <summary>
    /// The number selected is named only where it differs from the number shown. U+2068, U+2066 and
    /// U+2069 are direction isolates, which keep a place name written from right to left from
    /// reordering the date.
    /// </summary>
    [Theory]
    [InlineData(1, 1, "Dive 1", "\u2068Anvil Wall, North Bay\u2069   \u20662026-05-01 9:14 AM\u2069")]
    [InlineData(3, 3, "3 Dives", "")]
    [InlineData(3, 2000, "3 of 2000 Dives", "")]
    public void The_title_names_one_dive_and_counts_several(int shown, int selected, string title, string subtitle)
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;
        var dives = Enumerable.Range(1, shown).Select(Dive).ToList();
        dives[0].DiveLogDetails = new DiveLogDetails("1") { Location = new("North Bay"), Site = new("Anvil Wall"), DiveDate = new(2026, 5, 1, 9, 14, 0) };
        Assert.Equal((title, subtitle), DiveGraphTitle.Of(dives, selected));
    }

    [Fact]
    public void The_wheel_and_two_fingers_zoom_the_time_alone()
    {
        Show(Dive(1));
        var plot = _graph.PlotModel!;
        plot.Draw();
        // Remembers the pixel of 150 seconds: zooming there must leave that time in place while
        // the whole range shrinks by 1.15.
        var x = Time.Transform(150);
        GraphPlotViewZoomController.ZoomAt(plot, x, GraphPlotViewZoomController.GetMouseWheelZoomChange(zoomingIn: true));
        plot.Draw();
        Assert.Equal(x, Time.Transform(150), 0.001);
        Assert.Equal((Time.Maximum - Time.Minimum) / 1.15, Time.ActualMaximum - Time.ActualMinimum, 0.001);

        var fingers = new TwoFingerGesture();
        fingers.Touch(1, new(400, 100));
        // One finger alone doesn't zoom, but its new position counts: the distance to the second
        // finger is then 510 less 410, or 100.
        Assert.False(fingers.Move(1, new(410, 100), plot));
        fingers.Touch(2, new(510, 100));
        var (before, held) = (Time.ActualMaximum - Time.ActualMinimum, Time.InverseTransform(410));
        // The distance grows from 100 to 150, so the time range shrinks by 1.5, and the time under
        // the resting finger at 410 stays there.
        Assert.True(fingers.Move(2, new(560, 100), plot));
        plot.Draw();
        Assert.Equal((held, before / 1.5), (Math.Round(Time.InverseTransform(410), 6), Time.ActualMaximum - Time.ActualMinimum), new Near());
        Assert.True(fingers.Move(1, new(420, 100), plot));
        fingers.Lift(2);
        Assert.False(fingers.IsInProgress);
    }

    private static DiveLog Dive(int number)
    {
        // Samples 0 and 39 are at the surface and those between go from 11 down to 48, so the
        // profile begins and ends at 0.
        var dive = GraphDives.Dive(number, [.. Enumerable.Range(0, 40).Select(i => i % 39 == 0 ? 0 : 10f + i)]);
        dive.DiveID = $"{number}";
        return dive;
    }

    private void Show(params DiveLog[] dives) => _graph.DisplayDives(dives, [.. dives.Select(dive => dive.DiveLogSamples)]);

    private sealed class Near : IEqualityComparer<(double, double)>
    {
        /// <summary>
        /// Allows for rounding in both numbers of a pair, which plain tuple equality would not.
        /// </summary>
        public bool Equals((double, double) x, (double, double) y) => Math.Abs(x.Item1 - y.Item1) < 0.01 && Math.Abs(x.Item2 - y.Item2) < 0.01;

        public int GetHashCode((double, double) obj) => 0;
    }
}
