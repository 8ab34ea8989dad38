using Corvane.LogBook.Browsing;

namespace Corvane.LogBook.Tests.Browsing;

public sealed class NumberWithUnitTests
{
    [Theory]
    [InlineData("17.3m 5min 30s", "17.3_m 5_min 30_s")]
    [InlineData("-1,5 °C", "-1,5_°C")]
    [InlineData("42 --", "42 --")]
    public void Every_unit_stands_as_far_from_its_number(string figures, string shown)
        => Assert.Equal(shown.Replace("_", NumberWithUnit.Space), NumberWithUnit.SetApart(figures));
}
