/*
 * Checks field by field what QuilletNativeLogParser and its kin read from versions 7 to 17 of the
 * native log. A dive is described with every field filled, written by NativeLogWriter and read by
 * the parser that RawDiveLogParserDecider picks from the bytes. The tests then compare the fields
 * that did not come back with those that the version is known to lack, so a field read too early
 * fails as well as one read too late. When a version gains a field, its name belongs in the tables
 * or case lists here.
 */
using Corvane.TestKit;

namespace Corvane.Dives.Tests;

/// <summary>Every field of every version. The bytes that a version gives no meaning hold rubbish.</summary>
public class NativeLogFieldTests
{
    private const byte Rubbish = 0xA5;

    /// <summary>
    /// Each group is missing before its Since version and must be read from that version on. Fields
    /// under int.MaxValue are not read in any version, and fields in no group must come back in
    /// every one.
    /// </summary>
    private static readonly (int Since, string Fields)[] HeaderFields =
    [
        (9, "SampleRateMs TimeZoneOffsetInMinutes DayLightSavings"),
        (10, "ProductVersion DiveAutoIncValue Oem Language"),
        (11, "TotalStackTimeInSeconds RemainingStackTimeInSeconds"),
        (12, """
             OCRecSubMode TotalOnTimeInSeconds DepthAlertEnabled DepthAlertValue TimeAlertEnabled TimeAlertValueInMinutes
             LowNdlAlertEnabled LowNdlAlertValueInMinutes
             """),
        (13, """
             AI_T1_On AI_T1_Name AI_T2_On AI_T2_Name AI_T3_SerialNumber AI_T3_MaxPressure AI_T3_ReservePressure AI_T3_On
             AI_T3_Name AI_T4_SerialNumber AI_T4_MaxPressure AI_T4_ReservePressure AI_T4_On AI_T4_Name
             SideMountSwitchPressure ExtendedDiveSampleIndicator
             """),
        (16, """
             AveloTankSize AveloUnits AveloBodyWeight AveloAdditionalWeight AveloExposureSuitBuoyancy AveloTidalVolume
             AveloUserBuoyancyOffset AveloDiveAverageRMV
             """),
        (17, "GnssBuildType GnssStatus LastGnssUpdateTimestamp GnssLatitude GnssLongitude"),
        (int.MaxValue, "O2DecoMode CurrentEventLogNumber ComputerSerialString"),
    ];

    /// <summary>
    /// Takes over the header's groups, including names that the footer doesn't have; the test
    /// filters those out. Static fields are set in the order they are written, so this one must
    /// stay below HeaderFields.
    /// </summary>
    private static readonly (int Since, string Fields)[] FooterFields =
    [
        .. HeaderFields,
        (9, "MaxDescentMbarPerMinute AverageDescentMbarPerMinute MaxAscentMbarPerMinute AverageAscentMbarPerMinute"),
        (13, "AverageSacPSIPerMin"),
        (int.MaxValue, """
                       DiveNumber VpmbConservatism FirmwareVersion SurfaceTime AverageDiveDepth EndLocation_Latitude
                       EndLocation_Longitude EndLocation_Enabled
                       """),
    ];

    /// <summary>
    /// The second argument is a count: 11 versions from 7 are 7 to 17.
    /// </summary>
    public static TheoryData<int> Versions => [.. Enumerable.Range(7, 11)];

    [Theory]
    [MemberData(nameof(Versions))]
    public void The_state_at_the_start_and_at_the_end_is_read_as_the_version_records_it(int version)
    {
        // A field is missing if either run lacks it. A flag that isn't recorded may match by
        // chance when it is described as false, and then only the other run gives it away.
        var missingInHeader = new HashSet<string>();
        var missingInFooter = new HashSet<string>();
        foreach (var flags in new[] { true, false })
        {
            var described = Described(version, flags);
            var read = Read(described);
            // These versions don't record the sample rate, and the parser fills in ten seconds.
            // The value is checked, then set to 0 so that the field counts as missing, as the
            // table says.
            if (version < 9) Assert.Equal(10_000, read.DiveLogHeader.SampleRateMs);
            if (version < 9) read.DiveLogHeader.SampleRateMs = 0;
            missingInHeader.UnionWith(EveryField.Missing(described.DiveLogHeader, read.DiveLogHeader));
            missingInFooter.UnionWith(EveryField.Missing(described.DiveLogFooter, read.DiveLogFooter));
        }

        Assert.Equal(NotYet(HeaderFields, version), missingInHeader.Order());
        // Intersect keeps the order of its first sequence, so the names stay sorted.
        Assert.Equal(NotYet(FooterFields, version).Intersect(FooterNames), missingInFooter.Order());
    }

