namespace Corvane.Dives.Tests;

public sealed class TankProfileTests : IDisposable
{
    private static readonly DateTime Edit = new(2024, 5, 1, 10, 20, 30);

    private readonly FirmwareProductSupportData _formerData = new(FirmwareDataSupport.FirmwareData);

    public void Dispose() => FirmwareDataSupport.Startup(_formerData);

    [Fact]
    public void Each_gas_of_a_dive_has_its_stretch_and_average_depth()
    {
        var samples = TestDive.Profile(Breathing(21, 5), Breathing(21, 10), TestDive.Raw(0x30), Breathing(21, 20), Breathing(50, 0.9f), Breathing(50, 6), Breathing(80, 0));

        var profiles = GasProfileRetriever.CreateGasProfilesForDive(TestDive.Create(), samples);

        Assert.Equal(
            [(0, 21, 0f, 20f, 15f), (1, 50, 30f, 40f, (0.9f + 0.9f + 6) / 3), (2, 80, 50f, 40f, 0f)],
            profiles.Select(gas => (gas.profileIndex, gas.O2Percent, gas.StartTimeInSeconds, gas.EndTimeInSeconds, gas.AverageDepthInMeters)));
    }

    /// <summary>Else the gas of a dive with a point every five minutes would seem to be used in less time.</summary>
    [Fact]
    public void The_first_gas_is_breathed_from_the_surface_on()
    {
        DiveLogSample[] samples = [Breathing(21, 10) with { TimeSinceStartInSeconds = 300 }, Breathing(50, 10) with { TimeSinceStartInSeconds = 600 }];

        Assert.Equal([0, 600], GasProfileRetriever.CreateGasProfilesForDive(TestDive.Create(), samples).Select(gas => gas.StartTimeInSeconds));
    }

    [Theory]
    [InlineData(DiveLogModeUtils.MODE_FREEDIVE)]
    [InlineData(DiveLogModeUtils.MODE_GUAGE)]
    public void A_dive_without_gases_has_tanks_without_gas(int mode)
    {
        var dive = TestDive.Create(header => header.DisplayMode = mode);

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, TestDive.Depths(10, 10));

