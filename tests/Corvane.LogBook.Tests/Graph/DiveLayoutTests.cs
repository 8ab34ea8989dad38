/*
 * Checks where GetModifiedDataForDisplayType puts dives on the time axis: each from its own start,
 * in a row with gaps and markers, or merged into a range of highest, average and lowest values.
 * GraphDives.Convert makes the containers, and the layouts move the curves inside them, so several
 * tests lay out the same containers twice to see that nothing is left of the former layout.
 * RangeOfDepths is the short way to the merged depth curves.
 */
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Tests.Graph;

public sealed class DiveLayoutTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void Dives_in_a_row_have_gaps_and_markers_and_return_to_where_they_were()
    {
        // 1000 and 3000 seconds long.
        var dives = GraphDives.Convert(GraphDives.Dive(7, new float[101]), GraphDives.Dive(8, new float[301]));
        // The margin is 4 percent of the joint length: 4000 seconds give 160. The second dive
        // starts two margins after the first ends, at 1160 + 320, and the marker between them is
        // centred on 1320 and 60 seconds wide.
        var first = Times(dives, GraphDisplayType.Sequential);
        Assert.Equal([(160, 1160, 160), (1480, 4480, 1480), (-30, 30, 0), (1290, 1350, 1320)], first);

        Assert.Equal([(0, 1000, 0), (0, 3000, 0)], Times(dives, GraphDisplayType.Standard));
        // A second pass must give the same times and not add the margin once more.
        Assert.Equal(first, Times(dives, GraphDisplayType.Sequential));

        static List<(float Start, float End, double FirstEvent)> Times(IReadOnlyList<GraphableDataContainer> dives, GraphDisplayType displayType) =>
        [
            .. DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, displayType).Select(dive =>
            {
                var depth = ((LineGraphGenericSeriesData)dive.GraphableData[GraphSeriesType.Depth]).SamplePoints;
                // Markers have no gas switches, so their event is taken from Events instead.
                var events = ((GraphEventData)(dive.GraphableData.GetValueOrDefault(GasSwitches) ?? dive.GraphableData[Events])).EventDataObjectList;
                return (depth[0].X, depth[^1].X, events[0].TimePoint);
            }),
        ];
    }

    [Fact]
    public void A_dive_without_samples_takes_no_place()
    {
        // The empty dive counts neither for the margin, 4 percent of 2000 seconds, nor for the
        // gaps, and gets no marker. The two entries without a name are the markers.
        var dives = GraphDives.Convert(GraphDives.Dive(7, new float[101]), GraphDives.Dive(8, new float[0]), GraphDives.Dive(9, new float[101]));
        var starts = DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, GraphDisplayType.Sequential).Select(dive => (dive.DiveName, dive.GraphableData[GraphSeriesType.Depth].Start));
        Assert.Equal([("#7", 80), ("#9", 1240), ("", -30), ("", 1130)], starts);
    }

    [Fact]
    public void Dives_that_stood_in_a_row_still_meet_step_by_step_in_a_range()
    {
        // So long together that the first dive's second sample stands beyond 128 seconds, where times are rounded more coarsely.
        var fine = GraphDives.Dive(2, new float[397]);
        // Sets the samples two seconds apart. The cast works because GraphDives.Dive keeps its
        // samples in an array.
        LogDataUtil.PopulateSampleTimeStamp((DiveLogSample[])fine.DiveLogSamples, 2);
        var dives = GraphDives.Convert(GraphDives.Dive(1, new float[217]), fine);
        // Called for its effect on the curves, so the result is dropped. The margin is 4 percent
        // of 2952 seconds, about 118, which puts the sample at 10 seconds beyond 128.
        DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, GraphDisplayType.Sequential);

        // One every two seconds for the 792 of the shorter dive, then one every ten up to 2160.
        Assert.Equal(397 + 137, RangeOfDepths(dives).Highest.SamplePoints.Count);
    }

    /// <summary>
    /// The first reading is in the third sample, at 20 seconds. In a row the margin is added, 4
    /// percent of twice 30 seconds, or 2.4; a curve moved to the start of its dive would lose the
    /// 20.
    /// </summary>
    [Theory]
    [InlineData(GraphDisplayType.Standard, 20)]
    [InlineData(GraphDisplayType.Sequential, 20 + 2.4)]
    public void A_sensor_that_wakes_up_late_stays_late(GraphDisplayType displayType, double start)
    {
        DiveLogSample[] samples = [new(), new(), new() { Sensor1Millivolts = 40 }, new() { Sensor1Millivolts = 41 }];
        var dive = GraphDives.Dive(1, samples);
        dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_CC_BO_1;
        var dives = GraphDives.Convert(dive, GraphDives.Dive(2, 0, 0, 0, 0));

        // Another layout has moved the curves before.
        DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, GraphDisplayType.Range);
        var shown = DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, displayType);
        Assert.Equal(start, ((LineGraphMultiSeriesListData)shown[0].GraphableData[O2Sensor]).MultiSeriesPoints[0][0].X, 0.001);
    }

    [Theory]
    [InlineData(GraphDisplayType.Standard, 0)]
    [InlineData(GraphDisplayType.Sequential, 2.4)]
    public void Curves_and_marks_of_a_dive_whose_samples_begin_later_stay_on_one_time_axis(GraphDisplayType displayType, double start)
    {
        var typed = GraphDives.Dive(1, [.. new[] { 21, 32, 32 }.Select(gas => new DiveLogSample { Depth = 15, WaterTemperature = 20, WAISensor0Pressure = 2900, CurrentGasO2Percent = gas })]);
        // Moves the samples to 10, 20 and 30 seconds, so that the dive starts before its first
        // sample.
        typed.DiveLogSamples = [.. typed.DiveLogSamples.Select(sample => sample with { TimeSinceStartInSeconds = sample.TimeSinceStartInSeconds + 10 })];
        var shown = DiveGraphDataConverter.GetModifiedDataForDisplayType(GraphDives.Convert(typed, GraphDives.Dive(2, 0, 0, 0, 0)), displayType)[0].GraphableData;

        var depth = ((LineGraphGenericSeriesData)shown[GraphSeriesType.Depth]).SamplePoints;
        // The profile gets a point at the surface at time 0, whereas temperature and pressure
        // begin with the first sample, at 10.
        Assert.Equal([(0, 0), (10, 15), (20, 15), (30, 15)], depth.Select(point => (Math.Round(point.X - start, 2), (double)point.Y)));
        Assert.Equal(start + 10, shown[Temperature].Start, 0.01);
        Assert.Equal(start + 10, shown[Pressure].Start, 0.01);
        // The first gas is marked at the start of the dive and not at its first sample; the change
        // from 21 to 32 keeps its own time of 20.
        Assert.Equal([0, 20], ((GraphEventData)shown[GasSwitches]).EventDataObjectList.Select(gas => Math.Round(gas.TimePoint - start, 2)));
    }

    [Fact]
    public void A_range_tells_which_dive_set_it()
    {
        // At 10 seconds the depths are 10, 20 and 30, so each dive sets one value or the average.
        // At 20 seconds the third dive is alone, and the message counts one dive.
        var dives = GraphDives.Convert(GraphDives.Dive(10, 0, 10), GraphDives.Dive(11, 0, 20), GraphDives.Dive(12, 0, 30, 12.5f));
        var range = RangeOfDepths(dives);

        Assert.Equal((30f, 20f, 10f), (range.Highest.SamplePoints[1].Y, range.Average.SamplePoints[1].Y, range.Lowest.SamplePoints[1].Y));
        Assert.Equal(
            ("30 (Dive #12)", "20 (3 Dives)", "10 (Dive #10)"), (range.Highest.AiMessagePoints[1].Message, range.Average.AiMessagePoints[1].Message, range.Lowest.AiMessagePoints[1].Message));
        // Formatted at run time, because the decimal separator follows the current culture.
        Assert.Equal($"{12.5} (1 Dive)", range.Average.AiMessagePoints[2].Message);
        Assert.Equal(20, range.LargestTimePoint);
    }

    [Fact]
    public void Water_below_0_degrees_has_a_highest_temperature_too()
    {
        var dives = GraphDives.Convert(GraphDives.Dive(10, UnderIce(-1), UnderIce(-1)), GraphDives.Dive(11, UnderIce(-2), UnderIce(-2)));
        var range = (GraphRangeData)DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, GraphDisplayType.Range)[0].GraphableData[Temperature];

        // A search for the highest value that began at 0 would never find -1.
        Assert.Equal((-1f, "-1 (Dive #10)"), (range.Highest.SamplePoints[1].Y, range.Highest.AiMessagePoints[1].Message));
        Assert.InRange(DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(Temperature, GraphDives.Plot(dives, GraphDisplayType.Range))!.Minimum, -3, -2);

        // Water below 0 degrees is recorded with an offset: 153 has to read as -1 and 152 as -2.
        static DiveLogSample UnderIce(int degrees) => new() { WaterTemperature = 154 + degrees };
    }

    [Fact]
    public void A_dive_whose_samples_begin_later_joins_a_range_at_its_place()
    {
        var late = GraphDives.Dive(2, Warm(24, 30), Warm(24, 30));
        late.DiveLogSamples = [.. late.DiveLogSamples.Select(sample => sample with { TimeSinceStartInSeconds = sample.TimeSinceStartInSeconds + 20 })];
        var dives = GraphDives.Convert(GraphDives.Dive(1, Warm(20, 10), Warm(20, 10), Warm(20, 10), Warm(20, 10)), late);
        var range = DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, GraphDisplayType.Range)[0].GraphableData;

        // Until 20 seconds the first dive is alone, since the late one has no earlier temperature
        // to draw a line from.
        Assert.Equal([(0, 20), (10, 20), (20, 24), (30, 24)], ((GraphRangeData)range[Temperature]).Highest.SamplePoints.Select(point => (point.X, point.Y)));
        // The diver was on the way down from the surface.
        Assert.Equal([(0, 10), (10, 15), (20, 30), (30, 30)], ((GraphRangeData)range[GraphSeriesType.Depth]).Highest.SamplePoints.Select(point => (point.X, point.Y)));

        static DiveLogSample Warm(int degrees, float depth) => new() { WaterTemperature = degrees, Depth = depth };
    }

    /// <summary>
    /// The first case has a time that runs backwards, and its last step, 1430, is 1440 less the 10
    /// of the first point. In the second case neighbouring floats lie 2 or more apart, so adding a
    /// small step might not move the time at all.
    /// </summary>
    [Theory]
    [InlineData(new[] { 10f, 0, 1440 }, new[] { 0f, 10, 20, 30, 1430 })]
    [InlineData(new[] { 0f, 2e7f, 4e7f }, new[] { 0f, 10, 20, 30, 2e7f, 4e7f })]
    public void A_dive_with_impossible_times_ends_a_range_all_the_same(float[] times, float[] steps)
    {
        var dives = GraphDives.Convert(GraphDives.Dive(1, 1, 2, 3), GraphDives.Dive(2, 0, 10, 20, 30));
        var profile = ((LineGraphGenericSeriesData)dives[0].GraphableData[GraphSeriesType.Depth]).SamplePoints;
        // Overwrites points of the container itself, as RangeOfDepths reads the same list.
        for (var i = 0; i < times.Length; i++) profile[i] = new(times[i], profile[i].Y);

        Assert.Equal(steps, RangeOfDepths(dives).Highest.SamplePoints.Select(point => point.X));
    }

    /// <summary>
    /// The steps are the sample times of both dives, with shared ones taken once: 0, 5, 10 and 0,
    /// 2, 4, 6, 8, 10 give seven steps.
    /// </summary>
    [Theory]
    [InlineData(10, 2, new[] { 0f, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20 })]
    [InlineData(5, 2, new[] { 0f, 2, 4, 5, 6, 8, 10 })]
    [InlineData(7, 4, new[] { 0f, 4, 7, 8, 12, 14 })]
    [InlineData(2, 2, new[] { 0f, 2, 4 })]
    public void A_coarse_profile_meets_a_fine_one_at_every_sample(int interval, int shorter, float[] times)
    {
        // Both go down by a metre a second.
        var range = RangeOfDepths(GraphDives.Convert(Descent(1, interval), Descent(2, shorter)));

        Assert.Equal(times, range.Highest.SamplePoints.Select(point => point.X));
        // Depth equals time in both dives, so a value filled in between two samples must lie on
        // the same line.
        Assert.All(range.Highest.SamplePoints.Concat(range.Lowest.SamplePoints), point => Assert.Equal(point.X, point.Y, 0.0001f));

        DiveLog Descent(int number, int seconds)
        {
            // Runs for twice the coarse interval, rounded down to whole steps: with 7 and 4 the
            // finer dive ends at 12 while the other goes on to 14.
            var dive = GraphDives.Dive(number, [.. Enumerable.Range(0, 2 * interval / seconds + 1).Select(sample => (float)sample * seconds)]);
            LogDataUtil.PopulateSampleTimeStamp((DiveLogSample[])dive.DiveLogSamples, seconds);
            return dive;
        }
    }

    /// <summary>While tissues take up gas there is no gradient factor.</summary>
    [Fact]
    public void A_code_counts_in_no_range()
    {
        static DiveLog Dive(int number, params int[] gf99) => GraphDives.Dive(number, [.. gf99.Select(factor => new DiveLogSample { Depth = 10, Gf99 = factor })]);

        var range = (GraphRangeData)DiveGraphDataConverter.GetModifiedDataForDisplayType(
            GraphDives.Convert(Dive(1, 40, 255, 255, 60, 50), Dive(2, 20, 20, 255, 255, 30)), GraphDisplayType.Range)[0].GraphableData[GF99];
        // A dive with 255 takes no part at that time, and nothing is filled in from its
        // neighbours. At 20 seconds both have the code, so the range has no point there.
        Assert.Equal([(0, 40, 20), (10, 20, 20), (30, 60, 60), (40, 50, 30)], range.Highest.SamplePoints.Zip(range.Lowest.SamplePoints, (most, least) => (most.X, most.Y, least.Y)));
        Assert.DoesNotContain(GF99, DiveGraphDataConverter.GetModifiedDataForDisplayType(GraphDives.Convert(Dive(1, 255, 255), Dive(2, 255, 255)), GraphDisplayType.Range)[0].GraphableData);
    }

    private static GraphRangeData RangeOfDepths(IReadOnlyList<GraphableDataContainer> dives)
        => (GraphRangeData)DiveGraphDataConverter.GetModifiedDataForDisplayType(dives, GraphDisplayType.Range)[0].GraphableData[GraphSeriesType.Depth];
}