    /// <summary>
    /// The model number is recorded from version 15, padded with zeros to eight characters, and the
    /// padding is part of what must come back.
    /// </summary>
    [Theory]
    [InlineData(14, "")]
    [InlineData(15, "15302\0\0\0")]
    public void The_final_record_tells_which_computer_wrote_the_log(int version, string modelNumber)
    {
        var dive = Described(version, flags: true);
        // The numbers use their highest bytes: the serial number doesn't fit a signed 32-bit
        // integer and the address needs three bytes, so a reading that is too narrow or has the
        // wrong sign fails.
        dive.FinalLog = new()
        {
            ComputerSerialNum = 0xFF000102,
            NextEEPROMAddress = 0x010002,
            LogChecksum = 201,
            SoftwareVersion = 92,
            ComputerModel = 7,
            LogVersion = version,
            Product = FinalLog.LORRIN_PRODUCT,
            Features = 0x8001,
            ModelNumberAscii = modelNumber,
        };
        Assert.Empty(EveryField.Missing(dive.FinalLog, Read(dive).FinalLog));
    }

    /// <summary>
    /// Lists what a version lacks, so the lists shrink: the battery percentage comes with 11,
    /// CcrMode and the third and fourth transmitters with 13, the cylinder pressures beside the
    /// transmitters with 14.
    /// </summary>
    [Theory]
    [InlineData(7, "BatteryPercentRemaining CcrMode HpDilPressure HpO2Pressure Transmitters3And4")]
    [InlineData(10, "BatteryPercentRemaining CcrMode HpDilPressure HpO2Pressure Transmitters3And4")]
    [InlineData(11, "CcrMode HpDilPressure HpO2Pressure Transmitters3And4")]
    [InlineData(12, "CcrMode HpDilPressure HpO2Pressure Transmitters3And4")]
    [InlineData(13, "HpDilPressure HpO2Pressure")]
    [InlineData(14, "")]
    [InlineData(17, "")]
    public void A_sample_is_read_as_the_version_records_it(int version, string missing)
    {
        var dive = Described(version, flags: true);
        dive.DiveLogHeader.ExtendedDiveSampleIndicator = 1;
        dive.DiveLogSamples = [Sample()];
        // Expands the short name used in the cases to the six fields it stands for.
        missing = missing.Replace("Transmitters3And4", "WAISensor2Battery WAISensor2Pressure WAISensor3Battery WAISensor3Pressure sensor2_data sensor3_data");
        // Before version 13 the extension is kept raw or skipped.
        Assert.Equal(Names(missing), EveryField.Missing(Sample(), Read(dive).DiveLogSamples[0]).Order());
    }

    /// <summary>
    /// In version 11 the AI mode decides, as its two cases share the OEM. The same mode and OEM
    /// that give cylinders there give transmitters in version 12, where OEM_CVI has the cylinders.
    /// In version 14 the case with transmitters reads them as usual.
    /// </summary>
    [Theory]
    [InlineData(11, DiveLogHeader.AI_MODE_NOT_USED, DiveLogHeader.OEM_IQSUB, true)]
    [InlineData(11, DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE, DiveLogHeader.OEM_IQSUB, false)]
    [InlineData(12, DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE, DiveLogHeader.OEM_CVI, true)]
    [InlineData(12, DiveLogHeader.AI_MODE_NOT_USED, DiveLogHeader.OEM_IQSUB, false)]
    [InlineData(13, DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE, DiveLogHeader.OEM_CVI, true)]
    [InlineData(14, DiveLogHeader.AI_MODE_HIGH_PRESSURE_VALUE, DiveLogHeader.OEM_IQSUB, false)]
    public void Some_versions_record_a_rebreathers_cylinders_in_place_of_transmitters(int version, int aiMode, int oem, bool inPlace)
    {
        var dive = Described(version, flags: true);
        (dive.DiveLogHeader.AI_Mode, dive.DiveLogHeader.Oem, dive.DiveLogHeader.ExtendedDiveSampleIndicator) = (aiMode, oem, 0);
        dive.DiveLogSamples = [Sample()];
        var sample = Read(dive).DiveLogSamples[0];
        // Both readings are compared whole: the one that doesn't apply must leave zeros, not
        // values made from the other's bytes.
        Assert.Equal(
            inPlace ? (5_002, 6_004, 0, 0, 0, 0) : (0, 0, 0x1234, 0x2345, 0xFFF9, 250),
            (sample.HpDilPressure, sample.HpO2Pressure, sample.sensor0_data, sample.sensor1_data, sample.sac_data, sample.WAISensorGasTimeRemaining));
        // With the indicator at 0, version 14 gives 0xFFEF here and not the 0xFFFC of Sample(). It
        // is 0 before version 13 or with cylinders in place.
        Assert.Equal(inPlace || version < 13 ? 0 : 0xFFEF, sample.sensor3_data);
    }

