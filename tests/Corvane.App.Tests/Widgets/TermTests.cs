using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Corvane.App.Widgets;
using Corvane.TestKit;

namespace Corvane.App.Tests.Widgets;

public sealed class TermTests : IDisposable
{
    private readonly TextCatalogue _catalogue = LocalizeHelper.Catalogue;

    public TermTests()
    {
        LocalizeHelper.Catalogue = new TextCatalogue(typeof(TermTests).Assembly);
        LocalizeHelper.CurrentLanguage = "English";
    }

    public void Dispose()
    {
        LocalizeHelper.CurrentLanguage = "English";
        LocalizeHelper.Catalogue = _catalogue;
    }

    [AvaloniaTheory]
    [InlineData("common/error", "Error", "Fehler")]
    [InlineData("common/ok", "OK", "OK")]
    [InlineData("Anvil Wall", "Anvil Wall", "Anvil Wall")]
    public void A_text_follows_the_language(string term, string english, string german)
    {
        var text = new TextBlock { [!TextBlock.TextProperty] = Term.Binding(term) };
        Assert.Equal(english, text.Text);
        LocalizeHelper.CurrentLanguage = "German";
        Assert.Equal(german, text.Text);
    }

    [AvaloniaFact]
    public void A_format_that_asks_for_too_much_leaves_the_old_text()
    {
        using var log = new CapturedLog();
        var text = new TextBlock { [!TextBlock.TextProperty] = Term.Binding("common/f_left_0", 3) };
        Assert.Equal("3 left", text.Text);
        LocalizeHelper.CurrentLanguage = "German";
        Assert.Equal("3 left", text.Text);
        Assert.Single(log.Lines, line => line.Contains("Unable to format string", StringComparison.Ordinal));
    }
}
