namespace Corvane.Dives.Tests;

public class FiguresTests
{
    [Fact]
    public void A_dives_figures_come_from_its_samples_at_depth()
    {
        var dive = TestDive.Create();
        var samples = TestDive.Profile(
            new() { Depth = 0.5f, WaterTemperature = 30, CurrentNoDecoLimit = 99 },
            new() { Depth = 0.9f, WaterTemperature = 14, CurrentNoDecoLimit = 40, Gf99 = 95 },
            TestDive.Raw(0x30),
            new() { Depth = 19.1f, WaterTemperature = 153, CurrentNoDecoLimit = 25, NextStopTime = 7, Gf99 = 80 },
            new() { Depth = 10, WaterTemperature = 254, CurrentNoDecoLimit = 60, NextStopTime = 3, Gf99 = 92 },
            new() { Depth = 0, WaterTemperature = 30, CurrentNoDecoLimit = 99, Gf99 = 255 });

        DiveLogDetailsFromSamplesCacher.CacheDiveLogDataFromSamples(dive, samples);

        var figures = dive.InterpretedLogData;
        Assert.Equal(10f, figures.AverageDepth);
        Assert.Equal((6.5f, -1f, 14f), (figures.AverageTemp, figures.MinTemp, figures.MaxTemp));
        Assert.Equal((92f, 25f, 7f), (figures.PeakEndGF99, figures.LowestNDL, figures.MaxDecoObligation));
        Assert.Equal(int.MaxValue, figures.AveloMinBuoyancy);
    }

    [Fact]
    public void A_dive_that_never_left_the_surface_has_no_average()
    {
        var samples = TestDive.Depths(0.5f);

        Assert.Equal((float.NaN, float.MaxValue, float.MinValue), DiveLogSampleAverageTemperatureCalculator.GetDiveTemperatures(TestDive.Create(), samples));
        Assert.Equal(float.MinValue, DiveLogDepthUtil.CalculateAverageDepthFromRecords(TestDive.Create(), samples));
    }

    [Theory]
    [InlineData(1020, 0, new[] { 2000f }, 9.9967f)]
    [InlineData(1020, 1, new[] { 2000f }, 32.7893f)]
    [InlineData(0, 0, new[] { 2000f }, float.MinValue)]
    [InlineData(1020, 0, new float[0], float.MinValue)]
    public void A_freedives_average_pressure_becomes_a_depth(int salinity, int units, float[] pressures, float depth)
    {
        var dive = TestDive.Create(header => (header.DiveSampleUnitSystem, header.Salinity, header.DepthUnitSystem) = (DiveLogHeader.DEPTH_UNITS_MILLIBARS, salinity, units));

        Assert.Equal(depth, DiveLogDepthUtil.CalculateAverageDepthFromRecords(dive, TestDive.Depths(pressures)), 0.001f);
    }

    [Fact]
    public void The_surface_after_a_dive_is_cut_off()
    {
        DiveLogSample[] samples = [TestDive.Raw(0x30), .. TestDive.Depths(new float[80]), TestDive.Raw(0x30)];
        var dive = TestDive.Create();
        dive.DiveLogFooter.DiveTimeInSeconds = 600;

        Assert.Equal(64, DiveLogSampleTrimmer.GetExpectedNumberOfDiveSamples(dive, samples));
        Assert.Equal(64, DiveLogSampleTrimmer.GetTrimmedDiveLogRecords(dive, samples).Length);
        Assert.Equal(62, DiveLogSampleTrimmer.GetDisplayableSamples(dive, samples).Length);
        Assert.Equal([0, 5, 10, 5, 0], DiveLogSampleTrimmer.TrimNonZeroDiveSamplesFromEnd(TestDive.Depths(0, 5, 10, 5, 0, 0, 0)).Select(sample => sample.Depth));
        Assert.Equal(3, DiveLogSampleTrimmer.TrimNonZeroDiveSamplesFromEnd(TestDive.Depths(0, 0, 0)).Length);
    }

    [Theory]
    [InlineData(0, 10_000)]
    [InlineData(600, 0)]
    public void Without_a_length_or_an_interval_nothing_is_cut_off(int seconds, int sampleRateMs)
    {
        var dive = TestDive.Create(header => header.SampleRateMs = sampleRateMs);
        dive.DiveLogFooter.DiveTimeInSeconds = seconds;

        Assert.Equal(80, DiveLogSampleTrimmer.GetExpectedNumberOfDiveSamples(dive, TestDive.Depths(new float[80])));
    }

    /// <summary>Some programs leave the time at the surface out of the dive's length.</summary>
    [Fact]
    public void A_dive_that_went_on_after_a_pause_at_the_surface_keeps_its_end()
    {
        var dive = TestDive.Create();
        dive.DiveLogFooter.DiveTimeInSeconds = 40;

        var shown = DiveLogSampleTrimmer.GetDisplayableSamples(dive, [TestDive.Raw(0x30), .. TestDive.Depths(5, 5, 0, 0, 0, 0, 0, 0, 30, 20, 0, 0)]);
        Assert.Equal([5, 5, 0, 0, 0, 0, 0, 0, 30, 20, 0], shown.Select(sample => sample.Depth));
    }

    [Theory]
    [InlineData(999, "999")]
    [InlineData(1019, "Fresh")]
    [InlineData(1020, "EN13319")]
    [InlineData(1029, "EN13319")]
    [InlineData(1030, "Salt")]
    public void Water_is_named_by_its_density(int salinity, string name) => Assert.Equal(name, DiveLogEnvironmentUtils.GetSalinityString(salinity));

    [Fact]
    public void An_export_gets_metres_and_degrees_celsius()
    {
        var dive = TestDive.Create(header => header.DepthUnitSystem = DiveLogHeader.DEPTH_UNITS_IMPERIAL);
        var sample = new DiveLogSample { Depth = 100, NextStopDepth = 20, DecoCeiling = 15, WaterTemperature = 59, WAISensor2Battery = 0x1000, WAISensor2Pressure = 1000 };

        var si = DiveLogSampleUnitConverter.ToSIUnits(sample, dive);

        Assert.Equal((30.487806f, 6, 4, 15), (si.Depth, si.NextStopDepth, si.DecoCeiling, si.WaterTemperature));
        Assert.Equal((0, 1000, 100f), (si.WAISensor2Battery, si.WAISensor2Pressure, sample.Depth));
    }

    [Fact]
    public void Gas_time_comes_from_the_tanks_whose_bits_are_set()
    {
        var dive = TestDive.Create(header => header.GTR_Mode = 3);
        dive.DiveLogFooter.GTR_Mode = 10;

        Assert.Equal([1, 3], DiveLogGtrUtil.GetGTRTanks(dive));
        Assert.True(DiveLogGtrUtil.IsSidemountDive(dive));
    }
}
