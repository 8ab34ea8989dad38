/*
 * Looks up, formats and switches texts through the static LocalizeHelper. The field initialisers
 * save the catalogue and the device culture before the constructor replaces them with the test
 * catalogue and en-GB, and Dispose puts them back. A test that left them changed would alter the
 * results of others that read the same static state.
 */
using System.Globalization;
using Corvane.TestKit;

namespace Corvane.Foundation.Tests;

/// <summary>Looks texts up in the small English and German catalogue beside this file.</summary>
public sealed class LocalizeHelperTests : IDisposable
{
    private readonly FreshSettings _settings = new();
    private readonly TextCatalogue _catalogue = LocalizeHelper.Catalogue;
    private readonly CultureInfo _deviceCulture = CultureInfo.CurrentUICulture;

    public LocalizeHelperTests()
    {
        LocalizeHelper.Catalogue = new(typeof(LocalizeHelperTests).Assembly);
        CultureInfo.CurrentUICulture = CultureInfo.GetCultureInfo("en-GB");
    }

    public void Dispose()
    {
        CultureInfo.CurrentUICulture = _deviceCulture;
        LocalizeHelper.Catalogue = _catalogue;
        _settings.Dispose();
    }

    [Theory]
    [InlineData("common/dive", "Dive")]
    [InlineData("common/quoted", "Said \"up\", not\ndown")]
    [InlineData("common/unfinished", "common/unfinished")]
    [InlineData("common/no_such_text", "common/no_such_text")]
    [InlineData("Blue Hole 12/06, 30 m", "Blue Hole 12/06, 30 m")]
    [InlineData("", "")]
    public void What_has_no_text_comes_back_as_it_is(string term, string text) => Assert.Equal(text, LocalizeHelper.Get(term));

    [Fact]
    public void A_missing_text_is_logged_with_the_one_who_asked()
    {
        // Both calls miss, yet a single line names the term: the one for the call that passed its
        // owner, whose type name ends the message.
        using var log = new CapturedLog();
        LocalizeHelper.Get("common/no_such_text");
        LocalizeHelper.Get("common/no_such_text", this);
        Assert.EndsWith("LocalizeHelper.Get: Term [common/no_such_text]not found in LocalizeHelperTests ", Assert.Single(log.Lines, line => line.Contains("no_such_text", StringComparison.Ordinal)));
    }

    [Fact]
    public void A_chosen_language_is_announced_and_remembered_and_English_fills_its_gaps()
    {
        using var folder = new TemporaryFolder();
        _settings.Restart(folder.Path);
        var heard = new List<string>();
        // Looks a text up inside the event, which shows that the new language is already in force
        // when listeners are called.
        void Listen() => heard.Add(LocalizeHelper.Get("common/dive"));
        LocalizeHelper.LanguageChanged += Listen;
        LocalizeHelper.CurrentLanguage = "German";
        // Setting the same language again raises no event, so heard keeps one entry.
        LocalizeHelper.CurrentLanguage = "German";
        LocalizeHelper.LanguageChanged -= Listen;

        // Without the folder the choice is gone and English returns; back on the folder, German is
        // read again, which shows that it was stored there.
        _settings.Restart(null);
        Assert.Equal("Dive", LocalizeHelper.Get("common/dive"));
        _settings.Restart(folder.Path);
        Assert.Equal(["Tauchgang"], heard);
        Assert.Equal("Tauchgang", LocalizeHelper.Get("common/dive"));
        // The German catalogue has no text for this term, so the English one is used.
        Assert.Equal("Tank", LocalizeHelper.Get("common/tank"));
        Assert.Equal("Dive", LocalizeHelper.Translate("common/dive", "English"));
    }

    /// <summary>
    /// The region does not matter: de-AT is served by German. French has no catalogue here and
    /// falls back to English.
    /// </summary>
    [Theory]
    [InlineData("de-AT", "German")]
    [InlineData("fr-FR", "English")]
    [InlineData("", "English")]
    public void Until_one_is_chosen_the_language_is_that_of_the_device_or_English(string device, string language)
    {
        CultureInfo.CurrentUICulture = CultureInfo.GetCultureInfo(device);
        Assert.Equal(language, LocalizeHelper.GetSupportedDeviceLanguageWithFallback);
        Assert.Equal(language, LocalizeHelper.CurrentLanguage);
    }

    /// <summary>
    /// A term that names its category is found as it stands; a bare one is tried in the listed
    /// categories. If none has it the result is null, whereas Get would return the term itself.
    /// </summary>
    [Theory]
    [InlineData("common/dive", "Dive")]
    [InlineData("depth", "Depth")]
    [InlineData("dive", "Dive")]
    [InlineData("height", null)]
    public void A_search_takes_the_first_category_that_has_the_text(string term, string? text)
        => Assert.Equal(text, LocalizeHelper.GetBySearch(term, ["graph", "common"]));

    [Theory]
    [InlineData("common/broken")]
    [InlineData("common/count")]
    public void A_format_that_does_not_fit_is_logged_and_gives_no_new_text(string term)
    {
        using var log = new CapturedLog();
        Assert.False(LocalizeHelper.TryFormat(term, [1], out _, this));
        Assert.Single(log.Lines, line => line.Contains("LocalizeHelperTests.UpdateText: Unable to format string [", StringComparison.Ordinal));
        // With both of its values the same term formats well; above, it failed because it got one.
        Assert.Equal("3 of 12", LocalizeHelper.Format("common/count", 3, 12));
    }
}
