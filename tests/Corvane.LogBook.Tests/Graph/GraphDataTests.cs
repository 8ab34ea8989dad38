/*
 * Checks the numbers, messages and events that samples are turned into for each graph series, and
 * which series a dive gets at all. DataOf converts one series of one dive, and tests change the
 * header between two calls to see the result follow it. GraphDives.Convert and Plot take several
 * dives, for what depends on dives being shown together. The last tests cover the validity map,
 * which decides by mode and maker what to convert, and the converter, which leaves out what fails.
 */
using System.Collections;
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using static Corvane.LogBook.Graph.GraphSeriesType;

namespace Corvane.LogBook.Tests.Graph;

public sealed class GraphDataTests : IDisposable
{
    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Fact]
    public void An_imperial_dive_is_shown_in_the_divers_units()
    {
        // The tank unit is set here, while metres and degrees Celsius come from the fresh
        // settings.
        Settings.SetTankUnits((int)SettingDefinitions.TankUnits.Bar);
        var dive = GraphDives.Dive(
            1,
            new DiveLogSample { Depth = 30, WaterTemperature = 72, WAISensor0Pressure = 3000 },
            new DiveLogSample { Depth = 20, WaterTemperature = 29, WAISensor0Pressure = 2900, NextStopDepth = 10, NextStopTime = 2 });
        dive.DiveLogHeader.DepthUnitSystem = DiveLogHeader.DEPTH_UNITS_IMPERIAL;

        // Feet are divided by 3.28: 30 becomes 9.15 and 20 becomes 6.1.
        Assert.Equal([9.15f, 6.1f], dive.DataOf<LineGraphGenericSeriesData>(Depth).SamplePoints.Select(point => MathF.Round(point.Y, 2)));
        // Ten feet up in ten seconds are 60 feet a minute, or 18.29 metres. The first sample has
        // none before it, so its rate is 0.
        Assert.Equal([0f, 18.29f], dive.DataOf<GraphAscentData>(Ascent).AscentSamples.Select(point => MathF.Round(point.Y, 2)));
        Assert.Equal(206.84f, dive.DataOf<GraphPressureData>(Pressure).TankInfo[0].SamplePoints[0].Y);
        Assert.Equal(3.0488f, Assert.Single(dive.DataOf<GraphDecoData>(Deco).DecoStopPoints).Y, 0.001);
        var temperature = dive.DataOf<LineGraphGenericSeriesData>(Temperature);
        // Fractions are cut off towards 0: 72 °F is 22.2 and gives 22, 29 °F is -1.7 and gives -1.
        Assert.Equal((22f, -1f), (temperature.SamplePoints[0].Y, temperature.SamplePoints[1].Y));
        // The limits leave two degrees of room above the warmest and below the coldest sample.
        Assert.Equal((24f, -3f), (temperature.MaxValue.Y, temperature.MinValue));
    }

    /// <summary>A dive in millibar would make the others flat, if it shared their scale.</summary>
    [Fact]
    public void Of_a_dive_in_an_unknown_unit_only_the_shape_is_shown()
    {
        var unknown = GraphDives.Dive(2, 1000, 6000, 5000, 1000);
        unknown.DiveLogHeader.DepthUnitSystem = 5;
        var dives = GraphDives.Convert(GraphDives.Dive(1, 0, 30, 20, 0), unknown);
        var plot = GraphDives.Plot(dives);
        plot.Draw();

        // What is worked out from the depth can't be had without its unit, and the temperature is
        // left out as well.
        Assert.DoesNotContain(dives[1].GraphableData.Keys, type => type is Deco or Ascent or Temperature or GasDensity or O2H2N2);
        var profiles = plot.Series.OfType<DepthLineSeries>().ToList();
        Assert.InRange(profiles[0].Transform(new DataPoint(10, 30)).Y, 300, 400);
        // The deepest points, 30 and 6000, are drawn at the same height, so the unknown dive has a
        // scale of its own, which stays hidden.
        Assert.Equal(profiles[0].Transform(new DataPoint(10, 30)).Y, profiles[1].Transform(new DataPoint(10, 6000)).Y, 1);
        Assert.False(profiles[1].YAxis.IsAxisVisible);
        var moment = PerpetualTrackerManipulator.GetResultAtTime(plot, 10)!;
        // The first line is skipped; of the two depths, the one in an unknown unit is shown as
        // dashes and not as 6000.
        Assert.Equal(["30", "--"], GraphTrackerHitDataManager.GetInterpretedDataForHitResult(moment, false).Skip(1).Select(line => DisplayText.Plain(line.Value).Split(' ')[0]));

        var inRow = GraphDives.Plot(GraphDives.Convert(unknown, unknown), GraphDisplayType.Sequential);
        Assert.Null(DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(Depth, inRow));
        // Asking for a series directly must not get round the rule: four are requested and only
        // the depth comes back.
        Assert.Equal([Depth], DiveLogToGraphConverter.GetSingleDiveGraphDataFromBitFlags(unknown, unknown.DiveLogSamples, Depth | Deco | Ascent | Temperature).Keys);
    }

    [Fact]
    public void A_freedive_has_depths_from_its_pressures_and_rates_per_second()
    {
        var dive = GraphDives.Freedive(1, 1013, 2013);

        // The second pressure is 1000 millibars above the first, which makes about 9.9 metres of
        // sea water.
        Assert.Equal(9.9f, dive.DataOf<LineGraphGenericSeriesData>(Depth).MaxValue.Y, 0.01);
        // 9.9 metres in ten seconds; counted per minute, as for other dives, it would be near 59.
        Assert.Equal(0.99f, dive.DataOf<GraphAscentData>(Ascent).MaxAscent, 0.001);
    }

    /// <summary>
    /// Without an interval in the header the samples' own times count, ten seconds apart, so ten
    /// metres make 60 a minute. An interval of 20 seconds takes precedence and halves the rate.
    /// </summary>
    [Theory]
    [InlineData(0, 60f)]
    [InlineData(20_000, 30f)]
    public void A_rate_comes_from_the_interval_or_from_the_samples_own_times(int sampleRateMs, float rate)
    {
        var dive = GraphDives.Dive(1, 20, 10);
        dive.DiveLogHeader.SampleRateMs = sampleRateMs;

        Assert.Equal([0, rate], dive.DataOf<GraphAscentData>(Ascent).AscentSamples.Select(point => point.Y));
    }

    [Fact]
    public void A_code_breaks_the_line_and_says_why()
    {
        var dive = GraphDives.Dive(
            1,
            new DiveLogSample { Gf99 = 40, WAISensor0Pressure = 3000 },
            new DiveLogSample { Gf99 = 255 },
            new DiveLogSample { Gf99 = 255, WAISensor0Pressure = 2900 },
            new DiveLogSample { Gf99 = 45, WAISensor0Pressure = 2800 });
        var gf99 = dive.DataOf<GraphValidPointsData>(GF99);
        var tank = dive.DataOf<GraphPressureData>(Pressure).TankInfo[0];

        // Where the sample has the code 255, the last number is repeated to keep a point for that
        // time, but ValidDataPointSets leaves those points out, and so the line breaks into two
        // runs.
        Assert.Equal([40f, 40f, 40f, 45f], gf99.SamplePoints.Select(point => point.Y));
        Assert.Equal([1, 1], gf99.ValidDataPointSets.Select(run => run.Count));
        Assert.Equal([LocalizeHelper.Get("dive_computer/on_gassing"), LocalizeHelper.Get("dive_computer/on_gassing")], gf99.AiMessagePoints.Select(message => message.Message));
        // The second sample has no tank pressure, which splits the readings into the first alone
        // and the last two, with one message at 10 seconds.
        Assert.Equal([1, 2], tank.ValidDataPointSets.Select(run => run.Count));
        Assert.Equal(new MessagePoint(10, LocalizeHelper.Get("dive_computer/verbose_unavailable_sensor_data")), Assert.Single(tank.AiMessagePoints));
    }

    /// <summary>"NDL: 0 min" would say that the diver must stop.</summary>
    [Fact]
    public void What_another_programs_file_does_not_tell_is_not_drawn_as_0()
    {
        var air = new DiveLogSample { Depth = 10, CircuitMode = 1, CurrentGasO2Percent = 21 };
        var dive = GraphDives.Dive(1, air, air, air);
        dive.FinalLog.Product = FinalLog.UNKNOWN_PRODUCT;

        var series = Assert.Single(GraphDives.Convert(dive)).GraphableData;
        Assert.DoesNotContain(series.Keys, type => type is NDL or GF99 or Cns or Deco or Pressure or Events);
        // The oxygen follows from the gas and the depth.
        Assert.Equal([0.42f, 0, 1.58f], ((LineGraphMultiSeriesListData)series[O2H2N2]).MultiSeriesPoints.Select(gas => MathF.Round(gas[0].Y, 2)));
    }

    [Fact]
    public void Gas_density_follows_the_gas_and_the_circuit()
    {
        var air = new DiveLogSample { Depth = 30, AveragePPO2 = 1.3f, CurrentGasO2Percent = 21 };
        var dive = GraphDives.Dive(1, air);
        // In open circuit the density follows from air at 30 metres, and the recorded PPO2 of 1.3
        // makes no difference.
        Assert.Equal(5.15f, dive.DataOf<LineGraphGenericSeriesData>(GasDensity).MaxValue.Y, 0.01);

        dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_CC_BO_2;
        // On the loop the 1.3 counts in place of the 0.84 that air has at about 4 bar. Oxygen is
        // heavier than nitrogen, so the density rises.
        Assert.Equal(5.23f, dive.DataOf<LineGraphGenericSeriesData>(GasDensity).MaxValue.Y, 0.01);
    }

    /// <summary>What the diver breathes then follows from the gas and the depth.</summary>
    [Fact]
    public void A_loop_without_a_reading_has_no_gases_until_the_diver_leaves_it()
    {
        var loop = new DiveLogSample { Depth = 30, CurrentGasO2Percent = 21 };
        // Only the third sample, at 20 seconds, is in open circuit. The two before it are on the
        // loop without a PPO2, so their gases can't be known and get no points.
        var dive = GraphDives.Dive(1, loop, loop, loop with { CircuitMode = 1 });
        dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_CC_BO_1;

        Assert.Equal([(20, 5.15f)], dive.DataOf<LineGraphGenericSeriesData>(GasDensity).SamplePoints.Select(point => (point.X, MathF.Round(point.Y, 2))));
        Assert.Equal([20, 20, 20], dive.DataOf<LineGraphMultiSeriesListData>(O2H2N2).MultiSeriesPoints.Select(gas => Assert.Single(gas).X));
    }

    [Fact]
    public void Carbon_dioxide_begins_with_its_first_reading_and_stays_at_the_last()
    {
        // Bytes 10 and 11, high byte first, are 0x2710 or 10000, which comes out as 1.
        byte[] reading = [0x30, 29, 0, 0, 0, 0, 0, 0, 0, 0, 0x27, 0x10, 0, 0, 0, 0];
        var dive = GraphDives.Dive(1, new DiveLogSample(), new DiveLogSample { RawBytes = reading }, new DiveLogSample(), new DiveLogSample());

        // There is no point at 0, before the reading, and its value is repeated at 20 although no
        // second reading arrives.
        Assert.Equal([(10f, 1f), (20f, 1f)], dive.DataOf<LineGraphGenericSeriesData>(CO2).SamplePoints.Select(point => (point.X, point.Y)));
    }

    [Fact]
    public void A_tag_is_an_event_with_its_heading()
    {
        // Bytes 4 to 7 hold the time, 225, bytes 8 to 11 the heading and byte 15 the kind of tag.
        // With the header's timestamp at 100, the tag stands at 125 seconds.
        byte[] Tag(byte type, byte heading) => [0x30, 0x26, 0, 7, 0, 0, 0, 225, 0, 0, 0, heading, 0, 0, 0, type, 0, 0];
        var withoutCompass = Tag(0, 0);
        // A heading with all bits set means that there is none, so the message ends without
        // degrees.
        withoutCompass.AsSpan(8, 4).Fill(0xFF);
        // The last two records are too short for a tag; they must neither make an event nor throw.
        var dive = GraphDives.Dive(1, [.. new[] { Tag(3, 200), withoutCompass, [0x31, 0x26], [0x30, 0x26, 0] }.Select(bytes => new DiveLogSample { RawBytes = bytes })]);
        dive.DiveLogHeader.Timestamp = 100;

        Assert.Equal(
            [(125d, LocalizeHelper.Get("dive_computer/tag_info_event_animal") + " 200°"), (125d, LocalizeHelper.Get("dive_computer/tag_info_event_interest"))],
            dive.DataOf<GraphEventData>(Events).EventDataObjectList.Select(tag => (tag.TimePoint, tag.Message)));
    }

    [Fact]
    public void Every_change_of_gas_or_circuit_is_a_gas_switch()
    {
        DiveLogSample Breathing(int o2, int circuitMode) => new() { CurrentGasO2Percent = o2, CircuitMode = circuitMode };
        var dive = GraphDives.Dive(1, Breathing(21, 1), Breathing(21, 1), Breathing(50, 1), Breathing(50, 0), Breathing(21, 1));

        // The first sample counts as a change, the second repeats it and gives nothing. Then the
        // gas changes at 20, the circuit at 30, and both together at 40.
        Assert.Equal(
            [(0d, "OC: 21/00"), (20d, "OC: 50/00"), (30d, "CC: 50/00"), (40d, "OC: 21/00")],
            dive.DataOf<GraphEventData>(GasSwitches).EventDataObjectList.Select(change => (change.TimePoint, change.Message)));
        dive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_GUAGE;
        Assert.Empty(dive.DataOf<GraphEventData>(GasSwitches).EventDataObjectList);
        var partnerDive = GraphDives.Dive(2, Breathing(21, 0));
        partnerDive.DiveLogHeader.Mode = partnerDive.DiveLogHeader.DisplayMode = DiveLogModeUtils.MODE_AVELO;
        // In this mode the diver is shown in open circuit although the sample's circuit mode is 0,
        // which otherwise reads as CC.
        Assert.Equal("OC: 21/00", Assert.Single(partnerDive.DataOf<GraphEventData>(GasSwitches).EventDataObjectList).Message);
    }

    [Fact]
    public void A_pump_that_pauses_goes_on_with_the_same_work()
    {
        var dive = GraphDives.Dive(1, [.. new[] { 0, 0, 2, 0, 1, 3, 1 }.Select(status => new DiveLogSample { AveloPumpingStatus = status })]);

        // Statuses 2 and 3 are pauses and make no event. The 0 after the 2 and the last 1 go on
        // with the work named before, so they aren't named again.
        Assert.Equal(
            [(0d, "Pumping"), (40d, "Purging")],
            dive.DataOf<GraphEventData>(AveloPumpingStatus).EventDataObjectList.Select(change => (change.TimePoint, change.Message)));
    }

    [Fact]
    public void A_tank_passes_two_thirds_a_half_and_a_third()
    {
        // Uses the index of a pressure as its time, so the expected milestones can be read as
        // positions in the list.
        static (float?, float?, float?) Milestones(params float[] pressures)
            => GraphMilestoneAssembler.GetPressureMilestonesFromTank([.. pressures.Select((pressure, i) => new System.Numerics.Vector2(i, pressure))]);

        // From 200 the marks are 133.3, 100 and 66.7. The 67 still counts as a third although it
        // lies slightly above.
        Assert.Equal((2f, 4f, 6f), Milestones(200, 140, 133, 105, 100, 70, 67));
        // A mark that the tank doesn't reach is null, not the time of the last sample.
        Assert.Equal((4f, null, null), Milestones(200, 180, 160, 145, 130));
        Assert.Equal((null, null, null), Milestones(200, 200, 195));
    }

    [Fact]
    public void A_series_that_fails_is_left_out_and_a_dive_without_depth_too()
    {
        using var log = new CapturedLog();
        var sound = GraphDives.Dive(1, 10, 20);
        var oddUnits = GraphDives.Dive(2, 10, 20);
        // Millibars in a dive that isn't a freedive make the temperature fail but not the depth,
        // so the dive stays without that series.
        oddUnits.DiveLogHeader.DepthUnitSystem = DiveLogHeader.DEPTH_UNITS_MILLIBARS;
        var broken = GraphDives.Dive(3, 10, 20);
        // Its second sample can't be read, so even the depth fails and the whole dive is left out.
        broken.DiveLogSamples = new SamplesThatEnd(broken.DiveLogSamples[0]);
        var samples = new[] { sound, oddUnits, broken }.Select(dive => dive.DiveLogSamples).ToArray();
        GraphPreferences.SetGraphClampPreference(false);

        // The map is made from the sound dive alone, so the converter tries the same series,
        // temperature among them, on the two others.
        var shown = DiveLogToGraphConverter.ConvertDivesToGraphableData([sound, oddUnits, broken], samples, ValidSeriesMapRetriever.GetGraphValidityMap([sound]));
        Assert.Equal(["#1", "#2"], shown.Select(dive => dive.DiveName));
        Assert.Equal([true, false], shown.Select(dive => dive.GraphableData.ContainsKey(Temperature)));
        // A failed series disappears from the graph without an exception, so the log is where its
        // name has to be found.
        Assert.Contains(log.Lines, line => line.Contains(nameof(Temperature)));
    }

    [Fact]
    public void A_dive_beside_others_shows_only_what_it_has()
    {
        var freedive = GraphDives.Freedive(2, 1013, 2013);

        // The converter gets both dives together, but a series that suits one of them must not
        // appear on the freedive.
        Assert.Equal([true, false], GraphDives.Convert(GraphDives.Dive(1, 10, 20), freedive).Select(dive => dive.GraphableData.ContainsKey(GasDensity)));
    }

    /// <summary>
    /// Each case joins series as flags. CCR and CO2 are expected in the closed-circuit mode with
    /// OEM_IQSUB; the other maker or an open-circuit mode goes without them.
    /// </summary>
    [Theory]
    [InlineData(DiveLogModeUtils.MODE_CC_BO_1, DiveLogHeader.OEM_IQSUB, Deco | O2Sensor | CCR | CO2 | GF99 | GasDensity, None)]
    [InlineData(DiveLogModeUtils.MODE_CC_BO_2, DiveLogHeader.OEM_CVI, Deco | O2Sensor | GF99 | GasDensity, CCR | CO2)]
    [InlineData(DiveLogModeUtils.MODE_OC_REC, DiveLogHeader.OEM_IQSUB, Deco | GF99 | GasDensity | Cns, O2Sensor | CCR | CO2)]
    [InlineData(DiveLogModeUtils.MODE_GUAGE, DiveLogHeader.OEM_CVI, GraphSeriesType.Depth | Ascent | Events | Pressure, Deco | NDL | Cns | O2H2N2 | GF99 | GasDensity | O2Sensor)]
    [InlineData(DiveLogModeUtils.MODE_PPO2_DISPLAY, DiveLogHeader.OEM_CVI, O2Sensor | Deco, GasDensity)]
    [InlineData(DiveLogModeUtils.MODE_FREEDIVE, DiveLogHeader.OEM_CVI, GraphSeriesType.Depth | Temperature | Ascent, Deco | Pressure | CO2 | NDL)]
    public void The_mode_and_the_maker_decide_what_a_dive_has(int mode, int oem, GraphSeriesType valid, GraphSeriesType invalid)
    {
        var dive = GraphDives.Dive(1, 10, 20);
        (dive.DiveLogHeader.DisplayMode, dive.DiveLogHeader.Oem) = (mode, oem);
        var map = ValidSeriesMapRetriever.GetGraphValidityMap([dive]);

        Assert.All(Enum.GetValues<GraphSeriesType>(), type =>
        {
            // None is passed over because HasFlag is true for 0 with whatever value it is asked
            // of.
            if (type != None && valid.HasFlag(type)) Assert.True(map[type], $"{type}");
            // A series that isn't in the map counts as invalid, whereas a valid one has to be
            // there, or the lookup above throws.
            if (type != None && invalid.HasFlag(type)) Assert.False(map.GetValueOrDefault(type), $"{type}");
        });
    }

    /// <summary>Fails behind the first one.</summary>
    private sealed class SamplesThatEnd(DiveLogSample first) : IReadOnlyList<DiveLogSample>
    {
        /// <summary>
        /// Promises two samples though the second can't be read, so the failure comes in the middle
        /// of a conversion and not at its start.
        /// </summary>
        public int Count => 2;

        public DiveLogSample this[int index] => index == 0 ? first : throw new InvalidDataException();

        /// <summary>
        /// Goes through the indexer, so a loop over the samples fails at the same place as access
        /// by index.
        /// </summary>
        public IEnumerator<DiveLogSample> GetEnumerator() => Enumerable.Range(0, Count).Select(index => this[index]).GetEnumerator();

        IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();
    }
}
