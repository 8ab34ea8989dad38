using Avalonia.Headless.XUnit;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.App.Tests.Accounts;

public sealed class PartnerScreensTests : IAsyncDisposable
{
    private readonly CapturedLog _log = new();
    private readonly TemporaryFolder _folder = new();
    private readonly LocalCloud _cloud;
    private readonly AccountWindow _window;

    public PartnerScreensTests()
    {
        _cloud = new(_folder.Path);
        _window = new(_cloud);
    }

    public async ValueTask DisposeAsync()
    {
        await _window.DisposeAsync();
        _cloud.Dispose();
        _folder.Dispose();
        _log.Dispose();
    }

    [AvaloniaFact]
    public async Task A_diver_agrees_connects_the_account_and_sends_the_dives()
    {
        await _window.Start();
        var pages = new OpenedPages();
        (MachinePorts.AddressOpener, MachinePorts.LinkScheme) = (pages, new UnknownLinkScheme());
        _window.Profile.Session!.Account.Config.Email = "ines@example.org";
        await _window.Cache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.PartnerReef()), "log", DiveOrigin.DiveComputer);
        _window.OpenFromHeader("Account");
        _window.Click("Manage account");
        await _window.WaitFor("Send Avelo dives to avelo.example");
        Assert.DoesNotContain("Connect with avelo.example", _window.Texts);

        _window.Click("Send Avelo dives to avelo.example");
        await _window.WaitFor("Share your dives with avelo.example?");
        _window.Save("partner-consent");
        _window.Click("Yes");
        await _window.WaitFor("Connect your Avelo account and try again.");
        _window.Save("partner-not-connected");
        _window.Click("OK");
        await _window.WaitFor("Connect with avelo.example");
        _window.Save("partner-account");
        _window.Click("Connect with avelo.example");
        await _window.WaitUntil(() => pages.Opened.Count == 1);

        _window.OpenLink(PartnerHost.Allow(_cloud, "cvc://cvoauth", _window.Profile.Session.Account.Config.AveloState!));
        _window.Click("Send Avelo dives to avelo.example");
        await _window.WaitFor("Export complete");
        Assert.Single(PartnerHost.DivesIn(_cloud));
    }

    private sealed class OpenedPages : IAddressOpener
    {
        public List<string> Opened { get; } = [];

        public Task<bool> Open(string address)
        {
            Opened.Add(address);
            return Task.FromResult(true);
        }
    }
}
