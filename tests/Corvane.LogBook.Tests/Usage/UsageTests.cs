/*
 * Runs the usage module against a local cloud and checks what reaches it: events, sent in groups,
 * and one summary per account. Tests act through MachinePorts.Usage, move time with the diver's
 * loop, and read the stored events back through Told, which first waits for pending sending.
 * Consent belongs to an account's config, so a test has to set it before the events it expects.
 * Losing focus is the usual way to make waiting events go out.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Usage;
using Corvane.TestKit;
using Newtonsoft.Json.Linq;

namespace Corvane.LogBook.Tests.Usage;

public sealed class UsageTests : IDisposable
{
    /// <summary>
    /// The cloud keeps its data in this diver's folder and the module uses both, so Dispose goes in
    /// the reverse order of construction.
    /// </summary>
    private readonly DiverWithLogBook _diver = new();
    private readonly LocalCloud _cloud;
    private readonly UsageModule _usage;

    public UsageTests()
    {
        _cloud = new LocalCloud(_diver.Folder.File("cloud"));
        _usage = new UsageModule(_cloud.Deployment, new LambdAuthLogin(_cloud.Deployment), _diver.Profile, _diver.Cache);
    }

    public void Dispose()
    {
        _usage.Dispose();
        _cloud.Dispose();
        _diver.Dispose();
    }

    [Fact]
    public void Nothing_is_told_before_the_diver_agrees_nor_after_he_changes_his_mind()
    {
        _diver.OpenAccount("ines");
        // The account was opened without consent, so its sign-in is missing from everything told
        // later, even after the diver agrees.
        var consents = new AccountConsents(_diver.Profile.Session!.Account.Config);
        UseEverything();
        Assert.Empty(Told());

        consents.AllowsAnalytics = true;
        // Five events go out at once, with no loss of focus needed.
        Do(UserActions.UA_Export, "UDDF", "CSV", "PDF", "XML", "JSON");
        Assert.Equal(["UDDF", "CSV", "PDF", "XML", "JSON"], Told().Select(told => (string?)told["params"]!["genericType"]));

        // These two are too few to be sent and still wait when consent is withdrawn. Agreeing
        // again must not bring them back, so the total stays at 5 after the focus is lost.
        Do(UserActions.UA_Export, "ZXU", "SOURCE");
        consents.AllowsAnalytics = false;
        UseEverything();
        consents.AllowsAnalytics = true;
        MachinePorts.Usage.ApplicationFocusChanged(false);
        // The second account has not agreed; the consent given by the first must not carry over to
        // it.
        _diver.OpenAccount("bruno");
        UseEverything();
        Assert.Equal(5, Told().Count);
    }

    [Fact]
    public void A_sign_in_is_told_with_the_account_s_own_dives()
    {
        _diver.OpenAccount("ines", Agree);
        _diver.Store(SampleDives.Files()[0]);
        // Its dives are not read yet.
        MachinePorts.Usage.RegisterUserLogin(UserActions.UA_LoginWithPassword, "bruno");
        // The sign-in was registered while ines, who has one dive, was still open. It is told
        // after the switch, with bruno's count of 0 and not her 1.
        _diver.OpenAccount("bruno", Agree);
        MachinePorts.Usage.ApplicationFocusChanged(false);
        Assert.Equal(
            ["UA_Login 0", "Dive Edit Event ", "UA_SwitchedAccount ", "UA_LoginWithPassword 0", "UA_Login 0"],
            Told().Select(told => $"{told["name"]} {told["params"]!["diveCount"]}"));
    }

    [Fact]
    public void Older_dive_computers_are_told_apart()
    {
        _diver.OpenAccount("ines", Agree);
        var manager = new CommandManager(_diver.Cache, _diver.Profile, _diver.Selection);
        var isKnown = false;
        // The handler has to be attached before Bluetooth is initialized, because the played
        // program connects as soon as the connector starts it.
        manager.OnConnectionFinalized += _ => isKnown = true;
        manager.UseConnector(new PCConnector(arguments =>
        {
            var program = new PlayedProgram(arguments);
            program.Connect();
            return program;
        }));
        manager.InitializeBluetooth(null);
        _diver.Loop.PumpUntil(() => isKnown);
        _diver.Loop.PumpUntil(manager.DisposeAsync().AsTask());
        // Adds an event to the sign-in and the connection, since two waiting events are not sent
        // when the focus is lost.
        Do(UserActions.UA_Import, "");
        MachinePorts.Usage.ApplicationFocusChanged(false);
        Assert.Equal("LegacyBTPath", (string?)Told().Single(told => (string?)told["name"] == "BT_Connected")["params"]!["genericType"]);
    }

    [Fact]
    public void Few_events_wait_until_the_diver_leaves_or_has_looked_around_for_a_minute()
    {
        _diver.OpenAccount("ines", Agree);
        var usage = MachinePorts.Usage;
        usage.RegisterDiveView(edited: true);
        usage.ApplicationFocusChanged(false);
        // Sign-in and edit make two events, which stay waiting even though the diver has left.
        // They go out later together with the third.
        Assert.Empty(Told());
        // An absence of 599 seconds continues the session, so all three events share one id; the
        // 601 seconds further down start a new one.
        _diver.Loop.Advance(TimeSpan.FromSeconds(599));
        usage.ApplicationFocusChanged(true);
        usage.RegisterError("BT_ConnectionFail", 800);
        usage.ApplicationFocusChanged(false);
        var first = Told();
        Assert.Equal(["UA_Login", "Dive Edit Event", "BT_ConnectionFail"], first.Select(told => (string?)told["name"]));
        Assert.Single(first.Select(SessionOf).Distinct());

        _diver.Loop.Advance(TimeSpan.FromSeconds(601));
        usage.ApplicationFocusChanged(true);
        usage.TrackActiveWindow(TrackableWindows.DiveList);
        _diver.Loop.Advance(TimeSpan.FromSeconds(30));
        usage.TrackActiveWindow(TrackableWindows.GearPanel);
        _diver.Loop.Advance(TimeSpan.FromSeconds(31));
        // 61 seconds of looking around have passed, but time alone sends nothing. The next change
        // of window does.
        Assert.Equal(3, Told().Count);
        usage.TrackActiveWindow(TrackableWindows.GraphPanel);
        var second = Told().Skip(3).ToArray();
        // A window's time is told once another takes its place: 30 seconds for the list, 31 for
        // the gear panel, which is reported as the details screen. The graph panel has no
        // successor yet and is absent.
        Assert.Equal(["DS_DiveDetails 31", "DS_DiveList 30"], second.Select(told => $"{told["name"]} {told["params"]!["mobileScreenCat"]}"));
        Assert.NotEqual(SessionOf(first[0]), SessionOf(second[0]));

        static string? SessionOf(JToken told) => (string?)told["params"]!["session_id"];
    }

    [Fact]
    public void Each_account_that_agrees_sends_one_summary()
    {
        var signedIn = _cloud.SignIn("ines@example.com");
        // Gives the local account the identity and token of the cloud sign-in, under which the
        // summary is later looked up.
        _diver.OpenAccount("ines", config => (config.Email, config.IdentityId, config.AuthWebToken) = (signedIn.UserName, signedIn.IdentityId, signedIn.Token!));
        var ines = _diver.Profile.Session!.Account;
        _diver.Store(SampleDives.Files());
        Reopen();
        Assert.Null(Summary());

        Agree(ines.Config);
        // Has to be staged before the account is reopened, so that the first attempt to send the
        // summary fails. The account must then stay unmarked, which lets the next opening try
        // again.
        _cloud.Faults.Stage("UpdateAnalyticsDiveDetails", "500", call: 1);
        Reopen();
        _diver.Loop.PumpUntil(() => _cloud.Calls.Any(call => call.EndsWith("500", StringComparison.Ordinal)));
        Assert.False(ines.Config.HasSubmittedDetailsAnalytics);
        Reopen();
        _diver.Loop.PumpUntil(() => ines.Config.HasSubmittedDetailsAnalytics);
        // Opens the account once more after the success, to show that the mark prevents a second
        // summary; the single answered call below proves it.
        Reopen();
        Assert.Equal(_diver.Cache.GetDiveLogList().Count, Summary()!["DiveDetailsAnalysis"]!["TotalDives"]!.Sum(count => (int)count));
        Assert.Equal((true, -1), ((bool)Summary()!["SettingsAnalysis"]!["ThirdPartyCollection"]!, (int)Summary()!["SettingsAnalysis"]!["TextSize"]!));
        Assert.Single(_cloud.Calls, call => call == "UpdateAnalyticsDiveDetails: answered");

        JObject? Summary() => _cloud.RecordsOf(signedIn.IdentityId!).Find("usage summary", "1")?.Body.FromJson<JObject>();

        // Leaving for another account and coming back makes the profile go through its opening
        // work again. Pumping Care afterwards lets that work finish before the test looks at the
        // result.
        void Reopen()
        {
            _diver.OpenAccount("other");
            _diver.Loop.PumpUntil(_diver.Profile.SwitchProfileToActive(ines));
            _diver.Loop.PumpUntil(_diver.Profile.Care);
        }
    }

    private static void Agree(UserAccountConfigModel config) => new AccountConsents(config).AllowsAnalytics = true;

    private static void Do(UserActions action, params IEnumerable<string> values)
    {
        foreach (var value in values) MachinePorts.Usage.RegisterUserEvent(action, value);
    }

    /// <summary>
    /// Goes through each way of getting events sent that the other tests show: more than five
    /// events, a change of window after over a minute, and the loss of focus. If nothing is told
    /// after this, it was not merely waiting.
    /// </summary>
    private void UseEverything()
    {
        Do(UserActions.UA_Import, Enumerable.Repeat("", 10));
        MachinePorts.Usage.TrackActiveWindow(TrackableWindows.DiveList);
        _diver.Loop.Advance(TimeSpan.FromMinutes(2));
        MachinePorts.Usage.TrackActiveWindow(TrackableWindows.Settings);
        MachinePorts.Usage.ApplicationFocusChanged(false);
    }

    /// <summary>
    /// Returns everything told since the test began, not only what is new, with the groups
    /// flattened into single events. Hence the fixed totals and the Skip(3) in the tests.
    /// </summary>
    private IReadOnlyList<JToken> Told()
    {
        _diver.Loop.PumpUntil(_usage.Tracker.Sent);
        return [.. _cloud.RecordsOf("").All(UsageHost.Kind).SelectMany(record => record.Body.FromJson<JObject>()!["events"]!)];
    }
}
