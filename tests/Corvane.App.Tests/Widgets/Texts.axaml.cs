using Avalonia.Controls;
using Corvane.App.Widgets;

namespace Corvane.App.Tests.Widgets;

public partial class Texts : UserControl
{
    public Texts()
    {
        InitializeComponent();
        RichText.SetLinks(Linked, new Dictionary<string, Action> { ["the support team of this application who answer within two days"] = () => { } });
        RichText.SetText(Linked, "I agree to the <url=\"https://example.com\">terms of service</url> and the <url=\"https://example.com\">privacy policy</url>. If that fails, write to the support team of this application who answer within two days, and add the log.");
    }
}
