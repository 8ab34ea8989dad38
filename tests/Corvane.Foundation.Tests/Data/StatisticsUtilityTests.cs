/*
 * Checks the mode and the counts, above all how ties, case and null are treated.
 */
namespace Corvane.Foundation.Tests;

public class StatisticsUtilityTests
{
    [Theory]
    [InlineData(new[] { 3.0, 1, 1, 3, 2 }, 3)]
    [InlineData(new[] { 5.0, 2, 2 }, 2)]
    public void The_first_of_the_most_frequent_values_wins(double[] values, double mode)
        => Assert.Equal(mode, StatisticsUtility.GetMode(values));

    [Fact]
    public void Texts_differ_by_their_case_and_none_counts_as_one()
    {
        string?[] sites = ["Reef", null, "reef", "reef", null];

        // Null and "reef" both occur twice, and null comes first, so the mode is null.
        Assert.Equal(("5", "3", null), (StatisticsUtility.GetCount(sites), StatisticsUtility.GetCountDistinct(sites), StatisticsUtility.GetStringMode(sites)));
    }
}
