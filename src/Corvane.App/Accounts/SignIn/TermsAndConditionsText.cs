using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Widgets;

namespace Corvane.App.Accounts;

/// <summary>The sentence with which a new user agrees to the terms of service and the privacy policy.</summary>
public sealed class TermsAndConditionsText : TextBlock
{
    public TermsAndConditionsText() => TextWrapping = TextWrapping.Wrap;

    protected override Type StyleKeyOverride => typeof(TextBlock);

    /// <param name="linkable">Whether the names of the two documents are links to them.</param>
    public void Setup(bool linkable)
    {
        this[!RichText.TextProperty] = Term.Binding(() => LocalizeHelper.Format(
            "profile/f_agree_to_corvanes_0_1",
            Phrase("profile/terms_of_service", UrlSource.TermsOfService),
            Phrase("profile/privacy_policy", UrlSource.PrivacyPolicy)));

        string Phrase(string term, string page) => linkable ? $"<url=\"{page}\">{LocalizeHelper.Get(term)}</url>" : LocalizeHelper.Get(term);
    }
}
