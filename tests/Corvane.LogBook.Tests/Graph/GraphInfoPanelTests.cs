/*
 * Checks the text that the info panel shows for a moment on the graph, or for the stretch between
 * two moments. Each test builds dives with GraphDives, plots and draws them, finds a hit on the
 * depth series by its time, and compares the lines that GraphTrackerHitDataManager makes of it.
 * Samples lie 10 s apart unless a test sets other times, so second 200 is sample 20. Preferences
 * and the current culture are shared state: they are set up for each test and put back in Dispose.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Tests.Graph;

/// <summary>What is said about a moment or a stretch of the dives on the graph.</summary>
public sealed class GraphInfoPanelTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    /// <summary>
    /// Field initialisers run before the constructor body, so this holds the culture from before
    /// the change to the invariant one.
    /// </summary>
    private readonly CultureInfo _culture = CultureInfo.CurrentCulture;

    /// <summary>
    /// The expected texts have a decimal point, as in "20.4 m", which a culture with a decimal
    /// comma would not give.
    /// </summary>
    public GraphInfoPanelTests() => CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

    public void Dispose()
    {
        CultureInfo.CurrentCulture = _culture;
        _settings.Dispose();
    }

    [Fact]
    public void One_dive_is_told_line_by_line()
    {
        GraphPreferences.UpdateGraphTogglePreference(GraphSeriesType.Temperature, true);
        // Sample i lies at i × 10 s, so second 3730 is sample 373 with a depth of 20.373 m, told
        // as 20.4 m. The depths differ a little from sample to sample, so a reading from a wrong
        // place can show.
        var plot = Plot(GraphDives.Dive(7, [.. Enumerable.Range(0, 500).Select(i => new DiveLogSample
        {
            Depth = i == 499 ? 0 : 20 + i / 1000f, NextStopDepth = 6, NextStopTime = 3, TimeToSurface = 12, AtPlusFive = 14, WaterTemperature = 21,
            CurrentNoDecoLimit = i == 0 ? 99 : 0, Gf99 = i == 0 ? 1 : 0,
        })]));

        Assert.Equal(
            [
                "Time: 01h 02min 10s", "–––  Depth: 20.4 m", "–––  Deco: 6.0 m / 3 min", "      TTS: 12 min  @+5: 14 min", "–––  NDL: 0 min", "–––  Gas density: 3.8 g/l", "–––  GF99: 0 %",
                "–––  Temperature: 21 ºC",
            ],
            Read(plot, 3730));
    }

    /// <summary>"Deco: None" would say that the diver may go up.</summary>
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(10, 0, 0, "–––  Deco: None", "–––  NDL: 10 min")]
    [InlineData(0, 7, 0, "–––  Deco: None", "      TTS: 7 min")]
    [InlineData(0, 7, 9, "–––  Deco: None", "      TTS: 7 min  @+5: 9 min")]
    public void Nothing_is_said_that_the_dive_does_not_tell(int limit, int toSurface, int later, params string[] lines)
    {
        // No stop is set, so a Deco line can only say "None". With all three values at zero even
        // that line is missing, and a zero in AtPlusFive drops just the "@+5" part.
        var sample = new DiveLogSample { Depth = 10, CurrentNoDecoLimit = limit, TimeToSurface = toSurface, AtPlusFive = later };
        var plot = Plot(GraphDives.Dive(7, [.. Enumerable.Repeat(sample, 50)]));

        Assert.Equal(lines, Read(plot, 300).Where(line => line.Contains("Deco") || line.Contains("TTS") || line.Contains("NDL")));
    }

    [Fact]
    public void Several_dives_have_their_numbers_and_tell_no_more_than_time_and_depths()
    {
        var plot = Plot(GraphDives.Dive(7, 0, 10, 10, 10, 0), GraphDives.Dive(8, 0, 20, 20, 20, 0));
        // Second 20 is the third sample of both dives. The second dive has a dash pattern of its
        // own, written with thin spaces.
        Assert.Equal(["Time: 20s", "–––  Depth   (#7): 10 m", "‒\u2009‒  Depth   (#8): 20 m"], Read(plot, 20));
    }

    [Fact]
    public void What_rounds_to_nothing_has_no_sign()
        => Assert.Equal("–––  Depth: 0 m", Read(Plot(GraphDives.Dive(7, 10, 5, -0.02f, 5, 10)), 20).ElementAt(1));

    [Theory]
    [InlineData(20, "--", "GF99 Max: 20 (Dive #8)")]
    [InlineData(45, "--", "GF99 Max: --")]
    [InlineData(70, "2900 PSI", "GF99 Max: 50 (Dive #7)")]
    public void Where_nothing_was_read_nothing_is_told(double seconds, string diluent, string highestOfBoth)
    {
        GraphPreferences.UpdateGraphTogglePreference(GraphSeriesType.CCR, true);
        // The 255 values lie from 20 s to 50 s, and the pressure is 0 in the same samples. The
        // second dive ends at 30 s. So at 20 s the highest GF99 is the 20 of dive 8 and not 255,
        // at 45 s neither dive has a value, and at 70 s dive 7 gives 50.
        var rebreather = GraphDives.Dive(7, [.. new[] { 40, 40, 255, 255, 255, 255, 50, 50, 50 }.Select(gf99 => new DiveLogSample { Depth = 10, Gf99 = gf99, HpDilPressure = gf99 == 255 ? 0 : 2900 })]);
        (rebreather.DiveLogHeader.DisplayMode, rebreather.DiveLogHeader.Oem) = (DiveLogModeUtils.MODE_CC_BO_1, DiveLogHeader.OEM_IQSUB);
        var shorter = GraphDives.Dive(8, [.. Enumerable.Repeat(new DiveLogSample { Depth = 10, Gf99 = 20 }, 4)]);

        // The diluent is read from the rebreather dive alone; the maximum needs the range display
        // with both dives.
        Assert.Contains(Read(Plot(rebreather), seconds), line => line.EndsWith($"Diluent pressure: {diluent}", StringComparison.Ordinal));
        Assert.Contains(Read(Plot(GraphDisplayType.Range, rebreather, shorter), seconds), line => line.EndsWith(highestOfBoth, StringComparison.Ordinal));
    }

    [Fact]
    public void Events_near_the_moment_are_named_and_milestones_stand_with_their_series()
    {
        // Twenty samples come before the deepest one, so it lies at 200 s. Second 300 is far
        // enough away for the milestone to go unmentioned.
        var plot = Plot(GraphDives.Dive(7, [.. Enumerable.Repeat(10f, 20), 30, .. Enumerable.Repeat(10f, 20)]));
        Assert.Equal(["–––  Depth: 30 m", "| Milestone: Max depth"], Read(plot, 200).Skip(1).Take(2));
        Assert.DoesNotContain(Read(plot, 300), line => line.Contains("Milestone"));
    }

    [Fact]
    public void Only_the_series_under_the_pointer_is_told_if_the_diver_wants_that()
    {
        var plot = Plot(GraphDives.Dive(7, [.. Enumerable.Repeat(10f, 50)]));
        var depth = plot.Series.OfType<DepthLineSeries>().Single();
        // The pattern always matches and merely gives the hit a name, so the empty list is never
        // used. No series is under the pointer yet, which leaves only the time.
        Assert.Equal(["Time"], HitAt(plot, 300) is var hit ? GraphTrackerHitDataManager.GetInterpretedDataForHitResult(hit, true).Select(line => DisplayText.Plain(line.Title)) : []);

        // The hit stays the same; only the pointer moves onto the profile at 300 s and 10 m. The
        // depth line that is now told comes from the highlight and not from a new hit.
        PlotSeriesHoverHighlightController.OnMouseMove(depth.Transform(300, 10), plot);
        var lines = GraphTrackerHitDataManager.GetInterpretedDataForHitResult(hit, true);
        Assert.Equal(["Time", "–––  Depth"], lines.Select(line => DisplayText.Plain(line.Title)));
        Assert.StartsWith("<color=#FDFDFD>", lines[1].Title);
    }

    /// <summary>Dives that were typed have a handful of points, minutes apart.</summary>
    [Fact]
    public void Between_two_samples_the_line_is_read()
    {
        DiveLogSample[] points = [new(), new() { Depth = 20 }, new() { Depth = 20 }, new() { Depth = 6 }, new()];
        var typed = GraphDives.Dive(7, points);
        // This replaces the 10 s steps that Dive has written, and must happen before the plot is
        // made. Second 60 is then halfway from 0 m to 20 m, which gives 10 m.
        foreach (var (index, minute) in new[] { 0, 2, 20, 22, 25 }.Index()) points[index].TimeSinceStartInSeconds = minute * 60;
        var plot = Plot(typed);

        Assert.Equal(["Time: 19min 25s", "–––  Depth: 20 m"], Read(plot, 19 * 60 + 25).Take(2));
        Assert.Equal(["Time: 01min 00s", "–––  Depth: 10 m"], Read(plot, 60).Take(2));
        // From 10 m down to 20 m, eighteen minutes there, and up to 13 m.
        Assert.Equal("Avg: 19.6 m", Of(GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithAverage(HitAt(plot, 60), HitAt(plot, 21 * 60), false)).Last());
    }

    [Fact]
    public void A_stretch_has_the_figures_of_all_that_lies_between_its_ends()
    {
        var plot = Plot(GraphDives.Dive(7, 0, 10, 12, 14, 40, 10, 10, 10, 0));
        var (start, end) = (HitAt(plot, 10), HitAt(plot, 40));

        // The stretch has the samples 10, 12, 14 and 40 m. The average weighs time: (11 + 13 + 27)
        // / 3 = 17, while the plain mean of the samples would be 19. The maximum and minimum come
        // with the depth at the first hit, the average with the depth at the second, so swapping
        // the ends changes 40 m to 10 m but not the average.
        Assert.Equal(["10 m", "Max: 40,  Min: 10 m"], Of(GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithMaxMin(start, end, false)));
        Assert.Equal(["40 m", "Avg: 17 m"], Of(GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithAverage(start, end, false)));
        Assert.Equal(["10 m", "Avg: 17 m"], Of(GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithAverage(end, start, false)));
    }

    [Fact]
    public void Two_dives_have_no_figures_in_common()
    {
        GraphPreferences.SetMaxDepthMilestonePreference(false);
        // Each dive lasts 490 s and the second is drawn after the first, so second 200 falls in
        // dive 7 and second 900 in dive 8.
        var plot = Plot(GraphDisplayType.Sequential, GraphDives.Dive(7, [.. Enumerable.Repeat(10f, 50)]), GraphDives.Dive(8, [.. Enumerable.Repeat(20f, 50)]));
        var (first, second) = (HitAt(plot, 200), HitAt(plot, 900));

        Assert.Equal(("#7", "#8"), (first.Series.ToolTip, second.Series.ToolTip));
        Assert.DoesNotContain(GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithAverage(first, second, false), line => line.Value.Contains("Avg"));
    }

    [Fact]
    public void Nothing_is_said_before_and_after_the_dive()
    {
        var plot = Plot(GraphDives.Dive(7, 0, 10, 10, 0));
        var profile = plot.Series.OfType<DepthLineSeries>().Single();
        // The dive runs from 0 s to 30 s, and a tenth of a second outside it is enough for no
        // result. Inside, a depth between two samples is interpolated: 5 m at 5 s.
        Assert.Null(PerpetualTrackerManipulator.GetResultFromDepthSeriesInRange(plot, profile.Transform(-0.1, 5)));
        Assert.Null(PerpetualTrackerManipulator.GetResultFromDepthSeriesInRange(plot, profile.Transform(30.1, 5)));
        Assert.Equal(5, HitAt(plot, 5).DataPoint.Y, 0.01);
    }

    private static PlotModel Plot(params DiveLog[] dives) => Plot(GraphDisplayType.Standard, dives);

    private static PlotModel Plot(GraphDisplayType displayType, params DiveLog[] dives)
    {
        var plot = GraphDives.Plot(GraphDives.Convert(dives), displayType);
        // The shapes are not used, but drawing gives the axes the scale that HitAt and Transform
        // need.
        plot.Draw();
        return plot;
    }

    /// <summary>
    /// Only the time picks the point; the height of 100 is arbitrary. A moment outside the dive
    /// gives null despite the exclamation mark, so callers must stay within it.
    /// </summary>
    private static TrackerHitResult HitAt(PlotModel plot, double seconds)
        => PerpetualTrackerManipulator.GetResultFromDepthSeriesInRange(plot, new(PlotSeriesAxisTime.GetExistingTimeAxis(plot)!.Transform(seconds), 100))!;

    /// <summary>
    /// Skips the time line and returns the next two values: the depth, then its figures.
    /// </summary>
    private static IEnumerable<string> Of(List<InfoPanelLine> lines) => lines.Skip(1).Take(2).Select(line => DisplayText.Plain(line.Value));

    private static IEnumerable<string> Read(PlotModel plot, double seconds) => GraphTrackerHitDataManager.GetInterpretedDataForHitResult(HitAt(plot, seconds), false)
        .Select(line => DisplayText.Plain($"{line.Title}: {line.Value}"));
}
