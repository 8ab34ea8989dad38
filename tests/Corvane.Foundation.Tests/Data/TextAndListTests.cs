/*
 * Checks that taking part of a text or an item of a list outside its range gives a shorter text,
 * an empty one or the default instead of an exception.
 */
namespace Corvane.Foundation.Tests;

public class TextAndListTests
{
    [Theory]
    [InlineData("corals", 4, 10, "ls")]
    [InlineData("corals", 0, 3, "cor")]
    [InlineData("corals", 6, 1, "")]
    [InlineData("corals", 2, -1, "")]
    [InlineData(null, 0, 3, "")]
    public void A_part_of_a_text_ends_where_the_text_does(string? text, int start, int length, string part)
        => Assert.Equal(part, text.SmartSubString(start, length));

    [Theory]
    [InlineData(-1, 7)]
    [InlineData(1, 20)]
    [InlineData(2, 7)]
    public void An_index_outside_the_list_gives_the_default(int index, int expected)
        => Assert.Equal(expected, new[] { 10, 20 }.TryGetValueWithDefault(index, 7));
}
