/*
 * Starts the application against a local cloud and follows one account through login, two syncs
 * and a change of name made by a second installation. The constructor sends the data folder to a
 * temporary place and builds the start from the cloud's deployment; the test then prepares the
 * account on disk, runs the start and activates the profile. Everything asynchronous is driven by
 * the pumped loop, so each step waits for its task or for a visible condition before the next one
 * begins.
 */
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Start;
using Corvane.LogBook.Store;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Start;

/// <summary>The application as it starts with a cloud, but without its window.</summary>
public sealed class LogBookStartTests : IDisposable
{
    /// <summary>
    /// Field initialisers run before the constructor body, so this still reads the folder that was
    /// set before the test and Dispose can restore it.
    /// </summary>
    private readonly string _formerFolder = PersistentData.Folder;
    private readonly FreshSettings _settings = new();
    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly ScriptedPorts _ports = new();
    private readonly LocalCloud _cloud;
    private readonly LogBookStart _start;

    public LogBookStartTests()
    {
        PersistentData.Folder = _folder.File("data");
        _cloud = new(_folder.File("cloud"));
        _start = new(_cloud.Deployment);
    }

    private ProfileController Profile => _start.Rooms!.Profile;

    public void Dispose()
    {
        // The profile is closed first, while the start, the cloud and the loop that drives its
        // task still exist. Rooms is null if the test failed before the start had run.
        if (_start.Rooms is not null) _loop.PumpUntil(Profile.CloseAsync());
        _start.Dispose();
        _cloud.Dispose();
        SelectionState.Instance.Reset();
        _ports.Dispose();
        _log.Dispose();
        _loop.Dispose();
        _settings.Dispose();
        PersistentData.Folder = _formerFolder;
        _folder.Dispose();
    }

    [Fact]
    public void Who_syncs_reads_of_it_and_takes_over_the_name_from_another_installation()
    {
        var config = UserAccountsPersistence.CreateNewUser("ines@example.org", "Ines", "ines@example.org");
        config.IdentityId = _cloud.Users.Add("ines@example.org", "Nitrox32!").IdentityId;
        (config.AuthWebToken, config.AutoSync) = (_cloud.Keys.IssueWebToken(config.IdentityId), false);
        UserAccountsPersistence.SetActiveAccount("ines@example.org", notify: false);
        _loop.PumpUntil(_start.Run());
        Assert.True(_loop.PumpUntil(Profile.SetActiveAccount(_start.LastActiveUser!.Username)));
        var account = Profile.Session!.Account;
        _loop.PumpUntil(() => account.IsCloudLoggedInAndValid);
        // A second client with its own connection plays the other installation, so the new name is
        // known to the cloud before this one syncs.
        var elsewhere = new AppSyncServiceSync(new(new StatusCloud(new(_cloud.Deployment), _cloud.Deployment.GraphQL!, _cloud.Deployment.Region)));
        _loop.PumpUntil(elsewhere.UpdateDisplayName(account, "Ines R."));

        var sync = _start.GreetCloud()!;
        sync.SyncNow();
        // The notice must be seen as well: before the sync has begun the account is not syncing
        // either, and the wait would end at once.
        _loop.PumpUntil(() => _ports.Notices.Any(notice => notice.Text == "Syncing") && !Profile.IsAccountSyncing(account));
        // The dive is stored only after the first sync has ended, so the remote count of 1 has to
        // come from the second.
        _loop.PumpUntil(_start.Rooms!.LocalCache.UpsertLogDataAsync("cv-qnf", NativeLogWriter.Write(SampleDives.UnderIce()), "log", DiveOrigin.DiveComputer));
        sync.SyncNow();
        _loop.PumpUntil(() => account.Config is { KnownRemoteDiveCount: 1, DisplayName: "Ines R." });
    }
}
