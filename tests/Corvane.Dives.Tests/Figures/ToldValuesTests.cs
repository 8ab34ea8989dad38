namespace Corvane.Dives.Tests.Figures;

public sealed class ToldValuesTests
{
    [Fact]
    public void What_a_dive_computer_tells_once_it_tells_in_all_samples()
    {
        (DiveLogSample Sample, Func<ToldValues, DiveLogSample, int?> Get)[] values =
        [
            (new() { TimeToSurface = 7 }, (told, sample) => told.TimeToSurface(sample)),
            (new() { AtPlusFive = 7 }, (told, sample) => told.AtPlusFive(sample)),
            (new() { CurrentNoDecoLimit = 7 }, (told, sample) => told.NoDecoLimit(sample)),
            (new() { Gf99 = 7 }, (told, sample) => told.Gf99(sample)),
            (new() { AveloBuoyancyGrams = 7 }, (told, sample) => told.AveloBuoyancyGrams(sample)),
            (new() { AveloGasPercentRemaining = 7 }, (told, sample) => told.AveloGasPercentRemaining(sample)),
            (new() { AveloRMV = 7 }, (told, sample) => told.AveloRMV(sample)),
        ];
        var dive = TestDive.Create();

        Assert.All(values, (value, index) =>
        {
            var told = new ToldValues(dive, [default, value.Sample]);
            Assert.Equal((7, 0), (value.Get(told, value.Sample), value.Get(told, default)));
            Assert.All(values.Where((_, other) => other != index), other => Assert.Null(other.Get(told, default)));
        });
    }

    /// <summary>They may write a value only where it means something to them.</summary>
    [Fact]
    public void Other_programs_tell_no_time_to_the_surface_without_a_stop_and_no_limit_beside_one()
    {
        var (free, stop) = (new DiveLogSample { CurrentNoDecoLimit = 5 }, new DiveLogSample { NextStopDepth = 3, NextStopTime = 1, TimeToSurface = 9 });
        var told = new ToldValues(Foreign(), [default, free, stop]);

        Assert.Equal([null, 5, 0], new[] { default, free, stop }.Select(told.NoDecoLimit));
        Assert.Equal([null, null, 9], new[] { default, free, stop }.Select(told.TimeToSurface));
    }

    [Theory]
    [InlineData(FinalLog.UNKNOWN_PRODUCT, 0, 0, null, null)]
    [InlineData(FinalLog.UNKNOWN_PRODUCT, 0, 5, 0, 5)]
    [InlineData(FinalLog.VARROW2_PRODUCT, 0, 0, 0, 0)]
    public void An_oxygen_exposure_of_0_is_a_reading_of_a_dive_computer(int product, int start, int end, int? toldStart, int? toldEnd)
    {
        var dive = Foreign();
        (dive.FinalLog.Product, dive.DiveLogHeader.CnsPercent, dive.DiveLogFooter.CnsPercent) = (product, start, end);
        var told = new ToldValues(dive, []);

        Assert.Equal((toldStart, toldEnd), (told.StartCns, told.EndCns));
    }

    /// <summary>UDDF has no place for settings, so those of a dive that comes back from it are gone. Old logs never had a time zone.</summary>
    [Theory]
    [InlineData(FinalLog.VARROW2_PRODUCT, false, 14, 0, 0)]
    [InlineData(FinalLog.VARROW2_PRODUCT, false, 8, 0, null)]
    [InlineData(FinalLog.VARROW2_PRODUCT, true, 14, null, null)]
    [InlineData(FinalLog.UNKNOWN_PRODUCT, false, 14, null, null)]
    public void A_setting_of_0_is_told_only_by_the_dive_computers_own_log(int product, bool isFromUddf, int logVersion, int? conservatism, int? timeZone)
    {
        var dive = TestDive.Create(header: null, new FinalLog { Product = product }, logVersion);
        if (isFromUddf) dive.ToldTankGases = [];

        Assert.Equal((conservatism, timeZone), (ToldValues.Setting(dive, dive.DiveLogHeader.VpmbConservatism), ToldValues.TimeZoneOffsetInMinutes(dive)));
        Assert.Equal(timeZone is null ? null : false, ToldValues.DaylightSaving(dive));
        dive.DiveLogHeader.TimeZoneOffsetInMinutes = -180;
        Assert.Equal(-180, ToldValues.TimeZoneOffsetInMinutes(dive));
    }

    [Theory]
    [InlineData(false, false, false, false)]
    [InlineData(true, false, false, true)]
    [InlineData(false, true, false, true)]
    [InlineData(false, false, true, true)]
    public void Stops_limits_or_the_time_to_the_surface_tell_of_decompression(bool hasStop, bool hasLimit, bool hasTime, bool isTold)
    {
        var sample = new DiveLogSample { NextStopTime = hasStop ? 1 : 0, CurrentNoDecoLimit = hasLimit ? 1 : 0, TimeToSurface = hasTime ? 1 : 0 };

        Assert.Equal(isTold, new ToldValues(Foreign(), [sample]).HasDecompression);
    }

    private static DiveLog Foreign() => TestDive.Create(header: null, new FinalLog { Product = FinalLog.UNKNOWN_PRODUCT });
}
