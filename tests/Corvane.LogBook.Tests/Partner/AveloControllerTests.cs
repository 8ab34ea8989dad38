using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Partner;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Partner;

public sealed class AveloControllerTests : IDisposable
{
    private readonly DiverWithLogBook _diver = new();
    private readonly LocalCloud _cloud;
    private readonly DeepLinkService _links;
    private readonly AveloController _partner;

    public AveloControllerTests()
    {
        _cloud = new(_diver.Folder.File("cloud"));
        _diver.OpenAccount("ines", config => config.Email = "ines@example.org");
        _links = new(_cloud.Deployment);
        _partner = AveloController.Init(_diver.Profile, _diver.Cache, _diver.Selection, _cloud.Deployment, _links)!;
    }

    private UserAccount Account => _diver.Profile.Session!.Account;

    private string[] Arrived => [.. PartnerHost.DivesIn(_cloud).Values.Select(dive => (long)dive["startTime"]!).Order().Select(start => $"{Numbers[start]}")];

    private Dictionary<long, int> Numbers { get; } = [];

    public void Dispose()
    {
        _cloud.Dispose();
        _diver.Dispose();
    }

    [Fact]
    public void Nothing_is_sent_before_the_diver_has_agreed_and_connected_the_account()
    {
        Store(1);
        _diver.Ports.Answers.Enqueue(AlertAnswer.Dismissed);
        SendAll();
        Assert.Equal(("Share your dives with avelo.example?", true), (_diver.Alerts.Single().Title, AveloPermissions.UserHasRejectedAveloPermissions(Account)));

        // The diver agrees, reads that the account isn't connected, and does that at once.
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        _diver.Ports.Answers.Enqueue(AlertAnswer.Affirmed);
        SendAll();
        Assert.Equal("profile/avelo_token_missing", _diver.Ports.Alerts[^1].Text);
        Assert.Contains(Account.Config.AveloState!, _diver.Ports.Addresses.Single(), StringComparison.Ordinal);
        Assert.Empty(Arrived);

        _links.onDeepLinkActivated(PartnerHost.Allow(_cloud, "cvc://cvoauth", Account.Config.AveloState!), Account);
        SendAll();
        Assert.Equal(["1"], Arrived);
    }

    [Fact]
    public void A_refused_dive_is_named_and_goes_with_the_next_ones()
    {
        Connect();
        Store(1, 2, 3, 4, 5, 6);
        _cloud.Faults.Stage("diveLogs", "500", call: 3);
        SendAll();
        Assert.Equal(5, Arrived.Length);
        var missing = Enumerable.Range(1, 6).Single(number => !Arrived.Contains($"{number}"));
        var (title, text) = _diver.Alerts.Single();
        Assert.Equal("file/export_incomplete", title);
        Assert.Contains("Dives sent: 5 of 6", text, StringComparison.Ordinal);
        Assert.Contains($"#{missing}_", text, StringComparison.Ordinal);

        SendAll();
        Assert.Equal(["1", "2", "3", "4", "5", "6"], Arrived);
        Assert.Equal("file/export_complete", _diver.Ports.Alerts[^1].Title);

        // Only the last one goes again.
        var calls = Calls();
        SendAll();
        Assert.Equal((1, 6u), (Calls() - calls, Account.Config.AveloUserData!.SentDivesTracker.Values.Single()));
    }

    [Fact]
    public void A_token_that_the_partner_refuses_leads_to_a_new_one()
    {
        Connect();
        Store(1, 2);
        Account.Config.AveloToken = "withdrawn";
        SendAll();
        Assert.Equal("profile/avelo_token_missing", _diver.Ports.Alerts.Single().Text);
        Assert.Empty(Account.Config.AveloUserData!.SentDivesTracker);
        Assert.DoesNotContain(_diver.Log.Lines, line => line.Contains("withdrawn", StringComparison.Ordinal));
    }

    [Fact]
    public void A_downloaded_dive_goes_out_by_itself_and_one_notice_tells_of_all_that_could_not()
    {
        Connect();
        Store(1, 2, 3);
        Download(2);
        _diver.Loop.PumpUntil(() => Arrived is ["2"]);
        _diver.Loop.Advance(TimeSpan.FromSeconds(11));
        Assert.Empty(_diver.Ports.Notices);
        SendAll();
        Assert.Equal(3u, Account.Config.AveloUserData!.SentDivesTracker.Values.Single());
        _diver.Ports.Alerts.Clear();

        foreach (var call in new[] { 5, 6 }) _cloud.Faults.Stage("diveLogs", "500", call);
        foreach (var number in new[] { 1, 2 }) Download(number);
        _diver.Loop.PumpUntil(() => _cloud.Calls.Count(call => call.EndsWith(": 500", StringComparison.Ordinal)) == 2);
        _diver.Loop.Advance(TimeSpan.FromSeconds(9));
        Download(3);
        _diver.Loop.PumpUntil(() =>
        {
            _diver.Loop.Advance(TimeSpan.FromSeconds(1));
            return _diver.Ports.Notices.Count > 0;
        });
        Assert.Equal("Avelo dives that could not be sent: 2. Send them from your account.", Assert.Single(_diver.Ports.Notices).Text);
        // These two go again with the next "send all".
        Assert.Equal((5, 1u), (Calls(), Account.Config.AveloUserData!.SentDivesTracker.Values.Single()));
        Assert.Empty(_diver.Ports.Alerts);
    }

    [Fact]
    public void A_dive_that_arrives_while_its_account_is_closed_stays_here()
    {
        Connect();
        var (account, file) = (Account, _diver.Save(MakeDive(1)));
        var download = _diver.Profile.Session!.Run(_ => _diver.Cache.UpsertLogDataAsync([file], ImportDiveUtil.ReadCvLogFile, DiveOrigin.DiveComputer));
        _diver.Loop.PumpUntil(Task.WhenAll(download, _diver.Profile.CloseAsync()));
        _diver.Loop.PumpUntil(_diver.Profile.SwitchProfileToActive(account));
        _diver.Loop.PumpAll();
        Assert.Equal((1, 0), (_diver.Cache.GetDiveLogList().Count, Calls()));
    }

    private int Calls() => _cloud.Calls.Count(call => call == "diveLogs: answered");

    private void SendAll() => _diver.Loop.PumpUntil(_partner.SendAllDivesToAvelo());

    private void Download(int number) => _diver.Store(DiveOrigin.DiveComputer, MakeDive(number));

    private void Connect()
    {
        AveloPermissions.UserGaveExportPermissions(Account);
        Account.Config.AveloState = "asked";
        _links.onDeepLinkActivated(PartnerHost.Allow(_cloud, "cvc://cvoauth", "asked"), Account);
        _diver.Ports.Notices.Clear();
    }

    /// <summary>Partner dives with these numbers, and another one. They come from files.</summary>
    private void Store(params int[] numbers) => _diver.Store([LogFile.Of(SampleDives.TrimixWreck()), .. numbers.Select(MakeDive)]);

    private LogFile MakeDive(int number)
    {
        var dive = SampleDives.PartnerReef();
        dive.DiveLogHeader.DiveNumber = dive.DiveLogFooter.DiveNumber = number;
        dive.DiveLogHeader.Timestamp += (uint)number * 86_400;
        dive.DiveLogFooter.Timestamp += (uint)number * 86_400;
        Numbers[dive.DiveLogHeader.Timestamp] = number;
        return LogFile.Of(dive);
    }
}
