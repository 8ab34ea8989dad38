using Avalonia.Automation.Peers;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Headless.XUnit;
using Avalonia.VisualTree;
using Corvane.App.Widgets;
using Corvane.TestKit;

namespace Corvane.App.Tests.Widgets;

public sealed class RichTextTests : IDisposable
{
    private readonly IReachability _reachability = MachinePorts.Reachability;
    private readonly IAddressOpener _opener = MachinePorts.AddressOpener;
    private readonly IDialogs _dialogs = MachinePorts.Dialogs;

    public void Dispose() => (MachinePorts.Reachability, MachinePorts.AddressOpener, MachinePorts.Dialogs) = (_reachability, _opener, _dialogs);

    [AvaloniaFact]
    public void Phrases_are_buttons_that_do_what_their_owner_says_and_web_links_open()
    {
        var opener = new Opener();
        (MachinePorts.Reachability, MachinePorts.AddressOpener) = (new Network(true), opener);
        var followed = new List<string>();
        var block = new TextBlock();
        RichText.SetLinks(block, new Dictionary<string, Action> { ["support"] = () => followed.Add("support"), ["support team"] = () => followed.Add("team") });
        RichText.SetText(block, "Read <url=\"https://example.com\">this</url>, ask the support team or <mail=\"x\">support</mail>.");

        var buttons = block.Inlines!.OfType<InlineUIContainer>().Select(inline => (Button)inline.Child).ToList();
        Assert.Equal(["this", "support team", "support"], buttons.Select(button => ((TextBlock)button.Content!).Text));
        buttons.ForEach(button => button.RaiseEvent(new(Button.ClickEvent)));
        Assert.Equal(["team", "support"], followed);
        Assert.Equal(["https://example.com"], opener.Opened);
    }

    [AvaloniaTheory]
    [InlineData("<color=#E8E8E8>12.5</color><color=#00FFFF>m</color>", "12.5\u202Fm")]
    [InlineData("<color=#E8E8E8>1013 </color><color=#00FFFF>mBar</color>", "1013\u202FmBar")]
    [InlineData("<color=#E8E8E8>5<color=#00FFFF>min</color></color> 30 <color=#00FFFF>s</color>", "5\u202Fmin 30\u202Fs")]
    [InlineData("<color=#00FFFF>v</color><color=#E8E8E8>83</color> (<color=#00FFFF>m</color>)", "v83 (m)")]
    public void Every_unit_stands_as_far_from_its_number(string text, string shown)
    {
        var block = new TextBlock();
        RichText.SetText(block, text);
        Assert.Equal(shown, string.Concat(block.Inlines!.OfType<Run>().Select(run => run.Text)));
    }

    [AvaloniaFact]
    public void A_link_keeps_its_underscores()
    {
        var block = new TextBlock();
        RichText.SetText(block, "<url=\"https://example.com/my_dives\">example.com/my_dives</url>");
        var window = new Window { Content = block };
        window.Show();
        var button = Assert.Single(block.GetVisualDescendants().OfType<Button>());
        Assert.Equal("example.com/my_dives", Assert.IsType<TextBlock>(button.Presenter!.Child).Text);
        Assert.Equal("example.com/my_dives", ControlAutomationPeer.CreatePeerForElement(button).GetName());
        window.Close();
    }

    [AvaloniaFact]
    public void Without_a_network_a_web_link_explains_instead_of_opening()
    {
        using var log = new CapturedLog();
        var opener = new Opener();
        (MachinePorts.Reachability, MachinePorts.AddressOpener, MachinePorts.Dialogs) = (new Network(false), opener, new SilentDialogs());
        ButtonUrlOpener.OpenURL("https://example.com");
        Assert.Empty(opener.Opened);
        Assert.Single(log.Lines, line => line.Contains("https://example.com", StringComparison.Ordinal));
    }

    private sealed record Network(bool HasNetwork) : IReachability;

    private sealed class Opener : IAddressOpener
    {
        public List<string> Opened { get; } = [];

        public Task<bool> Open(string address)
        {
            Opened.Add(address);
            return Task.FromResult(true);
        }
    }
}
