using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public class GasUtilTests
{
    [Theory]
    [InlineData(0, false, 1)]
    [InlineData(10, false, 2)]
    [InlineData(32.8f, true, 2)]
    public void Pressure_grows_by_an_atmosphere_every_ten_metres(float depth, bool feet, float atmospheres)
        => Assert.Equal(atmospheres, GasUtil.GetAbsolutePressureATA(1013.25f, depth, feet), 5);

    [Fact]
    public void Where_no_surface_pressure_was_recorded_that_at_the_sea_counts()
    {
        var gas = new DiveGasProfile { EndTimeInSeconds = 1800, AverageDepthInMeters = 10 };
        var (known, unknown) = (new DiveLogTankData { GasProfile = gas, SurfacePressureMBar = 1013, Salinity = 1020 }, new DiveLogTankData { GasProfile = gas });
        (known.StartPressurePSI, known.EndPressurePSI) = (unknown.StartPressurePSI, unknown.EndPressurePSI) = ("3000", "1500");

        Assert.True(GasUtil.CalculateSacValueFromTankData(unknown) > 0);
        Assert.Equal(GasUtil.CalculateSacValueFromTankData(known), GasUtil.CalculateSacValueFromTankData(unknown));
        Assert.Equal(GasUtil.GetAbsolutePressureATA(1013, 29, useImperialUnits: false), GasUtil.GetAbsolutePressureATA(0, 29, useImperialUnits: false));
    }

    [Fact]
    public void A_loop_splits_its_inert_gas_as_the_diluent_does()
    {
        var (helium, nitrogen) = GasUtil.FindInertGasPartialPressures(1.3f, 4f, 0.21f, 0.35f);

        Assert.Equal((1.196f, 1.504f), (MathF.Round(helium, 3), MathF.Round(nitrogen, 3)));
        Assert.Equal(default, GasUtil.FindInertGasPartialPressures(1.3f, 4f, 0.99995f, 0));
    }

    [Theory]
    [InlineData("3000", "1500", 0, 1800, 25f)]
    [InlineData("3000", "3000", 60, 60, 0)]
    [InlineData("3000", "", 0, 3001, 0)]
    [InlineData("", "1500", 0, 3001, 0)]
    public void A_tanks_consumption_is_reduced_to_the_surface(string start, string end, float from, float to, float sac)
    {
        using var settings = new FreshSettings();
        Preferences.SetInt(SettingDefinitions.TANK_UNITS_KEY, (int)SettingDefinitions.TankUnits.PSI);
        Settings.Initialize();
        // At 10 m of this water the pressure is twice that of the surface.
        var tank = new DiveLogTankData
        {
            StartPressurePSI = start,
            EndPressurePSI = end,
            SurfacePressureMBar = 980.665f,
            Salinity = 1000,
            GasProfile = new() { StartTimeInSeconds = from, EndTimeInSeconds = to, AverageDepthInMeters = 10 },
        };

        Assert.Equal(sac, GasUtil.CalculateSacValueFromTankData(tank), 2);
    }

    [Fact]
    public void Carbon_dioxide_is_read_from_its_event_and_grows_with_depth()
    {
        byte[] record = [0x30, 29, 0, 0, 0, 0, 0, 0, 0, 0, 0xC3, 0x50];
        var reading = GasUtil.Co2Event29.ParseCo2ReadingPpMx10(record);

        Assert.Equal(50_000u, reading);
        Assert.Equal(0u, GasUtil.Co2Event29.ParseCo2ReadingPpMx10([0x30, 28, 0, 0, 0, 0, 0, 0, 0, 0, 0xC3, 0x50]));
        Assert.Equal(5f, GasUtil.ConvertCO2ToMBar(reading, 1013, 0, 1020));
        var freedive = TestDive.Create(header => header.DiveSampleUnitSystem = DiveLogHeader.DEPTH_UNITS_MILLIBARS);
        Assert.Equal(GasUtil.GetCo2Mbar(TestDive.Create(), reading, 10), GasUtil.GetCo2Mbar(freedive, reading, 1000 + 10 * 9.807f * 1020 / 100));
    }

    [Theory]
    [InlineData(DiveLogHeader.DECO_MODEL_GF, 3, "GF", "30/70")]
    [InlineData(DiveLogHeader.DECO_MODEL_VPMB, 0, "VPM-B", "0")]
    [InlineData(DiveLogHeader.DECO_MODEL_VPMB_GFS, 2, "VPM-B/GFS", "+2/90")]
    public void A_deco_model_tells_how_carefully_it_was_set(int model, int conservatism, string name, string setting)
    {
        var dive = TestDive.Create(header =>
            (header.DecoModel, header.VpmbConservatism, header.Gfs, header.GradientFactorLow, header.GradientFactorHigh) = (model, conservatism, 90, 30, 70));

        Assert.Equal((name, setting), (DecoModelUtil.DecoModelString(model), DecoModelUtil.GetConservatismString(dive)));
    }
}