    /// <summary>
    /// The sample describes all three values, and the version decides which come back: ceiling and
    /// Gf99 up to 12, the safe ascent depth from 13. The others must be 0.
    /// </summary>
    [Theory]
    [InlineData(12, 6, 50, 0f)]
    [InlineData(13, 0, 0, 5.5f)]
    public void One_deco_model_tells_a_safe_ascent_depth_in_place_of_the_ceiling(int version, int ceiling, int gf99, float safeAscentDepth)
    {
        var dive = Described(version, flags: true);
        dive.DiveLogHeader.DecoModel = DiveLogHeader.DECO_MODEL_DCIEM;
        dive.DiveLogSamples = [new() { DecoCeiling = 6, Gf99 = 50, SafeAscentDepth = 5.5f }];
        var sample = Read(dive).DiveLogSamples[0];
        Assert.Equal((ceiling, gf99, safeAscentDepth), (sample.DecoCeiling, sample.Gf99, sample.SafeAscentDepth));
    }

    private static IEnumerable<string> FooterNames => typeof(DiveLogFooter).GetProperties().Select(property => property.Name);

    /// <summary>
    /// Lets the decider choose the parser, so each test also depends on the version being
    /// recognized among the rubbish.
    /// </summary>
    private static DiveLog Read(DiveLog described)
    {
        var log = NativeLogWriter.Write(described, Rubbish);
        return RawDiveLogParserDecider.Decide(log).GetDiveLog(log)!;
    }

    private static DiveLog Described(int version, bool flags)
    {
        var dive = new DiveLog
        {
            DiveLogHeader = EveryField.Fill(new DiveLogHeader(), flags),
            DiveLogFooter = EveryField.Fill(new DiveLogFooter(), flags),
            FinalLog = new(),
        };
        (dive.DiveLogHeader.LogVersion, dive.DiveLogFooter.LogVersion) = (version, version);
        // This pair and the next are in no group of the table, so both names must come back in
        // every version; they are described with one value each.
        dive.DiveLogHeader.DiveSampleUnitSystem = dive.DiveLogHeader.DepthUnitSystem;
        dive.DiveLogHeader.DisplayMode = dive.DiveLogHeader.Mode;
        // The negative values here and below fail if they are read without a sign.
        dive.DiveLogHeader.TimeZoneOffsetInMinutes = -300;
        // More than two bytes can hold: cut to 16 bits, it would read as 60.
        dive.DiveLogFooter.DiveTimeInSeconds = 65_596;
        dive.DiveLogFooter.MaxDescentMbarPerMinute = -200;
        return dive;
    }

    /// <summary>
    /// Raw words and derived values must agree: 0xFFFC splits into battery 0xF000 and pressure
    /// 0xFFC * 2 = 8,184, and sac_data 0xFFF9 is 65,529 hundredths, a SAC of 655.29.
    /// </summary>
    private static DiveLogSample Sample() => new()
    {
        Depth = 62.3f,
        NextStopDepth = 21,
        NextStopTime = 2,
        TimeToSurface = 347,
        AveragePPO2 = 1.31f,
        CurrentGasO2Percent = 18,
        CurrentGasHePercent = 45,
        BatteryPercentRemaining = 86,
        GasSwitchNeeded = true,
        SetPointType = 1,
        CircuitMode = 1,
        CcrMode = 1,
        SolenoidFiredCount = 2,
        Sensor1Millivolts = 51,
        Sensor2Millivolts = 52,
        Sensor3Millivolts = 53,
        WaterTemperature = 153,
        BatteryVoltage = 3.94f,
        CurrentPPO2SetPoint = 130,
        CentralNervousSystemPercentage = 44,
        DecoCeiling = 19,
        Gf99 = 38,
        AtPlusFive = 391,
        WAISensorGasTimeRemaining = 250,
        sac_data = 0xFFF9,
        SAC = 655.29f,
        sensor0_data = 0x1234,
        WAISensor0Battery = 0x1000,
        WAISensor0Pressure = 1_128,
        sensor1_data = 0x2345,
        WAISensor1Battery = 0x2000,
        WAISensor1Pressure = 1_674,
        sensor2_data = 0x3456,
        WAISensor2Battery = 0x3000,
        WAISensor2Pressure = 2_220,
        sensor3_data = 0xFFFC,
        WAISensor3Battery = 0xF000,
        WAISensor3Pressure = 8_184,
        HpDilPressure = 5_002,
        HpO2Pressure = 6_004,
    };

    /// <summary>
    /// A group whose Since equals the version is already recorded and so left out: for version 13
    /// the groups from 16 on remain.
    /// </summary>
    private static IEnumerable<string> NotYet((int Since, string Fields)[] fields, int version)
        => fields.Where(group => group.Since > version).SelectMany(group => Names(group.Fields)).Order();

    private static IEnumerable<string> Names(string names) => names.Split((char[])[' ', '\n'], StringSplitOptions.RemoveEmptyEntries).Order();
}
