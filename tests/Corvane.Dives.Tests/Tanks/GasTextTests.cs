using System.Globalization;
using Corvane.TestKit;

namespace Corvane.Dives.Tests;

public sealed class GasTextTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly CultureInfo _culture = CultureInfo.CurrentCulture;

    public void Dispose()
    {
        CultureInfo.CurrentCulture = _culture;
        _settings.Dispose();
    }

    [Fact]
    public void A_pressure_is_shown_in_the_divers_unit_and_language_and_a_code_as_what_it_means()
    {
        Preferences.SetInt(SettingDefinitions.TANK_UNITS_KEY, (int)SettingDefinitions.TankUnits.Bar);
        Settings.Initialize();
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("de-DE");
        var reading = new DiveLogSample { WAISensor0Pressure = 3000, sensor0_data = 1500 };
        var fromFile = new DiveLogSample { WAISensor0Pressure = 2901 };
        var lost = new DiveLogSample { WAISensor0Battery = 0xF000, WAISensor0Pressure = 0xFFD * 2, sensor0_data = 0xFFFD };

        Assert.Equal(("206,84", "3000"), (DiveLogGasMessageRetriever.Get_Tank0_Message(reading, true), DiveLogGasMessageRetriever.Get_Tank0_Message(reading, false)));
        Assert.Equal("2901", DiveLogGasMessageRetriever.Get_Tank0_Message(fromFile, false));
        Assert.Equal(LocalizeHelper.Get("dive_computer/verbose_no_comms_seconds_30"), DiveLogGasMessageRetriever.Get_Tank0_Message(lost, true));
        Assert.Equal(LocalizeHelper.Get("dive_computer/verbose_unavailable_sensor_data"), DiveLogGasMessageRetriever.Get_Tank1_Message(reading, true));
        Assert.Equal(("206.84", LocalizeHelper.Get("dive_computer/not_applicable_abbreviation")), (DiveLogByteUtil.PressureText(3000), DiveLogByteUtil.PressureText(-1)));
    }

    [Theory]
    [InlineData(0xFFEF, "20.34")]
    [InlineData(0xFFF7, "dive_computer/verbose_gtr_sac_off")]
    [InlineData(2034, "20.34")]
    public void Consumption_is_a_code_from_its_recorded_word_first(int word, string text)
    {
        CultureInfo.CurrentCulture = CultureInfo.InvariantCulture;

        Assert.Equal(LocalizeHelper.Get(text), DiveLogGasMessageRetriever.Get_SAC_Message(new DiveLogSample { sac_data = word, SAC = 20.34f }, false));
    }

    [Theory]
    [InlineData(0, "verbose_unavailable_sensor_data", null)]
    [InlineData(0xFFEE, null, null)]
    [InlineData(0xFFEF, "not_applicable_abbreviation", "not_applicable_abbreviation")]
    [InlineData(0xFFFD, "verbose_no_comms_seconds_30", "concise_no_comms")]
    [InlineData(0xFFFE, "verbose_no_comms_seconds_90", "concise_no_comms")]
    public void A_transmitter_code_has_a_long_and_a_short_text(int word, string? verbose, string? concise)
    {
        Assert.Equal((Text(verbose), Text(concise)), (DiveLogParserLocalizedUtil.ParseTankMessage(word), DiveLogParserLocalizedUtil.ParseTankMessage_concise(word)));
        Assert.Equal(word < 0xFFEF, DiveLogParserLocalizedUtil.AiPressureIsValid(word & 0xF000, (word & 0x0FFF) * 2));
    }

    [Theory]
    [InlineData(238, null)]
    [InlineData(239, "not_applicable_abbreviation")]
    [InlineData(252, "verbose_na_because_of_deco")]
    public void A_gas_time_can_be_a_code(int minutes, string? text)
        => Assert.Equal(text is null ? minutes.ToString() : Text(text), DiveLogGasMessageRetriever.Get_GasTime_Message(new() { WAISensorGasTimeRemaining = minutes }));

    [Fact]
    public void A_dives_gases_and_transmitters_have_their_texts()
    {
        var dive = TestDive.Create(header => (header.OcGas0O2Percent, header.OcGas2O2Percent, header.CcGas4O2Percent, header.CcGas4HePercent) = (21, 50, 8, 60));
        var transmitter = new DiveTransmitterModel { IsOn = true, Name = "T1", UnformattedSerialNumber = "123456", TankIndex = 0 };

        Assert.Equal(["21/00", "50/00"], DiveLogGasUtil.GetOcGasses(dive.DiveLogHeader));
        Assert.Equal(["08/60"], DiveLogGasUtil.GetCcGasses(dive.DiveLogHeader));
        Assert.Equal("T1 (SN: 563412)", DiveLogGasUtil.GetDisplayableTankInfo(dive, transmitter));
        transmitter.IsOn = false;
        Assert.Equal(LocalizeHelper.Get("dive_details/tank_1"), DiveLogByteUtil.GetDisplayableTankTitle(transmitter));
        Assert.Equal(LocalizeHelper.Get("dive_details/not_available"), DiveLogGasUtil.GetDisplayableTankInfo(dive, transmitter));
    }

    /// <summary>A name has two characters in the log; what it lacks is filled with NUL characters, which no screen can show.</summary>
    [Theory]
    [InlineData("BO", true, "BO")]
    [InlineData("A\0", true, "A")]
    [InlineData("\0\0", true, "Tank 1")]
    [InlineData("", true, "Tank 1")]
    [InlineData("BO", false, "Tank 1")]
    public void A_tank_is_called_what_its_transmitter_is_called(string name, bool isOn, string title)
        => Assert.Equal(title, DiveLogByteUtil.GetTankTitleText("Tank 1", name, isOn));

    private static string Text(string? key) => key is null ? "" : LocalizeHelper.Get("dive_computer/" + key);
}
