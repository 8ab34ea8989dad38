namespace Corvane.Foundation.Tests;

public class LocalizeHelperTests
{
    [Theory]
    [InlineData("common/close", "Close")]
    [InlineData("common/no such term", "common/no such term")]
    [InlineData("Blue Hole 12/06, 30 m", "Blue Hole 12/06, 30 m")]
    [InlineData("", "")]
    public void A_text_that_is_no_term_comes_back_as_it_is(string term, string text)
        => Assert.Equal(text, LocalizeHelper.Get(term));
}
