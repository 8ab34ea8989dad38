using Avalonia.Controls;
using Avalonia.Media;
using Corvane.App.Widgets;

namespace Corvane.App.Accounts;

/// <summary>The sentence with which a new user agrees to the terms of service and the privacy policy. Both are links.</summary>
public sealed class TermsAndConditionsText : TextBlock
{
    public TermsAndConditionsText()
    {
        TextWrapping = TextWrapping.Wrap;
        this[!RichText.TextProperty] = Term.Binding(() => LocalizeHelper.Format(
            "profile/f_agree_to_corvanes_0_1",
            Phrase("profile/terms_of_service", UrlSource.TermsOfService),
            Phrase("profile/privacy_policy", UrlSource.PrivacyPolicy)));

        static string Phrase(string term, string page) => $"<url=\"{page}\">{LocalizeHelper.Get(term)}</url>";
    }

    protected override Type StyleKeyOverride => typeof(TextBlock);
}
