/*
 * Checks that NumberWithUnit.Split parts a figure only where one number stands before one unit:
 * "17,3 m" gives "17,3" and "m", but "5min 30s" stays whole with an empty unit.
 */
using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class NumberWithUnitTests
{
    [Theory]
    [InlineData("17.3m", "17.3", "m")]
    [InlineData("17,3 m", "17,3", "m")]
    [InlineData("-1.5 °C", "-1.5", "°C")]
    [InlineData("12 L/min", "12", "L/min")]
    [InlineData("42", "42", "")]
    [InlineData("--", "--", "")]
    [InlineData("5min 30s", "5min 30s", "")]
    public void A_figure_is_one_number_before_one_unit(string figure, string number, string unit)
        => Assert.Equal(new NumberWithUnit(number, unit), NumberWithUnit.Split(figure));
}
