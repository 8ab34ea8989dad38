/*
 * Checks the conversions of depth, pressure, temperature and tank gas, the storing of a typed
 * pressure, and the rounding of halves. The float results are compared exactly, so another factor
 * or order of arithmetic can fail a test by the last digit.
 */
using System.Globalization;
using static Corvane.Foundation.SettingDefinitions;

namespace Corvane.Foundation.Tests;

public class UnitConverterTests
{
    /// <summary>
    /// From 0 to 1 the depth is multiplied by 3.28, from 1 to 0 divided by it. Equal codes return
    /// the value untouched, while 0 to 2 gives 0.
    /// </summary>
    [Theory]
    [InlineData(10f, 0, 1, 32.8f)]
    [InlineData(100f, 1, 0, 30.487806f)]
    [InlineData(12.5f, 1, 1, 12.5f)]
    [InlineData(7f, 5, 5, 7f)]
    [InlineData(10f, 0, 2, 0f)]
    public void Depths_convert_to_the_last_digit(float depth, int source, int destination, float expected)
        => Assert.Equal(expected, UnitConverter.ConvertDepth(depth, source, destination));

    [Fact]
    public void Pressure_and_depth_convert_into_each_other()
    {
        // The difference of 1000 mbar is 100,000 Pa; divided by 1030 × 9.807 that makes 9.8998 m.
        // The way back adds 1010.121 mbar for 10 m to the surface's 1013.25.
        Assert.Equal(9.899804f, UnitConverter.Convert_pressure_mBars_to_depth_m_f(2013.25f, 1013.25f, 1030f));
        Assert.Equal(2023.3711f, UnitConverter.Convert_depth_m_to_pressure_mBars(10f, 1013.25f, 1030f));
    }

    [Theory]
    [InlineData(20f, TemperatureUnits.Celcius, TemperatureUnits.Fahrenheit, 68f)]
    [InlineData(68f, TemperatureUnits.Fahrenheit, TemperatureUnits.Celcius, 20f)]
    [InlineData(-40f, TemperatureUnits.Celcius, TemperatureUnits.Fahrenheit, -40f)]
    [InlineData(-40f, TemperatureUnits.Fahrenheit, TemperatureUnits.Celcius, -40f)]
    [InlineData(21.123f, TemperatureUnits.Celcius, TemperatureUnits.Celcius, 21.123f)]
    public void Temperatures_convert(float value, TemperatureUnits source, TemperatureUnits destination, float expected)
        => Assert.Equal(expected, UnitConverter.ConvertTemperature(value, source, destination));

    [Fact]
    public void Tank_pressures_convert_both_ways_with_the_same_factor()
    {
        // At 14.50375 psi to the bar, 3000 psi are 206.843 bar and come back with two decimals. A
        // value that is already in PSI keeps its third.
        Assert.Equal(206.84f, UnitConverter.ConvertTankUnits(3000f, TankUnits.Bar));
        Assert.Equal(2900.75f, UnitConverter.ConvertTankUnitsToPSIFromSource(200f, TankUnits.Bar));
        Assert.Equal(3000.123f, UnitConverter.ConvertTankUnits(3000.123f, TankUnits.PSI));
    }

    /// <summary>
    /// The culture decides what the separators mean: in German, 2.900,5 is 2900.5. Bar is converted
    /// before it is stored, and text that is no number gives an empty string, as null does.
    /// </summary>
    [Theory]
    [InlineData("3000", TankUnits.PSI, "en-US", "3000.00")]
    [InlineData(" 2.900,5 ", TankUnits.PSI, "de-DE", "2900.50")]
    [InlineData("200,0", TankUnits.Bar, "de-DE", "2900.75")]
    [InlineData("full", TankUnits.Bar, "en-US", "")]
    [InlineData(null, TankUnits.Bar, "en-US", "")]
    public void A_typed_pressure_is_stored_as_invariant_psi(string? typed, TankUnits unit, string culture, string stored)
        => Assert.Equal(stored, UnitConverter.ConvertUserGasInput_ToCultureInvariantPsiStringForStorage(typed, unit, CultureInfo.GetCultureInfo(culture)));

    /// <summary>
    /// 101325 / 6894.76 is 14.7 and becomes 15; the half in 2.5 goes to the even 2. What is no
    /// number or does not fit an int gives int.MinValue.
    /// </summary>
    [Theory]
    [InlineData(101325f, 15)]
    [InlineData(2.5f * 6894.76f, 2)]
    [InlineData(float.PositiveInfinity, int.MinValue)]
    [InlineData(float.NaN, int.MinValue)]
    [InlineData(float.MaxValue, int.MinValue)]
    public void Pascal_become_whole_psi(float pascal, int psi) => Assert.Equal(psi, UnitConverter.PascalToPsi(pascal));

    /// <summary>
    /// As a float, 1.005 lies just below its decimal value, so it is no half and gives 1. The
    /// negative precision returns the number as it is.
    /// </summary>
    [Theory]
    [InlineData(2.5f, 0, 2f)]
    [InlineData(3.5f, 0, 4f)]
    [InlineData(-2.5f, 0, -2f)]
    [InlineData(1.005f, 2, 1f)]
    [InlineData(1.25f, 1, 1.2f)]
    [InlineData(1.25f, -1, 1.25f)]
    public void Halves_round_to_the_even_neighbour(float number, int precision, float expected)
        => Assert.Equal(expected, UnitConverter.PreciseRound(number, precision));

    [Fact]
    public void Dives_without_a_known_length_unit_have_no_temperature_unit()
    {
        Assert.Equal(TemperatureUnits.Fahrenheit, ToTemperatureUnits(LengthUnits.Imperial));
        // A length unit that the conversion does not know has to throw and not fall back to some
        // temperature unit.
        var error = Assert.Throws<ArgumentOutOfRangeException>(() => ToTemperatureUnits((LengthUnits)7));
        Assert.Contains("Length Units [7] Not Supported", error.Message);
    }
}
