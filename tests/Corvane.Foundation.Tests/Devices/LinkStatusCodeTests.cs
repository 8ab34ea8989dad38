/*
 * Checks how a status code is found in a free message: 1700 yields 170, 151 is passed over, and 0
 * means none.
 */
namespace Corvane.Foundation.Tests;

public class LinkStatusCodeTests
{
    [Theory]
    [InlineData("Error 526: negative response", 526)]
    [InlineData("1700 bytes", 170)]
    [InlineData("151 before 170", 170)]
    [InlineData("5 of 6", 0)]
    [InlineData("", 0)]
    [InlineData(null, 0)]
    public void A_message_tells_its_code(string? message, int code)
        => Assert.Equal(code, LinkStatusCodeExtensions.FromString(message));
}