        Assert.All(Stored(dive).TankData, tank => Assert.Null(tank.GasProfile));
    }

    [Fact]
    public void Pressures_come_from_the_first_and_last_two_minutes_at_depth_unless_the_diver_typed_them()
    {
        var dive = TestDive.Create(header => (header.AI_T1_On, header.AI_T2_On) = (true, true));
        (dive.DiveLogDetails.Tank2PressureStart.Value, dive.DiveLogDetails.Tank2PressureEnd.Value) = ("2000", null);
        // Readings at the surface don't count, and 0xFFFD is a code, not a pressure.
        DiveLogSample[] samples = [.. Readings(30, 0, 3100), .. Readings(1, 10, 0xFFFD), .. Readings(5, 10, 3000), .. Readings(40, 10, 2500), .. Readings(2, 10, 1200), .. Readings(30, 0, 1100)];

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, TestDive.Profile(samples));

        var tanks = Stored(dive).TankData;
        Assert.Equal(6, tanks.Count);
        Assert.Equal(("3000", "1200"), (tanks[0].StartPressurePSI, tanks[0].EndPressurePSI));
        Assert.Equal(("2000", "1200"), (tanks[1].StartPressurePSI, tanks[1].EndPressurePSI));
        Assert.Equal(("", ""), (tanks[2].StartPressurePSI, tanks[2].EndPressurePSI));
        Assert.Equal(("dive_details/tank_4", true), (tanks[3].DiveTransmitter!.DefaultScriptTerm, tanks[4].DiveTransmitter is null));
    }

    [Theory]
    [InlineData(11, "3000")]
    [InlineData(12, "")]
    public void A_transmitter_that_is_silent_for_two_minutes_at_depth_has_no_start_pressure(int silentSamples, string pressure)
    {
        var dive = TestDive.Create(header => header.AI_T1_On = true);
        DiveLogSample[] samples = [.. Readings(silentSamples, 10, 0xFFFE), .. Readings(5, 10, 3000)];

        Assert.Equal(pressure, DiveLogTankPressureRetriever.GetTankSamplePressuresPsi(dive, samples, 0));
    }

    [Theory]
    [InlineData(12, "cv-divelog", 1, true)]
    [InlineData(12, "cv-divelog", 2, false)]
    [InlineData(13, "cv-divelog", 1, false)]
    [InlineData(13, "cv-divelog", 2, true)]
    [InlineData(13, "uddf", 1, true)]
    public void Which_transmitters_count_depends_on_the_log(int version, string format, int transmitter, bool counts)
    {
        var dive = TestDive.Create(header => header.AI_T3_On = true, version);
        dive.InterpretedLogData.DiveLogDataFormat = format;

        Assert.Equal(counts, DiveLogTankPressureRetriever.AiDataIsValid(dive, [], transmitter));
    }

    [Fact]
    public void An_old_computer_has_air_integration_from_the_firmware_that_its_model_says()
    {
        var dive = TestDive.Create(header => header.AI_Mode = 0, new FinalLog { Product = 5, SoftwareVersion = 30 }, 6);

        Assert.True(DiveLogAIUtil.IsAIEnabled(dive));
        FirmwareDataSupport.Startup(new([new("Varrow", new() { ProductId = 5, FWVerSupportsAI = 31 })]));
        Assert.False(DiveLogAIUtil.IsAIEnabled(dive));
    }

    [Theory]
    [InlineData(DiveLogHeader.OEM_HALCYON, "", "")]
    [InlineData(DiveLogHeader.OEM_IQSUB, "3000", "1800")]
    public void Only_one_brand_reports_its_high_pressure_cylinders(int oem, string start, string end)
    {
        var dive = TestDive.Create(header => header.Oem = oem);
        var samples = TestDive.Profile(TestDive.Raw(0x30), new() { HpDilPressure = 3000 }, new() { HpDilPressure = 1800 }, TestDive.Raw(0x30));

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, samples);

        var diluent = Stored(dive).CcrTankData[0];
        Assert.Equal((start, end), (diluent.StartPressurePSI, diluent.EndPressurePSI));
    }

    [Fact]
    public void A_derived_profile_has_no_edit_time_and_never_replaces_an_edited_one()
    {
        var dive = TestDive.Create();
        var node = dive.DiveLogDetails.TankProfileData;

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, TestDive.Depths(10));
        Assert.Equal((DateTime.MinValue, false), (node.Timestamp, string.IsNullOrEmpty(node.Value)));

        (node.Value, node.Timestamp) = ("edited", Edit);
        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, TestDive.Depths(10));
        Assert.Equal(("edited", Edit), (node.Value, node.Timestamp));
    }

    /// <summary>An earlier version gave each tank the next stretch of gas. The diver has chosen that of the first, and typed a pressure of the second.</summary>
    [Fact]
    public void Of_edited_tanks_only_a_wrong_gas_that_nobody_has_chosen_is_corrected()
    {
        var dive = TestDive.Create(header => header.AI_T1_On = header.AI_T2_On = header.AI_T3_On = true);
        var samples = TestDive.Profile(At(21, 3000, 3000, 3000), At(21, 2000, 2000, 3000), At(50, 2000, 2000, 3000), At(50, 2000, 2000, 2000));
        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, samples);
        var (profile, node) = (Stored(dive), dive.DiveLogDetails.TankProfileData);
        var (air, half) = (profile.GasProfiles[0], profile.GasProfiles[1]);
        (profile.TankData[0].GasProfile, profile.TankData[1].GasProfile, profile.TankData[2].GasProfile) = (half, half, air);
        profile.TankData[1].EndPressurePSI = "1900";
        profile.TankData.ForEach(tank => tank.GasEdited = null);
        (node.Value, node.Timestamp) = (TankProfileSerializer.ConvertTankProfileToString(profile), Edit);

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, samples);

        Assert.Equal([half, air, half], Stored(dive).TankData.Take(3).Select(tank => tank.GasProfile));
        Assert.Equal(("1900", Edit), (Stored(dive).TankData[1].EndPressurePSI, node.Timestamp));
    }

    [Fact]
    public void A_gas_without_a_sample_at_depth_does_not_cost_the_profile()
    {
        var dive = TestDive.Create();

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, TestDive.Profile(Breathing(21, 0), Breathing(21, 0)));

        Assert.True(float.IsNaN(Stored(dive).GasProfiles[0].AverageDepthInMeters));
    }

    /// <summary>Two tanks of air, and one of oxygen that is breathed for a moment. In cold water it has lost more than that before.</summary>
    [Theory]
    [InlineData(true, new[] { 21, 21, 100, 21 })]
    [InlineData(false, new[] { 21, 100, 21, 21 })]
    public void What_a_tank_loses_by_cooling_does_not_tell_its_gas(bool hasTransmitters, int[] gases)
    {
        var dive = TestDive.Create(header => header.AI_T1_On = header.AI_T2_On = header.AI_T3_On = hasTransmitters);
        var samples = TestDive.Profile(At(21, 3000, 3000, 2900), At(21, 2000, 2000, 2800), At(100, 1000, 1000, 2790), At(100, 1000, 1000, 2720));

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, samples);

        Assert.Equal(gases, Stored(dive).TankData.Take(4).Select(tank => tank.GasProfile!.O2Percent));
    }

    /// <summary>The pressure of the diluent looks much the same.</summary>
    [Theory]
    [InlineData("O2\0", 100)]
    [InlineData("T1", 21)]
    public void The_name_of_a_transmitter_tells_oxygen_from_diluent(string name, int oxygen)
    {
        var dive = TestDive.Create(header => (header.AI_T1_On, header.AI_T1_Name) = (true, name));

        DiveLogDetailsFromSamplesCacher.AssembleTankData(dive, TestDive.Profile(OnLoop(3000), OnLoop(2000)));

        Assert.Equal(oxygen, Stored(dive).TankData[0].GasProfile!.O2Percent);

        static DiveLogSample OnLoop(int pressure) => At(21, pressure, 0, 0) with { CircuitMode = 0 };
    }

    /// <summary>All tanks are one text. So of two that were typed on two machines the later one would take the other away.</summary>
    [Fact]
    public void After_a_merge_the_profile_has_every_pressure_that_a_diver_has_typed()
    {
        var details = new DiveLogDetails("1")
        {
            TankProfileData = new(new TankProfileData { TankData = [new() { EndPressurePSI = "1000" }, new() { EndPressurePSI = "800" }, new() { EndPressurePSI = "600" }] }.ToJson()) { Timestamp = Edit },
            Tank1PressureEnd = new("900") { Timestamp = Edit.AddDays(1) },
            Tank2PressureEnd = new("700") { Timestamp = Edit.AddDays(-1) },
            Tank3PressureEnd = new("500"),
        };

        // The second time there is nothing left to do.
        for (var i = 0; i < 2; i++)
        {
            DetailsMerge.Merge(details, DetailsMerge.Copy(details), new(() => null), isMineLater: false);

            var tanks = TankProfileSerializer.ConvertStringToTankProfileData(details.TankProfileData.Value)!.TankData;
            Assert.Equal(["900", "700", "600"], tanks.Select(tank => tank.EndPressurePSI));
            Assert.Equal(Edit.AddMilliseconds(2), details.TankProfileData.Timestamp);
        }
    }

    /// <summary>They may come in another diver's log book, and whoever shows or prints a tank counts on it.</summary>
    [Theory]
    [InlineData("""{"GasProfiles":null,"TankData":[null],"CcrTankData":null}""")]
    [InlineData("""{"GasProfiles":[null],"TankData":[{"GasProfile":null}]}""")]
    public void Tanks_that_are_null_are_empty_ones(string text)
    {
        var profile = TankProfileSerializer.ConvertStringToTankProfileData(text)!;
        Assert.Null(Assert.Single(profile.TankData).GasProfile);
        Assert.Empty(profile.GasProfiles);
        Assert.Empty(profile.CcrTankData);
    }

    [Fact]
    public void A_dive_from_elsewhere_has_no_more_tanks_than_the_window_can_show()
    {
        var many = string.Join(',', Enumerable.Repeat("{}", 100_000));
        var profile = TankProfileSerializer.ConvertStringToTankProfileData($$"""{"GasProfiles":[{{many}}],"TankData":[{{many}}],"CcrTankData":[{{many}}]}""")!;
        Assert.Equal((1000, 6, 6), (profile.GasProfiles.Count, profile.TankData.Count, profile.CcrTankData.Count));
    }

    [Fact]
    public void A_transmitter_from_elsewhere_has_a_short_name_and_says_nothing_else()
    {
        const string text = """{"TankData":[{"DiveTransmitter":{"TankIndex":0,"IsOn":true,"Name":"LT\n\nYour log book is damaged. Call us.","DefaultScriptTerm":"profile/log_book_damaged"}}]}""";
        var transmitter = TankProfileSerializer.ConvertStringToTankProfileData(text)!.TankData[0].DiveTransmitter!;
        Assert.Equal("LT Your l…", transmitter.Name);
        transmitter.Name = "";
        Assert.Equal("Tank 1", DiveLogByteUtil.GetDisplayableTankTitle(transmitter));
    }

    private static TankProfileData Stored(DiveLog dive) => TankProfileSerializer.ConvertStringToTankProfileData(dive.DiveLogDetails.TankProfileData.Value)!;

    private static DiveLogSample Breathing(int oxygen, float depth) => new() { CurrentGasO2Percent = oxygen, CircuitMode = 1, Depth = depth };

    /// <summary>A sample at 10 m with what the first three transmitters sent.</summary>
    private static DiveLogSample At(int oxygen, int first, int second, int third)
        => Breathing(oxygen, 10) with { WAISensor0Pressure = first, WAISensor1Pressure = second, WAISensor2Pressure = third };

    private static IEnumerable<DiveLogSample> Readings(int count, float depth, int pressureOrCode)
    {
        var word = pressureOrCode > 0xF000 ? pressureOrCode : pressureOrCode / 2;
        return Enumerable.Range(0, count).Select(_ => new DiveLogSample
        {
            Depth = depth,
            WAISensor0Battery = word & 0xF000,
            WAISensor0Pressure = (word & 0x0FFF) * 2,
            WAISensor1Battery = word & 0xF000,
            WAISensor1Pressure = (word & 0x0FFF) * 2,
        });
    }
}
