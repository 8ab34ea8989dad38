namespace Corvane.Dives.Tests;

public class AveloTests
{
    private static DiveLog Dive => TestDive.Create(header => header.Mode = DiveLogModeUtils.MODE_AVELO);

    [Fact]
    public void A_partner_dives_extremes_leave_out_codes_and_the_surface()
    {
        var dive = Dive;
        var samples = TestDive.Profile(
            new() { Depth = 0.5f, AveloBuoyancyGrams = -9000, AveloRMV = 9000, WAISensor0Pressure = 4000 },
            new() { Depth = 10, AveloBuoyancyGrams = -200, AveloRMV = 1550, WAISensor0Pressure = 3000 },
            new() { Depth = 10, AveloBuoyancyGrams = 501, AveloRMV = 0, WAISensor0Pressure = 2900 },
            new() { Depth = 10, AveloBuoyancyGrams = 32752, AveloRMV = 65520, WAISensor0Battery = 0xF000, WAISensor0Pressure = 0xFFD * 2 });

        DiveLogDetailsFromSamplesCacher.CacheDiveLogDataFromSamples(dive, samples);

        var figures = dive.InterpretedLogData;
        Assert.Equal((3000, -200, 501, 150), (figures.AveloMaxPressure, figures.AveloMinBuoyancy, figures.AveloMaxBuoyancy, figures.AveloAverageBuoyancy));
        Assert.Equal((15.5f, 15.5f), (figures.AveloMinRMV, figures.AveloMaxRMV));
    }

    [Fact]
    public void Buoyancy_is_told_without_the_divers_own_offset()
    {
        var dive = Dive;
        dive.DiveLogFooter.AveloUserBuoyancyOffset = 300;

        Assert.Equal((1.2f, 32.451f, 0f), (AveloUtil.GetAdjustedBuoyancyInKg(1500, dive), AveloUtil.GetAdjustedBuoyancyInKg(32751, dive), AveloUtil.GetAdjustedBuoyancyInKg(32752, dive)));
    }

    [Theory]
    [InlineData(54, FinalLog.VARROW2_PRODUCT, 100)]
    [InlineData(47, FinalLog.VARROW2_PRODUCT, -1)]
    [InlineData(47, FinalLog.LORRIN_PRODUCT, 100)]
    public void A_reset_of_the_buoyancy_has_its_time_in_the_dive(byte eventType, int product, float seconds)
    {
        var dive = TestDive.Create(header => header.Timestamp = 1_700_000_000, new FinalLog { Product = product });

        Assert.Equal(seconds, AveloUtil.GetBuoyancyResetTimepoint(dive, TestDive.Raw(0x30, eventType, 0, 0, 0x65, 0x53, 0xF1, 0x64)));
    }

    [Theory]
    [InlineData(10_000, 50)]
    [InlineData(1500, 5)]
    public void The_profile_begins_before_the_computer_notes_the_start(int interval, int seconds)
    {
        var dive = Dive;
        dive.DiveLogHeader.SampleRateMs = interval;
        DiveLogSample[] samples = [.. TestDive.Depths(1, 1, 1), TestDive.Raw(0x30, 7), .. TestDive.Depths(1, 1), TestDive.Raw(0x30, 11), .. TestDive.Depths(1)];

        Assert.Equal(seconds, AveloUtil.GetTimestampOffsetOfFirstSample(dive, samples));
    }

    [Theory]
    [InlineData(65519, "")]
    [InlineData(65526, "dive_computer/not_applicable_abbreviation")]
    [InlineData(65527, "dive_computer/concise_gta_sac_off")]
    [InlineData(65535, "dive_computer/verbose_ai_is_off")]
    public void A_code_in_place_of_a_breathing_volume_has_its_text(int recorded, string term)
        => Assert.Equal(term.Length == 0 ? "" : LocalizeHelper.Get(term), AveloTempSampleMessages.ParseAveloRMVMessage(recorded));

    [Fact]
    public void The_air_model_tells_pumping_from_purging_and_bridges_a_lost_signal()
    {
        var data = new AveloModeData();
        AveloMode.Init(data, 10, 10, 20 / 22.4, 0.91, 470, 1025);

        AveloMode.ProcessSample(data, 0, 0, -1, 293);
        Assert.False(data.PressureInit);
        var states = new[] { 200d, 200, 199.8, -1, 199.6, 220, 200 }.Select((pressure, index) =>
        {
            AveloMode.ProcessSample(data, 10 + index * 10, 10, pressure, 293);
            return data.PumpStatus;
        }).ToList();

        Assert.Equal(
            [AveloPumpStatus.NONE, AveloPumpStatus.NONE, AveloPumpStatus.NONE, AveloPumpStatus.DROPOUT, AveloPumpStatus.NONE, AveloPumpStatus.PUMPING, AveloPumpStatus.PURGING],
            states);
        Assert.Equal(10 * 200 / (293 * 0.08206000179052353), data.InitialN, 9);
        Assert.InRange(AveloMode.AveloModeAirRemainingPercentage(data), 80, 120);
    }
}
