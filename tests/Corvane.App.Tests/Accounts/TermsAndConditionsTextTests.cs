using Avalonia.Controls;
using Avalonia.Headless.XUnit;
using Avalonia.VisualTree;
using Corvane.App.Accounts;
using Corvane.App.Widgets;
using Corvane.TestKit;

namespace Corvane.App.Tests.Accounts;

public class TermsAndConditionsTextTests
{
    [AvaloniaFact]
    public void Whoever_agrees_can_read_to_what()
    {
        using var diver = new ScriptedPorts();
        var text = new TermsAndConditionsText();
        var window = new Window { Width = 400, Height = 100, Content = text };
        window.Show();

        Assert.Equal("I agree to Corvane's terms of service and privacy policy.", DisplayText.Plain(RichText.GetText(text)!));
        foreach (var phrase in text.GetVisualDescendants().OfType<Button>().ToList()) phrase.RaiseEvent(new(Button.ClickEvent));
        Assert.Equal([UrlSource.TermsOfService, UrlSource.PrivacyPolicy], diver.Addresses);
        window.Close();
    }
}
