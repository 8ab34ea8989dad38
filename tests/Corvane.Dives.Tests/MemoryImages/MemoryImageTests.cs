/*
 * Checks how BrennicStyleLogParser reads memory images, both a whole ring of dives and a single
 * dive cut out of one. Each test describes a dive as an object, lets MemoryImageWriter turn it
 * into bytes and compares what the parser returns with the description. The field tests compare
 * complete lists of names, so a field that turns up in a version not listed for it fails just like
 * one that is lost. Other tests change single bytes or fields to reach the end of the ring,
 * unfinished dives, empty rows and unrecorded products. The helpers build new objects on each
 * call, so a test may change its dive freely.
 */
using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public class MemoryImageTests
{
    /// <summary>
    /// Goes to the writer as filler that isn't zero, so a reader that counts on zeros in unused
    /// bytes is found out.
    /// </summary>
    private const byte Rubbish = 0x5A;

    /// <summary>
    /// The gradient factors stand here and in AlwaysInFooter. Moving them to AlwaysInBoth means
    /// deleting them from both, because a name listed twice breaks the comparison.
    /// </summary>
    private const string AlwaysInHeader = """
        DiveNumber GradientFactorLow GradientFactorHigh SurfaceTime DepthUnitSystem FirmwareVersion
        """;

    private const string AlwaysInFooter = "MaxDiveDepth DiveTimeInSeconds GradientFactorLow GradientFactorHigh Mode";

    private const string AlwaysInBoth = """
        LogVersion TempUnitSystem InternalBatteryVoltage InternalBatteryVoltage_d100 CnsPercent Timestamp O2Sensor1Status
        O2Sensor2Status O2Sensor3Status LowPPO2Setpoint HighPPO2Setpoint OcGas0O2Percent OcGas1O2Percent OcGas2O2Percent
        OcGas3O2Percent OcGas4O2Percent OcGas0HePercent OcGas1HePercent OcGas2HePercent OcGas3HePercent OcGas4HePercent
        CcGas0O2Percent CcGas1O2Percent CcGas2O2Percent CcGas3O2Percent CcGas4O2Percent CcGas0HePercent CcGas1HePercent
        CcGas2HePercent CcGas3HePercent CcGas4HePercent SwitchUpSetting SwitchUpDepth SwitchDownSetting SwitchDownDepth
        O2SensorMode
        """;

    private const string HeaderFrom5 = """
        SurfacePressure CurrentEventLogNumber DecoModel VpmbConservatism SolenoidDepthCompensation OcMinimumPPO2
        OcMaximumPPO2 OcDecoPPO2 CcMinimumPPO2 CcMaximumPPO2 SensorDisplay DecoViolatedDisplayed LastStopDepth EndDiveDelay
        ClockFormat TitleColor ShowOCOnlyPPO2 Salinity BatteryType
        """;

    private const string ScrubberFrom5 = """
        Co2TempEnabled Co2TempWarmupFlags Co2TempReadyFlags Co2TempScrubberState Co2TempCurrentRct Co2TempCurrentRst
        Co2TempMinimumRct Co2TempMinimumRctDiveMinutes Co2TempMinimumRst Co2TempMinimumRstDiveMinutes
        """;

    private const string SelectiveFrom5 = """
        Gfs Sensor1Calibrated Sensor2Calibrated Sensor3Calibrated Sensor1CalibrationValue Sensor2CalibrationValue
        Sensor3CalibrationValue Sensor1ADCOffset Sensor2ADCOffset Sensor3ADCOffset
        """;

    /// <summary>
    /// The cases build on each other: version 4 adds three footer fields to version 3, version 5
    /// adds the header and scrubber lists, and version 7 with the other product adds the selective
    /// ones. Header and footer have separate arguments because they don't gain the same fields.
    /// </summary>
    [Theory]
    [InlineData(3, FinalLog.BRENNIC_PRODUCT, "", "")]
    [InlineData(4, FinalLog.QUILLET_PRODUCT, "", "SurfacePressure CurrentEventLogNumber AverageDiveDepth")]
    [InlineData(5, FinalLog.BRENNIC_PRODUCT, HeaderFrom5 + " " + ScrubberFrom5, "SurfacePressure CurrentEventLogNumber AverageDiveDepth " + ScrubberFrom5)]
    [InlineData(7, FinalLog.QUILLET_PRODUCT, HeaderFrom5 + " " + ScrubberFrom5 + " " + SelectiveFrom5,
        "SurfacePressure CurrentEventLogNumber AverageDiveDepth " + ScrubberFrom5 + " " + SelectiveFrom5)]
    public void Blocks_are_read_as_the_version_records_them(int version, int product, string header, string footer)
    {
        // A field counts as read if either run finds it, since a flag may be recognizable with
        // only one of its two values. The sets also drop the names that both runs find.
        var (inHeader, inFooter) = (new HashSet<string>(), new HashSet<string>());
        foreach (var flags in new[] { true, false })
        {
            var described = Described(version, product, flags);
            var read = Assert.Single(BrennicStyleLogParser.GetDiveLogs(MemoryImageWriter.WriteDive(described, Rubbish)));
            inHeader.UnionWith(EveryField.Read(described.DiveLogHeader, read.DiveLogHeader));
            inFooter.UnionWith(EveryField.Read(described.DiveLogFooter, read.DiveLogFooter));
        }

        // The sets hold each name once but Names keeps duplicates, so the lists joined here must
        // not overlap. The first four names are fields that Described sets to fixed values.
        Assert.Equal(Names($"Mode DisplayMode SampleRateMs DiveSampleUnitSystem {AlwaysInHeader} {AlwaysInBoth} {header}"), inHeader.Order());
        Assert.Equal(Names($"{AlwaysInFooter} {AlwaysInBoth} {footer}"), inFooter.Order());
    }

    /// <summary>
    /// Product matters as well as version: in version 5 one product records seven more fields than
    /// the other. CurrentNoDecoLimit gives way to BatteryVoltage from version 5, and in version 7
    /// the backlight and light level make room for transmitters and gas use.
    /// </summary>
    [Theory]
    [InlineData(3, FinalLog.BRENNIC_PRODUCT, "CurrentNoDecoLimit")]
    [InlineData(4, FinalLog.BRENNIC_PRODUCT, "CurrentNoDecoLimit Sensor1Millivolts Sensor2Millivolts Sensor3Millivolts")]
    [InlineData(5, FinalLog.BRENNIC_PRODUCT, "BatteryVoltage Sensor1Millivolts Sensor2Millivolts Sensor3Millivolts")]
    [InlineData(5, FinalLog.QUILLET_PRODUCT, """
        BatteryVoltage Sensor1Millivolts Sensor2Millivolts Sensor3Millivolts CurrentPPO2SetPoint
        CentralNervousSystemPercentage DecoCeiling Gf99 AtPlusFive BacklightCurrent LightLevelReading
        """)]
    [InlineData(7, FinalLog.QUILLET_PRODUCT, """
        BatteryVoltage Sensor1Millivolts Sensor2Millivolts Sensor3Millivolts CurrentPPO2SetPoint
        CentralNervousSystemPercentage DecoCeiling Gf99 AtPlusFive WAISensor0Battery WAISensor0Pressure sensor0_data
        WAISensor1Battery WAISensor1Pressure sensor1_data WAISensorGasTimeRemaining sac_data SAC
        """)]
    public void Rows_are_read_as_the_version_records_them(int version, int product, string fields)
    {
        var dive = Described(version, product, flags: true);
        dive.DiveLogSamples = [Sample()];
        var read = Assert.Single(BrennicStyleLogParser.GetDiveLogs(MemoryImageWriter.WriteDive(dive, Rubbish))).DiveLogSamples[0];
        const string always = """
            Depth NextStopDepth NextStopTime TimeToSurface AveragePPO2 CurrentGasO2Percent CurrentGasHePercent GasSwitchNeeded
            SetPointType CircuitMode SolenoidFiredCount WaterTemperature
            """;
        // Compares with a fresh Sample(), so nothing done to the described object while writing
        // can hide a difference.
        Assert.Equal(Names($"{always} {fields}"), EveryField.Read(Sample(), read).Order());
    }

    /// <summary>
    /// The place where the ring wraps depends on the version: 131,072 bytes for version 3, but
    /// 128,512 for versions 4 and 6. A parser with the wrong length would lose the second dive.
    /// </summary>
    [Theory]
    [InlineData(3, 131_072)]
    [InlineData(4, 128_512)]
    [InlineData(6, 128_512)]
    public void Dives_are_found_around_the_end_of_the_ring_and_cut_out_one_by_one(int version, int ringLength)
    {
        // Each dive takes 128 + 20 * 16 + 128 = 576 bytes. Starting 864 bytes before the end, the
        // first leaves 288, which hold the header and ten rows of the second; its other ten rows
        // and its footer wrap to the start. The number 7 comes twice, so only the depth tells
        // those dives apart.
        DiveLog[] dives = [Dive(version, 7, depth: 11), Dive(version, 8, depth: 22), Dive(version, 7, depth: 33)];
        // The second dive begins before the end and goes on at the start.
        var image = MemoryImageWriter.WriteImage(dives, ringLength - 864);
        Assert.Equal(RawDiveLogType.SELECTIVE, RawDiveLogDescriminator.WhatKindIsThis(image));

        var whole = BrennicStyleLogParser.GetDiveLogs(image);
        // Sorted by depth, because the order in which the parser returns the dives is not what is
        // checked here.
        Assert.Equal([(7, 11f), (8, 22f), (7, 33f)], whole.Select(NumberAndDepth).OrderBy(dive => dive.Item2));
        Assert.All(whole, dive => Assert.Equal((20, version), (dive.DiveLogSamples.Count, dive.DiveLogHeader.LogVersion)));

        // Each piece must hold exactly one dive, and the pieces must come in the same order as the
        // dives of the whole image. Comparing the JSON covers header and footer, though not the
        // samples, which ToJson leaves out.
        var cut = BrennicStyleLogParser.SplitData(image).Select(piece => Assert.Single(BrennicStyleLogParser.GetDiveLogs(piece)));
        Assert.Equal(whole.Select(dive => dive.ToJson()), cut.Select(dive => dive.ToJson()));
    }

    [Fact]
    public void A_dive_without_its_own_end_is_left_out()
    {
        var image = MemoryImageWriter.WriteImage([Dive(5, 1), Dive(5, 2), Dive(5, 3)]);
        // Start of the second dive: one header, 20 rows of 16 bytes and one footer make 576.
        var second = 128 + 20 * 16 + 128;
        // Byte 3 of the second footer, at 576 + 128 + 320 + 3 = 1027. With the 9 there the footer
        // no longer belongs to dive 2, so both reading and splitting drop that dive and still find
        // the third.
        image[second + 128 + 20 * 16 + 3] = 9;
        Assert.Equal([1, 3], BrennicStyleLogParser.GetDiveLogs(image).Select(dive => dive.DiveLogHeader.DiveNumber));
        Assert.Equal(2, BrennicStyleLogParser.SplitData(image).Count);
    }

    [Fact]
    public void Rows_without_a_sample_are_passed_over_and_do_not_count()
    {
        var dive = Dive(5, 1);
        // Three real samples with two empty rows between the second and the third: one all zeros,
        // one all 0xFF.
        dive.DiveLogSamples = [.. dive.DiveLogSamples.Take(2), Row(0x00), Row(0xFF), .. dive.DiveLogSamples.Take(1)];
        var read = Assert.Single(BrennicStyleLogParser.GetDiveLogs(MemoryImageWriter.WriteImage([dive])));
        // Ten seconds pass per sample that is kept, so the third is at 20. If empty rows counted,
        // it would be at 40.
        Assert.Equal([0, 10, 20], read.DiveLogSamples.Select(sample => sample.Time));

        static DiveLogSample Row(byte value)
        {
            var row = new byte[16];
            row.AsSpan().Fill(value);
            return new() { RawBytes = row };
        }
    }

    /// <summary>The oldest computers have a whole byte for the circuit; only 1 is the open one.</summary>
    [Theory]
    [InlineData(0, DiveLogModeUtils.MODE_CC_BO_2)]
    [InlineData(1, DiveLogModeUtils.MODE_OC_TEC)]
    [InlineData(2, DiveLogModeUtils.MODE_CC_BO_2)]
    public void The_circuit_of_the_oldest_computers_tells_the_mode(byte circuit, int mode)
    {
        var dive = Dive(3, 1);
        // The circuit is byte 12 of the 16-byte row. The 100 keeps the row from being all zeros
        // when the circuit is 0; such a row would be passed over and leave nothing to tell the
        // mode from.
        dive.DiveLogSamples = [new() { RawBytes = [0, 100, .. new byte[10], circuit, 0, 0, 0] }];
        Assert.Equal(mode, Assert.Single(BrennicStyleLogParser.GetDiveLogs(MemoryImageWriter.WriteImage([dive]))).DiveLogHeader.Mode);
    }

    /// <summary>Only whole images record the length of their rows. For a single dive it can't be told from the product, which may have been changed.</summary>
    [Theory]
    [InlineData(FinalLog.BRENNIC_PRODUCT, 200)]
    [InlineData(FinalLog.QUILLET_PRODUCT, 200)]
    [InlineData(FinalLog.BRENNIC_PRODUCT, 0)]
    [InlineData(FinalLog.QUILLET_PRODUCT, 0)]
    public void The_length_of_the_rows_of_one_dive_follows_from_its_duration(int writtenAs, uint secondsByTheClock)
    {
        var dive = Dive(5, 1);
        dive.FinalLog.Product = writtenAs;
        // With 0 seconds by the clock, header and footer carry the same time, and the 180 seconds
        // of DiveTimeInSeconds remain to judge by. At ten seconds a sample that makes 18, close
        // enough to the 20 rows written.
        dive.DiveLogFooter.Timestamp = dive.DiveLogHeader.Timestamp + secondsByTheClock;
        var log = MemoryImageWriter.WriteDive(dive);
        // Byte 13 of the closing 128-byte block. Overwriting the product after writing makes it
        // disagree with the rows, so a parser that took their length from it could miscount.
        log[^(128 - 13)] = FinalLog.OVIK_PRODUCT;
        Assert.Equal(20, Assert.Single(BrennicStyleLogParser.GetDiveLogs(log)).DiveLogSamples.Count);
    }

    /// <summary>
    /// A recorded product wins, as the 3 in the first case. With 0 recorded, version 2 is decided
    /// by the software version: 64, 30 and 20 give three different answers. In version 4 the same
    /// 20 gives another product, so the log version counts too.
    /// </summary>
    [Theory]
    [InlineData(2, 3, 64, 3)]
    [InlineData(2, 0, 64, FinalLog.DUNNEL_PRODUCT)]
    [InlineData(2, 0, 30, FinalLog.UNKNOWN_PRODUCT)]
    [InlineData(2, 0, 20, FinalLog.FENDLE_PRODUCT)]
    [InlineData(4, 0, 20, FinalLog.BRENNIC_PRODUCT)]
    public void The_product_follows_from_the_versions_where_the_computer_does_not_say_it(int version, int recorded, int software, int product)
    {
        var dive = Dive(version, 1);
        (dive.FinalLog.Product, dive.FinalLog.SoftwareVersion) = (recorded, software);
        Assert.Equal(product, BrennicStyleLogParser.GetProduct(MemoryImageWriter.WriteImage([dive])));
    }

    [Fact]
    public void An_image_that_looks_like_a_native_log_is_still_one()
    {
        var dive = Dive(5, 1);
        // The gas table puts the type of a native opening record where the second record would begin.
        (dive.DiveLogHeader.OcGas2HePercent, dive.DiveLogHeader.SensorDisplay) = (0x14, 9);
        var log = MemoryImageWriter.WriteDive(dive, filler: 9);
        // Makes sure that the trap is set: if the writer put this gas elsewhere, the next check
        // would pass without testing anything.
        Assert.Equal(0x14, log[32]);
        Assert.IsType<BrennicStyleLogParser>(RawDiveLogParserDecider.Decide(log));
    }

    private static (int Number, float Depth) NumberAndDepth(DiveLog dive) => (dive.DiveLogHeader.DiveNumber, dive.DiveLogSamples[0].Depth);

    /// <summary>200 seconds.</summary>
    private static DiveLog Dive(int version, int number, float depth = 10) => new()
    {
        DiveLogHeader = new() { LogVersion = version, DiveNumber = number, Timestamp = 1_000_000 },
        DiveLogFooter = new() { LogVersion = version, DiveNumber = number, Timestamp = 1_000_200, DiveTimeInSeconds = 180 },
        FinalLog = new() { Product = FinalLog.BRENNIC_PRODUCT },
        DiveLogSamples = [.. Enumerable.Range(0, 20).Select(_ => new DiveLogSample { Depth = depth, BatteryVoltage = 3.6f })],
    };

    /// <summary>
    /// Fills every field, then fixes those that must agree with each other or with the one sample.
    /// The mode is open circuit because Sample() has CircuitMode 1, and the parser can derive the
    /// mode from the circuit.
    /// </summary>
    private static DiveLog Described(int version, int product, bool flags)
    {
        var header = EveryField.Fill(new DiveLogHeader(), flags);
        (header.LogVersion, header.SampleRateMs, header.Timestamp) = (version, 10_000, 1_000_000);
        (header.DepthUnitSystem, header.DiveSampleUnitSystem, header.TempUnitSystem) = (1, 1, DiveLogHeader.TEMP_UNITS_FAHRENHEIT);
        (header.Mode, header.DisplayMode) = (DiveLogModeUtils.MODE_OC_TEC, DiveLogModeUtils.MODE_OC_TEC);
        // Both names are expected to be read from each block, so the two fields must describe one
        // voltage.
        header.InternalBatteryVoltage_d100 = header.InternalBatteryVoltage;

        // The footer repeats the dive number, without which it would not close this dive. Its time
        // is ten seconds after the header's, which fits a single sample at 10,000 ms.
        var footer = EveryField.Fill(new DiveLogFooter(), flags);
        (footer.LogVersion, footer.DiveNumber, footer.Timestamp, footer.DiveTimeInSeconds) = (version, header.DiveNumber, 1_000_010, 600);
        (footer.SurfacePressure, footer.TempUnitSystem) = (footer.GradientFactorLow, header.TempUnitSystem);
        footer.InternalBatteryVoltage_d100 = footer.InternalBatteryVoltage;
        return new() { DiveLogHeader = header, DiveLogFooter = footer, FinalLog = new() { Product = product }, DiveLogSamples = [Sample()] };
    }

    /// <summary>
    /// Sets what any tested version can record; the case lists decide what must come back. Derived
    /// values have to match their raw words: 0x1234 splits into battery 0x1000 and pressure 0x234 *
    /// 2 = 1,128, and sac_data 1,550 is a SAC of 15.5.
    /// </summary>
    private static DiveLogSample Sample() => new()
    {
        Depth = 62.3f,
        NextStopDepth = 21,
        NextStopTime = 2,
        CurrentNoDecoLimit = 3,
        TimeToSurface = 347,
        AveragePPO2 = 1.31f,
        CurrentGasO2Percent = 18,
        CurrentGasHePercent = 45,
        GasSwitchNeeded = true,
        SetPointType = 1,
        CircuitMode = 1,
        SolenoidFiredCount = 2,
        Sensor1Millivolts = 51,
        Sensor2Millivolts = 52,
        Sensor3Millivolts = 53,
        WaterTemperature = 153,
        BatteryVoltage = 3.6f,
        BacklightCurrent = 60,
        LightLevelReading = 777,
        CurrentPPO2SetPoint = 130,
        CentralNervousSystemPercentage = 44,
        DecoCeiling = 19,
        Gf99 = 38,
        AtPlusFive = 391,
        WAISensorGasTimeRemaining = 25,
        sac_data = 1_550,
        SAC = 15.5f,
        sensor0_data = 0x1234,
        WAISensor0Battery = 0x1000,
        WAISensor0Pressure = 1_128,
        sensor1_data = 0x2345,
        WAISensor1Battery = 0x2000,
        WAISensor1Pressure = 1_674,
    };

    /// <summary>
    /// Splits at line breaks too, as the lists are raw strings over several lines. Dropping empty
    /// entries lets a case pass an empty list, and sorting makes the order within the lists
    /// irrelevant.
    /// </summary>
    private static IEnumerable<string> Names(string names) => names.Split((char[])[' ', '\n'], StringSplitOptions.RemoveEmptyEntries).Order();
}
