using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public class NativeLogWalkTests
{
    [Theory]
    [InlineData(7, "")]
    [InlineData(8, "")]
    [InlineData(9, "03 16 17 18 19 26 27 28 29 30 71 E1")]
    [InlineData(11, "03 17 18 19 27 28 29 30 71 E1")]
    [InlineData(13, "03 18 19 28 29 30 71")]
    [InlineData(14, "03 19 29 30 71")]
    [InlineData(16, "30 71")]
    public void Records_that_a_version_does_not_know_are_kept_raw_or_skipped(int version, string keptRaw)
    {
        byte[] types = [0x00, 0x03, 0x16, 0x17, 0x18, 0x19, 0x26, 0x27, 0x28, 0x29, 0x30, 0x71, 0xE1, 0xFF];
        byte[] log = [.. types.SelectMany(type => (byte[])[.. Record(0x01), .. Record(type)])];
        var entries = new QuilletNativeLogParser(version).GetDiveLog(log).DiveLogSamples;
        Assert.Equal(keptRaw, string.Join(' ', entries.Where(entry => entry.RawBytes is not null).Select(entry => $"{entry.RawBytes![0]:X2}")));
        Assert.Equal(types.Length + (version >= 16 ? 1 : 0), entries.Count(entry => entry.RawBytes is null));
    }

    [Theory]
    [InlineData(8, new[] { 0, 10, 20 })]
    [InlineData(9, new[] { 0, 2_000, 3_000 })]
    public void A_sample_is_stamped_with_its_place_in_the_profile_records_kept_raw_counted(int version, int[] times)
    {
        var dive = Dive(version, new DiveLogSample(), new DiveLogSample { RawBytes = Record(0x30) }, new DiveLogSample(), new DiveLogSample());
        dive.DiveLogHeader.SampleRateMs = 1_000;
        Assert.Equal(times, Read(dive).DiveLogSamples.Where(entry => entry.RawBytes is null).Select(entry => entry.Time));
    }

    [Theory]
    [InlineData(DiveLogHeader.DEPTH_UNITS_METRIC, 24)]
    [InlineData(DiveLogHeader.DEPTH_UNITS_IMPERIAL, 75)]
    [InlineData(5, 24)]
    public void Freedive_samples_come_four_to_a_record_in_millibar(int units, int temperature)
    {
        var dive = Dive(9, [.. Enumerable.Range(0, 6).Select(i => new DiveLogSample { Depth = 1_013 + i, WaterTemperature = temperature, AscentRate = -4.5f, BatteryVoltage = 3.9f })]);
        (dive.DiveLogHeader.Mode, dive.DiveLogHeader.DepthUnitSystem, dive.DiveLogHeader.SampleRateMs) = (DiveLogModeUtils.MODE_FREEDIVE, units, 500);
        var read = Read(dive);
        Assert.Equal(DiveLogHeader.DEPTH_UNITS_MILLIBARS, read.DiveLogHeader.DiveSampleUnitSystem);
        Assert.Equal([1_013, 1_014, 1_015, 1_016, 1_017, 1_018], read.DiveLogSamples.Select(sample => sample.Depth));
        Assert.Equal([0, 500, 1_000, 1_500, 2_000, 2_500], read.DiveLogSamples.Select(sample => sample.Time));
        Assert.All(read.DiveLogSamples, sample => Assert.Equal((temperature, -4.5f, 3.9f), (sample.WaterTemperature, sample.AscentRate, sample.BatteryVoltage)));
    }

    [Fact]
    public void A_sample_of_the_partner_system_keeps_depth_and_first_transmitter_and_has_its_own_values()
    {
        var described = new DiveLogSample
        {
            Depth = 18.3f, CurrentGasO2Percent = 21, sensor0_data = 0x0700,
            AveloGasPercentRemaining = 87, AveloBuoyancyGrams = -200, AveloPumpingStatus = 3, AveloRMV = 1_350,
        };
        var dive = Dive(17, described);
        dive.DiveLogHeader.Mode = DiveLogModeUtils.MODE_AVELO;
        var log = NativeLogWriter.Write(dive, filler: 0xA5);
        var sample = Assert.Single(new QuilletNativeLogParser(17).GetDiveLog(log).DiveLogSamples);
        described.WAISensor0Pressure = 0xE00;
        // No extension follows, so the last two transmitters have their code for that.
        (described.sensor2_data, described.WAISensor2Battery, described.WAISensor2Pressure) = (0xFFEF, 0xF000, 8_158);
        (described.sensor3_data, described.WAISensor3Battery, described.WAISensor3Pressure) = (0xFFEF, 0xF000, 8_158);
        Assert.Empty(EveryField.Missing(described, sample));
    }

    [Fact]
    public void After_a_final_record_the_log_goes_on_and_the_last_one_counts()
    {
        var dive = Dive(15, new DiveLogSample { Depth = 12 });
        dive.FinalLog.SoftwareVersion = 92;
        var first = NativeLogWriter.Write(dive);
        dive.FinalLog.SoftwareVersion = 93;
        var read = new QuilletNativeLogParser(15).GetDiveLog([.. first, .. NativeLogWriter.Write(dive)]);
        Assert.Equal((2, 93), (read.DiveLogSamples.Count, read.FinalLog.SoftwareVersion));
    }

    [Theory]
    [InlineData(15, 0)]
    [InlineData(16, 22)]
    public void Late_versions_show_their_records_to_whoever_asks(int version, int records)
    {
        var log = NativeLogWriter.Write(Dive(version, new DiveLogSample { Depth = 12 }, new DiveLogSample { Depth = 13 }));
        var (seen, depths) = (new List<uint>(), new List<float>());
        new QuilletNativeLogParser(version)
        {
            ParseRecord = (type, _, _) => seen.Add(type),
            ParseSample = (_, sample) => depths.Add(sample.Depth),
        }.GetDiveLog(log);
        Assert.Equal(records, seen.Count);
        Assert.Equal(version < 16 ? [] : [12, 13], depths);
    }

    [Theory]
    [InlineData(0, "SELECTIVE")]
    [InlineData(1, "QNF_V7")]
    [InlineData(12, "QNF_V12")]
    [InlineData(18, "QNF_V17")]
    [InlineData(0x80, "QNF_V17")]
    public void The_kind_of_a_log_is_told_by_its_version(byte version, string kind)
    {
        var log = NativeLogWriter.Write(Dive(12));
        log[4 * 32 + 16] = version;
        Assert.Equal(kind, RawDiveLogDescriminator.WhatKindIsThis(log).Type);
    }

    private static DiveLog Read(DiveLog dive)
    {
        var log = NativeLogWriter.Write(dive);
        return RawDiveLogParserDecider.Decide(log).GetDiveLog(log)!;
    }

    private static byte[] Record(byte type) => [type, .. new byte[31]];

    private static DiveLog Dive(int version, params DiveLogSample[] samples) => new()
    {
        DiveLogHeader = new() { LogVersion = version },
        DiveLogFooter = new(),
        FinalLog = new(),
        DiveLogSamples = samples,
    };
}
