/*
 * Checks what becomes of dives on a graph: their series, axes and annotations, and how these
 * answer to the pointer. Most tests go from made-up dives through GraphDives.Convert and
 * GraphDives.Plot to a PlotModel, and others call an axis, curve or series class directly. Draw
 * lays the plot out and returns the shapes it drew, so tests that need screen positions or actual
 * axis limits draw first. Preferences are read while a plot is built, so a test sets them before
 * that.
 */
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using OxyPlot.Axes;
using OxyPlot.Series;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Tests.Graph;

public sealed class PlotModelTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void Every_sample_dive_can_be_drawn_alone_and_with_others()
    {
        // Several series are hidden at first; with all of them on, each kind that a dive has goes
        // through the drawing.
        foreach (var type in Enum.GetValues<GraphSeriesType>()) GraphPreferences.UpdateGraphTogglePreference(type, true);
        DiveLog[] dives =
        [
            .. SampleDives.ReefDives(), SampleDives.TrimixWreck(), SampleDives.RebreatherWall(), SampleDives.Freedives(), SampleDives.SidemountCave(), SampleDives.PartnerReef(),
        ];
        dives = [.. dives.Select(StoredDives.Of)];

        Assert.All(dives, dive => Assert.NotEmpty(GraphDives.Plot(GraphDives.Convert(dive)).Draw().Lines));
        foreach (var displayType in Enum.GetValues<GraphDisplayType>())
        {
            var shapes = GraphDives.Plot(GraphDives.Convert(dives), displayType).Draw();
            // The dive's number is written into the graph in the sequential display only, so the
            // equality also fails if another display shows it.
            Assert.Equal(displayType == GraphDisplayType.Sequential, shapes.Texts.Contains("Dive #131"));
        }
    }

    [Fact]
    public void Dives_of_a_second_or_without_samples_have_no_graph()
    {
        // Two samples one second apart make a dive that ends at 1 s.
        var blink = GraphDives.Dive(1, 3, 0);
        LogDataUtil.PopulateSampleTimeStamp((DiveLogSample[])blink.DiveLogSamples, 1);

        // A missing time axis is the sign that neither dive was plotted.
        Assert.DoesNotContain(GraphDives.Plot(GraphDives.Convert(blink, GraphDives.Dive(2, new float[0]))).Axes, axis => axis is CVTimeAxis);
    }

    [Fact]
    public void Each_dive_has_its_own_dashes_on_all_its_lines()
    {
        // One sample given twice makes flat lines, and its values feed the gas, rebreather and
        // pressure series, so each dive has several lines to compare.
        DiveLog Rebreather(int number)
        {
            var sample = new DiveLogSample { Depth = 10, AveragePPO2 = 1, WAISensor0Pressure = 3000, HpO2Pressure = 3000 };
            var dive = GraphDives.Dive(number, sample, sample);
            (dive.DiveLogHeader.DisplayMode, dive.DiveLogHeader.Oem) = (DiveLogModeUtils.MODE_CC_BO_1, DiveLogHeader.OEM_IQSUB);
            return dive;
        }

        var plot = GraphDives.Plot(GraphDives.Convert(Rebreather(1), Rebreather(2), Rebreather(3), Rebreather(4)));
        // The number is how many lines one dive has of that type.
        foreach (var (type, lines) in new[] { (GraphSeriesType.Depth, 1), (O2H2N2, 3), (CCR, 2), (Pressure, 4) })
        {
            var dashes = plot.Series.OfType<LineSeries>().Where(series => series.Tag.Equals(type)).Select(series => series.Dashes[0]);
            // The first dash is repeated for each line of a dive, so two lines a dive give 0, 0,
            // 4, 4, 12, 12, 0, 0. The lines of one dive must stand together, in the order of the
            // dives.
            Assert.Equal(new double[] { 0, 4, 12, 0 }.SelectMany(dash => Enumerable.Repeat(dash, lines)), dashes);
        }

        // The title opens with a sample of the second dive's dashes in the colour of the line,
        // which tells the dives apart by name too.
        Assert.StartsWith("<color=#7CC6F2>‒\u2009‒  </color>", plot.Series.First(series => series.ToolTip == "#2").Title);
    }

    [Fact]
    public void A_value_axis_grows_with_the_dives_that_need_more()
    {
        var axis = new LinearAxis();
        // The arguments are the highest and then the lowest value. A margin of 5 % of the range
        // goes on both sides: 40 gives 2, hence -2 to 42 and a range of 44.
        PlotLinearAxisUtil.UpdateAxisRange(axis, 40, 0);
        Assert.Equal((-2, 42, 44, 9), (axis.Minimum, axis.Maximum, axis.MaximumRange, axis.MajorStep));
        // A smaller dive must not shrink an axis that an earlier one has already widened.
        PlotLinearAxisUtil.UpdateAxisRange(axis, 30, 0);
        Assert.Equal((-2, 42, 44, 9), (axis.Minimum, axis.Maximum, axis.MaximumRange, axis.MajorStep));
        PlotLinearAxisUtil.UpdateAxisRange(axis, 50, 0);
        // The margin is now 2.5, which lifts the maximum to 52.5. The minimum keeps its -2, while
        // the range of 55 is reckoned from the new values alone.
        Assert.Equal((-2, 52.5, 55, 12), (axis.Minimum, axis.Maximum, axis.MaximumRange, axis.MajorStep));

        // Now only the minimum moves, by the margin of 2. OxyPlot holds the actual limits within
        // MaximumRange, so drawing shows whether the full width from -42 to 52.5 is let through.
        PlotLinearAxisUtil.UpdateAxisRange(axis, 0, -40);
        new PlotModel { Axes = { axis } }.Draw();
        Assert.Equal((-42, 52.5), (axis.ActualMinimum, axis.ActualMaximum));
    }

    /// <summary>
    /// The range is divided by the 5 steps asked for, then rounded: 3.3 / 5 = 0.66 becomes 0.5, 6 /
    /// 5 = 1.2 becomes 2 and 620 / 5 = 124 becomes 150. For 0.7 the step stays NaN, with which
    /// OxyPlot picks its own.
    /// </summary>
    [Theory]
    [InlineData(0.7, double.NaN)]
    [InlineData(3.3, 0.5)]
    [InlineData(6, 2)]
    [InlineData(620, 150)]
    public void Steps_are_halves_whole_numbers_or_fifties(double range, double step)
    {
        var axis = new LinearAxis();
        PlotLinearAxisUtil.SetAxisStep(axis, range, 5);
        Assert.Equal(step, axis.MajorStep);
    }

    /// <summary>
    /// The axis itself moves the marks to round numbers, whatever step it is given: 14 goes down to
    /// 10, and 150 goes up to 200.
    /// </summary>
    [Theory]
    [InlineData(9, 10)]
    [InlineData(14, 10)]
    [InlineData(23, 20)]
    [InlineData(0.5, 0.5)]
    [InlineData(150, 200)]
    public void Marks_stand_on_round_numbers(double step, double mark)
    {
        var plot = new PlotModel { Axes = { new ValueAxis { Minimum = 0, Maximum = 5 * step, MajorStep = step } } };
        plot.Draw();
        plot.Axes[0].GetTickValues(out _, out var marks, out _);
        // The axis begins at 0, so the second mark equals the distance between marks.
        Assert.Equal(mark, marks[1], 0.0001);
    }

    [Fact]
    public void The_time_axis_reaches_as_far_as_the_longest_dive_in_round_steps()
    {
        var plot = new PlotModel();
        // The same plot is updated four times, and a shorter dive leaves the maximum alone. 252.5
        // is 1 % over 250, and 1030.2 is 1 % over 1020, which is 17 whole minutes.
        foreach (var (end, maximum) in new[] { (250f, 252.5f), (200f, 252.5f), (1000f, 1030.2f), (900f, 1030.2f) })
        {
            PlotSeriesAxisTime.UpdatePlotModelTimeAxis(plot, end, timeIntervalLength: 100);
            Assert.Equal(maximum, plot.Axes[0].Maximum, 0.001);
        }

        var labels = plot.Draw().Texts;
        // The same 1 % of 1020 is left free before the start.
        Assert.Equal((-10.2, 1030.2), (Math.Round(plot.Axes[0].ActualMinimum, 1), Math.Round(plot.Axes[0].ActualMaximum, 1)));
        Assert.Contains("00:04:00", labels);
        // Each label ends in whole minutes, so no mark may fall between them.
        Assert.All(labels, label => Assert.EndsWith(":00", label));
    }

    [Theory]
    [InlineData(160)]
    [InlineData(240)]
    [InlineData(400)]
    public void The_times_below_a_narrow_profile_have_room(double width)
    {
        var plot = new PlotModel { DefaultFontSize = 11 };
        PlotSeriesAxisTime.UpdatePlotModelTimeAxis(plot, 87 * 60, timeIntervalLength: 90);
        plot.Draw(width);
        // The marks depend on the width that the plot was just drawn with, so they are read only
        // now.
        plot.Axes[0].GetTickValues(out _, out var marks, out _);
        // A time is 50 pixels wide.
        Assert.All(marks.Zip(marks.Skip(1)), pair => Assert.True(plot.Axes[0].Transform(pair.Second) - plot.Axes[0].Transform(pair.First) > 52));
        // With a single mark there would be no pairs, and the check above would pass without
        // testing anything.
        Assert.True(marks.Count > 1);
    }

    [Fact]
    public void A_second_dive_keeps_the_descents_of_the_first()
    {
        // Samples are 10 s apart, so 5 m is 30 m/min and 2 m is 12 m/min. The axis must keep the
        // first dive's 30 with a margin of 3, in both directions.
        var plot = GraphDives.Plot(GraphDives.Convert(GraphDives.Dive(1, 0, 5, 0), GraphDives.Dive(2, 0, 2, 0)));

        Assert.Equal((-33, 33), DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(Ascent, plot) is { } axis ? ((int)axis.Minimum, (int)axis.Maximum) : default);
    }

    [Fact]
    public void A_freedive_beside_another_dive_has_its_speeds_on_the_common_scale()
    {
        var freedive = GraphDives.Freedive(2, 1013, 2013);
        var dive = GraphDives.Dive(1, 0, 10);

        // The first dive sets the unit for both. 10 m in 10 s is 60 m/min or 1 m/s, and descents
        // are negative.
        Assert.Equal(("m/min", -60, -59.4), Speeds(dive, freedive));
        // The freedive's 59.4 m/min is 0.99 m/s, which rounds to 1.
        Assert.Equal(("m/s", -1, -1), Speeds(freedive, dive));

        static (string, double, double) Speeds(params DiveLog[] dives)
        {
            var plot = GraphDives.Plot(GraphDives.Convert(dives));
            plot.Draw();
            var speeds = plot.Series.OfType<LinearColourBarSeries>().Select(bars => Math.Round(bars.Points[1].Y, 1)).ToList();
            return (DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(Ascent, plot)!.Unit, speeds[0], speeds[1]);
        }
    }

    [Fact]
    public void Decompression_is_an_area_down_to_the_stops_with_a_gap_where_there_are_none()
    {
        DiveLogSample Stop(int depth) => new() { Depth = 20, NextStopDepth = depth, NextStopTime = depth > 0 ? 1 : 0 };
        var plot = GraphDives.Plot(GraphDives.Convert(GraphDives.Dive(1, Stop(0), Stop(6), Stop(3), Stop(0), Stop(0), Stop(3))));
        var deco = plot.Series.OfType<DecoMessageAreaSeries>().Single();

        // The stops by time are 0, 6, 3, 0, 0 and 3 m, 10 s apart. The area begins at 10 s, drops
        // to zero at 20 s where the last stop was, and rises straight up again at 50 s, so nothing
        // is filled between.
        Assert.Equal([(10, 6), (20, 3), (20, 0), (50, 0), (50, 3)], deco.Points.Select(point => ((int)point.X, (int)point.Y)));
        plot.Draw();
        // The area must share the depth axis, or its lower edge would not lie at the depth of the
        // stops.
        Assert.Equal("Depth", deco.YAxis.Key);
        Assert.Equal("1min", deco.GetNearestStringToX(deco.DecoMessagePoints, deco.Transform(12, 0), "min").Split("</color>")[1]);
    }

    [Fact]
    public void A_long_curve_keeps_its_ends_and_its_peaks()
    {
        // One point of 50 in a flat line of 6 is what thinning out by position alone could lose.
        var points = Enumerable.Range(0, 5000).Select(i => new System.Numerics.Vector2(i, i == 2500 ? 50 : 6)).ToList();
        var sampled = DownsampleUtility.LargestTriangleThreeBuckets(points, 1000);

        Assert.Equal(1000, sampled.Count);
        Assert.Equal((points[0], points[^1]), (sampled[0], sampled[^1]));
        Assert.Contains(points[2500], sampled);
        // A list that is already short enough comes back as the same instance, not as a copy.
        Assert.Same(points, DownsampleUtility.LargestTriangleThreeBuckets(points, 5000));
    }

    [Fact]
    public void A_simplified_curve_passes_every_point_that_it_leaves_out()
    {
        // A wave of points a quarter of a pixel apart, with a spike of 30 px at every 700th, tests
        // both the smooth and the sharp parts.
        var points = Enumerable.Range(0, 3000).Select(i => new ScreenPoint(i / 4d, 100 + 40 * Math.Sin(i / 90d) + (i % 700 == 0 ? 30 : 0))).ToList();
        var simplified = new List<ScreenPoint>();
        CurveSimplifier.Simplify(points, simplified);

        // At most a tenth of the points may remain; the lower bound catches a result too bare to
        // be the curve.
        Assert.InRange(simplified.Count, 10, points.Count / 10);
        // No point may lie more than a quarter of a pixel off the simplified line; the rest of the
        // limit allows for rounding.
        Assert.All(points, point => Assert.InRange((ScreenPointHelper.FindNearestPointOnPolyline(point, simplified) - point).Length, 0, 0.2501));
    }

    [Fact]
    public void Hidden_series_take_their_annotations_along_and_bring_the_same_ones_back()
    {
        var dive = GraphDives.Dive(1, [.. Enumerable.Range(0, 20).Select(i => new DiveLogSample { Depth = 10, WAISensor0Pressure = 3000 - i * 150 })]);
        var plot = GraphDives.Plot(GraphDives.Convert(dive));
        // The controller adds to and removes from the plot's own list, so a copy is needed to
        // compare with afterwards.
        var all = plot.Annotations.ToList();
        var toggles = new GraphAnnotationToggleController();

        // Tank pressures are hidden at first, and with them their three milestones.
        toggles.SetDefaultAnnotations(plot);
        Assert.Equal(["CC: 00/00", "Max depth"], plot.Annotations.Cast<MomentAnnotation>().Select(annotation => annotation.Text));
        toggles.ToggleAnnotationType(plot, Pressure, toggleIsActive: true);
        Assert.Equal(5, plot.Annotations.Count);
        // Sets are compared, since the order in which annotations come back doesn't matter.
        Assert.True(all.ToHashSet().SetEquals(plot.Annotations));

        // The milestone preference works when the plot is built, so a new plot is made from the
        // same dive.
        GraphPreferences.SetHalfPressureMilestonePreference(false);
        Assert.DoesNotContain(GraphDives.Plot(GraphDives.Convert(dive)).Annotations.Cast<MomentAnnotation>(), annotation => annotation.Text!.StartsWith("1/2"));
    }

    [Fact]
    public void The_series_under_the_pointer_stands_out_with_its_axis()
    {
        GraphPreferences.UpdateGraphTogglePreference(Temperature, true);
        var plot = GraphDives.Plot(GraphDives.Convert(GraphDives.Dive(1, [.. Enumerable.Range(0, 9).Select(i => new DiveLogSample { Depth = i * 4, WaterTemperature = 20 })])));
        plot.Draw();
        var temperature = plot.Series.OfType<LineSeries>().First(series => series.Tag is Temperature);
        var axis = temperature.YAxis;

        // The point lies on the line, at 20 s and 20 degrees. A hit thickens the line and gives
        // its title to the axis.
        PlotSeriesHoverHighlightController.OnMouseMove(temperature.Transform(20, 20), plot);
        Assert.Equal((true, temperature.Title, 2.7), (axis.IsAxisVisible, axis.Title, Math.Round(temperature.StrokeThickness, 1)));
        // A point far outside hits nothing, which resets the thickness but leaves the axis in
        // view.
        PlotSeriesHoverHighlightController.OnMouseMove(new ScreenPoint(-100, -100), plot);
        Assert.Equal((true, PlotGraphConstants.DEFAULT_LINE_THICKNESS), (axis.IsAxisVisible, temperature.StrokeThickness));
        Assert.True(DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(GraphSeriesType.Depth, plot)!.IsAxisVisible);
    }

    [Fact]
    public void Among_several_dives_the_profiles_stand_out_and_what_the_pointer_is_on()
    {
        // The temperature differs by dive so that the lines don't lie on each other; the first
        // dive's is 21, where the pointer goes below.
        DiveLog Dive(int number) => GraphDives.Dive(number, [.. Enumerable.Range(0, 9).Select(i => new DiveLogSample { Depth = i * 4, WaterTemperature = 20 + number })]);
        GraphPreferences.UpdateGraphTogglePreference(Temperature, true);
        var plot = GraphDives.Plot(GraphDives.Convert([.. Enumerable.Range(1, 6).Select(Dive)]));
        plot.Draw();
        var profiles = plot.Series.OfType<DepthLineSeries>().ToList();
        var temperature = plot.Series.OfType<LineSeries>().First(series => series.Tag is Temperature);

        // First dashes repeat after three dives, so it is colour and dash together that must
        // differ.
        Assert.Equal(6, profiles.Select(profile => (profile.Color, profile.Dashes[0])).Distinct().Count());
        Assert.All(profiles, profile => Assert.Equal((255, PlotGraphConstants.DEFAULT_LINE_THICKNESS), Strength(profile)));
        // Lines other than profiles are half transparent and thin among several dives; the pointer
        // makes one opaque and thick for as long as it is there.
        Assert.Equal((128, 1), Strength(temperature));
        PlotSeriesHoverHighlightController.OnMouseMove(temperature.Transform(20, 21), plot);
        Assert.Equal((255, 2.7), Strength(temperature));
        PlotSeriesHoverHighlightController.OnMouseMove(new ScreenPoint(-100, -100), plot);
        Assert.Equal((128, 1), Strength(temperature));

        static (int Alpha, double Thickness) Strength(LineSeries line) => (line.Color.A, Math.Round(line.StrokeThickness, 1));
    }

    [Fact]
    public void A_gap_is_a_faint_line_and_its_text_is_shown_only_where_no_reading_is_nearer()
    {
        // Readings stop at 60 and resume at 120, with a message at 100 in between.
        var series = new AiLineSeries
        {
            Color = OxyColors.Lime,
            ValidDataPointSets = [[new(0, 1), new(60, 2)], [new(120, 3), new(300, 4)]],
            AiMessagePoints = [new(100, "no comms")],
        };
        var shapes = new PlotModel { Series = { series } }.Draw();
        var faint = Assert.Single(shapes.Lines, line => line.Colour == OxyColor.FromAColor(0x77, OxyColors.Lime));

        // The faint line joins the last reading before the gap to the first one after it.
        Assert.Equal((series.Transform(60, 2), series.Transform(120, 3)), (faint.Points[0], faint.Points[1]));
        Assert.Equal("no comms", series.GetNearestStringToX(series.Transform(100, 0)));
        // At 115 the reading at 120 is 5 away and the message 15, so the text gives way. At 100
        // the message is nearest.
        Assert.Null(series.GetNearestStringToX(series.Transform(115, 0)));
    }

    [Fact]
    public void Bars_reach_from_zero_and_are_deepest_at_the_fastest_rate()
    {
        var series = new LinearColourBarSeries
        {
            FillColor = OxyColors.Black, FillColorDeep = OxyColors.White, NegativeFillColor = OxyColors.Black, NegativeFillColorDeep = OxyColors.Blue, MaximumY = 10, BarWidth = 1000,
        };
        // ResetColour goes back to the colours stored by this call, so it must follow the setting
        // of the colours.
        series.SetOriginalColoursToCurrent();
        series.Points.AddRange([new(0, 10), new(10, -10), new(20, 0)]);
        var bars = new PlotModel { Series = { series } }.Draw().Rectangles.Where(bar => bar.Colour.IsVisible()).ToList();

        // 10 and -10 are the full MaximumY, so they take the deep colour of their side, while the
        // bar of 0 takes the plain one.
        Assert.Equal([OxyColors.White, OxyColors.Blue, OxyColors.Black], bars.Select(bar => bar.Colour));
        // A BarWidth of 1000 is cut down to the distance between two points, so bars don't cover
        // each other.
        Assert.Equal(series.Transform(10, 0).X - series.Transform(0, 0).X, bars[0].Area.Width, 0.001);
        // A bar is hit only between zero and its value: -5 lies within the bar that reaches to
        // -10, and 5 is on the other side of zero.
        Assert.Equal(1, series.GetNearestPoint(series.Transform(11, -5), false)!.Index);
        Assert.Null(series.GetNearestPoint(series.Transform(11, 5), false));

        series.AddIntensity(4);
        series.ResetColour();
        Assert.Equal((0, OxyColors.Blue), (series.GetIntensity, series.NegativeFillColorDeep));
    }
}
