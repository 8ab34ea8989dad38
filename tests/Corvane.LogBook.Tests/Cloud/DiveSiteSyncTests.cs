/*
 * Keeps the dive site databases of two installations, boat and home, in step through a local cloud
 * and checks what survives edits, deletions and failures on either side. Saves and deletions wait
 * as deltas in an installation's own database until a sync sends them and fetches what the other
 * has changed. InStep syncs both and demands equal sites and no waiting deltas. The clock moves
 * only when Pause is called, so a test decides whether two edits happen at the same time. Holding
 * a cloud call lets a test edit while a sync is under way.
 */
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSites;
using Corvane.SyncFramework;
using Corvane.TestKit;

namespace Corvane.LogBook.Tests.Cloud;

/// <summary>Two installations of a diver, whose dive sites are kept in step by the cloud.</summary>
public sealed class DiveSiteSyncTests : IDisposable
{
    private const string Query = "user_table_query";
    private const string Resolver = "user_table_resolver";

    private static readonly GeolocationSite BlueHole = new()
    {
        UniqueId = "a1", Name = "Blue Hole", Location = "Dahab", Country = "Egypt", Latitude = 28.5721, Longitude = 34.5375,
    };

    private readonly TemporaryFolder _folder = new();
    private readonly PumpedMainLoop _loop = new();
    private readonly CapturedLog _log = new();
    private readonly LocalCloud _cloud;
    private readonly Installation _boat;
    private readonly Installation _home;

    public DiveSiteSyncTests()
    {
        _cloud = new(_folder.File("cloud"));
        var login = new LambdAuthLogin(_cloud.Deployment);
        // This setting is static, which is why Dispose calls it again without a login.
        OrrerySyncSetup.InitOrrerySync(login);
        var ines = _cloud.SignIn("ines@example.com");
        (_boat, _home) = (Install("boat"), Install("home"));

        Installation Install(string name) => new(_loop, _folder.File(name + ".db"), CVSyncUtil.FromServiceCredentials(login, ines));
    }

    public void Dispose()
    {
        OrrerySyncSetup.InitOrrerySync();
        _cloud.Dispose();
        _log.Dispose();
        _loop.Dispose();
        _folder.Dispose();
    }

    [Fact]
    public void What_is_new_changed_and_deleted_comes_to_the_other_installation()
    {
        // More than fit on a page or into a batch.
        GeolocationSite[] sites = [.. Enumerable.Range(0, 130).Select(number => BlueHole with { UniqueId = $"s{number:000}", Name = $"Reef {number}, 潜水 2026-01-02T03:04:05Z" })];
        _boat.Save(sites);
        _home.Save(BlueHole);
        var result = _boat.Sync();
        Assert.Equal((130, 0, 0), (result.PushedIds.Count, result.UpdatedIds.Count, result.DeletedIds.Count));
        Assert.Equal([0, 1, 2, 3, 4], _boat.Steps);
        Assert.Equal(130, _home.Sync().UpdatedIds.Count);
        // Home sent its own site only in the sync before, so the boat needs a second one to
        // receive it.
        _boat.Sync();
        Assert.Equal([BlueHole, .. sites], _boat.Sites);
        Assert.Equal(_boat.Sites, _home.Sites);

        Pause();
        _boat.Delete(sites[7]);
        _boat.Save(BlueHole with { Name = "The Bells" });
        // Both sides change the same site but different fields, and the merged site must have both
        // changes.
        _home.Save(BlueHole with { Location = "Dahab, north" });
        Assert.Equal(["a1", "s007"], _boat.Sync().PushedIds.Order());
        result = _home.Sync();
        Assert.Equal(["s007"], result.DeletedIds);
        // A deleted site is listed among the updated ones as well.
        Assert.Equal(["a1", "s007"], result.UpdatedIds.Order());
        _boat.Sync();
        Assert.Equal(BlueHole with { Name = "The Bells", IsNamedByDiver = true, Location = "Dahab, north" }, _boat.Sites[0]);
        // 130 sites and the Blue Hole, less the one deleted.
        Assert.Equal(130, _boat.Sites.Count);
        Assert.Equal(_boat.Sites, _home.Sites);
        Assert.Empty(_boat.Waiting.Concat(_home.Waiting));
        Pause();
        _boat.Sync();
        // The sync before may still fetch something again; this one must find nothing new.
        Assert.Empty(_boat.Sync().UpdatedIds);
    }

    /// <summary>The clock stands still: everything happens within one second.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_edit_made_while_its_site_is_on_the_line_is_kept_and_sent_next(bool isFetched)
    {
        var (here, there) = (_boat, _home);
        here.Save(BlueHole);
        if (isFetched)
        {
            InStep();
            there.Save(BlueHole with { Name = "Other name", Country = "EG" });
            there.Sync();
        }

        // Holds the next resolver call, counted from those already logged. Where nothing has been
        // synced yet, that is 0 + 1 = 1.
        var held = _cloud.Faults.Hold(Resolver, _cloud.Calls.Count(call => call.StartsWith(Resolver, StringComparison.Ordinal)) + 1);
        var sync = here.BeginSync();
        _loop.PumpUntil(held.Ready);
        // The site's earlier state is already on its way. The answer must neither overwrite these
        // edits nor clear them from the waiting deltas.
        here.Save(BlueHole with { Name = "The Bells" });
        here.Save(BlueHole with { Name = "The Arch" });
        held.LetGo();
        here.End(sync);
        Assert.Equal("The Arch", here.Sites.Single().Name);
        InStep();
        // The last name saved here wins over "Other name", while the country changed only by the
        // other installation is kept.
        Assert.Equal(BlueHole with { Name = "The Arch", IsNamedByDiver = true, Country = isFetched ? "EG" : "Egypt" }, there.Sites.Single());
    }

    [Fact]
    public void A_site_deleted_while_it_is_on_the_line_stays_deleted()
    {
        _boat.Save(BlueHole);
        var held = _cloud.Faults.Hold(Resolver, 1);
        var sync = _boat.BeginSync();
        _loop.PumpUntil(held.Ready);
        // The answer to the held call must not bring the site back.
        _boat.Delete(BlueHole);
        held.LetGo();
        _boat.End(sync);
        Assert.Empty(_boat.Sites);
        InStep();
        Assert.Empty(_home.Sites);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Only_an_edit_after_its_deletion_brings_a_site_back(bool isEditedLast)
    {
        _boat.Save(BlueHole);
        InStep();
        Pause();
        // With true the order is deletion, "The Bells", ten seconds, "The Arch", and the site
        // returns under its last name. With false it is "The Bells", ten seconds, deletion, and
        // the site is gone on both sides.
        if (isEditedLast) _boat.Delete(BlueHole);
        _home.Save(BlueHole with { Name = "The Bells" });
        Pause();
        if (isEditedLast) _home.Save(BlueHole with { Name = "The Arch" });
        else _boat.Delete(BlueHole);
        InStep();
        Assert.Equal(isEditedLast ? [BlueHole with { Name = "The Arch", IsNamedByDiver = true }] : [], _boat.Sites);
    }

    /// <summary>Each call of a sync goes wrong once.</summary>
    [Fact]
    public void A_refused_or_cut_answer_costs_no_change()
    {
        string[] kinds = [CloudFaults.Cut, "500", CloudFaults.LoginPage];
        _boat.Save([.. Enumerable.Range(0, 60).Select(number => BlueHole with { UniqueId = $"s{number:00}" })]);
        InStep();
        var faults = 0;
        for (var round = 0; round < 8; round++)
        {
            Pause();
            _boat.Save([.. _boat.Sites.Select(site => site with { Name = $"Name {round}" })]);
            _home.Save([.. _home.Sites.Select(site => site with { Location = $"Place {round}" })]);
            // Home has edited this site at the same clock time, and the deletion still has to win.
            _boat.Delete(_boat.Sites[0]);
            var function = round % 2 == 0 ? Query : Resolver;
            // Even rounds hit the query and odd ones the resolver. Integer division moves the
            // fault on by one call every two rounds: rounds 0 and 1 hit the next call, rounds 6
            // and 7 the fourth.
            _cloud.Faults.Stage(function, kinds[round % 3], CallsOf(function) + 1 + (round / 2));
            foreach (var installation in new[] { _boat, _home })
            {
                if (!installation.TrySync()) faults++;
            }

            InStep();
            // Each round deletes one of the 60 sites, so 59 are left after round 0 and 52 after
            // round 7.
            Assert.Equal(59 - round, _home.Sites.Count);
            // Names come from the boat and places from home, so a single distinct pair shows that
            // no site has lost either change.
            Assert.Equal([($"Name {round}", $"Place {round}")], _home.Sites.Select(site => (site.Name, site.Location)).Distinct());
        }

        Assert.Equal(8, faults);

        // The function has run when its answer is cut, and the log has that line too.
        int CallsOf(string function) => _cloud.Calls.Count(call => call == $"{function}: answered"
            || (call.StartsWith(function + ", call", StringComparison.Ordinal) && !call.EndsWith(CloudFaults.Cut, StringComparison.Ordinal)));
    }

    /// <summary>Its last sync was later than what the backup knows.</summary>
    [Fact]
    public void A_backup_that_is_put_back_gets_what_it_has_missed()
    {
        var heard = new List<string>();
        OrreryDiveSiteStoreInterface.OnSyncItemUpdatedEvent += heard.AddRange;
        try
        {
            _boat.Save(BlueHole);
            InStep();
            // The backup knows the old name only; the rename below reaches home afterwards.
            File.Copy(_folder.File("home.db"), _folder.File("backup.db"));
            Pause();
            _boat.Save(BlueHole with { Name = "The Bells" });
            InStep();
            Pause();
            File.Copy(_folder.File("backup.db"), _folder.File("home.db"), overwrite: true);

            // Passes the present as the time of the last sync, although the restored file is
            // older. The rename must be fetched all the same.
            var result = _loop.PumpUntil(CVCOrrerySync.Sync(_folder.File("home.db"), _home.Credentials, RemoteDateTime.UtcNow.ToUnixTimeStamp()));
            // Runs what is still queued on the main loop, so that the event has been heard before
            // it is checked.
            _loop.PumpAll();
            Assert.False(result.HasError);
            Assert.Equal(_boat.Sites, _home.Sites);
            Assert.Equal([BlueHole.UniqueId], heard);
        }
        finally
        {
            // The event is static and would go on filling this list during other tests.
            OrreryDiveSiteStoreInterface.OnSyncItemUpdatedEvent -= heard.AddRange;
        }
    }

    private void Pause() => _loop.Advance(TimeSpan.FromSeconds(10));

    private void InStep()
    {
        // The boat sends, home fetches and sends its own, and the boat needs a second turn to
        // fetch that.
        foreach (var installation in new[] { _boat, _home, _boat }) installation.Sync();
        Assert.Equal(_boat.Sites, _home.Sites);
        Assert.Empty(_boat.Waiting.Concat(_home.Waiting));
    }

    private sealed class Installation(PumpedMainLoop loop, string path, AccessCredentials credentials)
    {
        private readonly SyncableDiveSiteStore _store = new(path);
        /// <summary>
        /// Time of the last sync that succeeded, and 0 before the first.
        /// </summary>
        private long _since;

        public AccessCredentials Credentials => credentials;

        /// <summary>What the syncs have told of their progress.</summary>
        public List<int> Steps { get; } = [];

        /// <summary>
        /// Sorted by id, so that two installations can be compared and Sites[0] is the same site on
        /// both.
        /// </summary>
        public IReadOnlyList<GeolocationSite> Sites => [.. loop.PumpUntil(_store.GetAllDiveSites()).OrderBy(site => site.UniqueId, StringComparer.Ordinal)];

        public IReadOnlyList<StoreDelta> Waiting
        {
            get
            {
                using var file = new DatabaseConnection(path);
                return file.Query<StoreDelta>("SELECT * FROM deltas");
            }
        }

        public void Save(params IReadOnlyCollection<GeolocationSite> sites) => loop.PumpUntil(_store.SaveDiveSites(sites));

        public void Delete(GeolocationSite site) => loop.PumpUntil(_store.DeleteDiveSite(site));

        public async Task<SyncResult> BeginSync()
        {
            using var file = new DatabaseConnection(path);
            OrrerySQL.EnsureTables(file, typeof(StoreDelta), typeof(dive_site));
            var syncer = OrreryDiveSiteStoreInterface.CreateOneShotServerSync(new(file));
            syncer.OnEvents += progress => Steps.Add(progress.CurrentProgress);
            // Awaited here rather than returned as a task, because the connection would otherwise
            // be closed while the sync still uses it.
            return await syncer.Sync<dive_site>(credentials, _since);
        }

        public SyncResult End(Task<SyncResult> sync)
        {
            var result = loop.PumpUntil(sync);
            // After a failure the old time stays, so the next sync asks again for what this one
            // may have missed.
            if (!result.HasError) _since = result.SyncedAt;
            return result;
        }

        public SyncResult Sync()
        {
            var result = End(BeginSync());
            Assert.Empty(result.PipelineMessagesWithErrors.Select(message => message.ToReportString()));
            return result;
        }

        /// <summary>Whether it has come through.</summary>
        public bool TrySync()
        {
            try
            {
                return !End(BeginSync()).HasError;
            }
            catch (InvalidOperationException)
            {
                return false;
            }
        }
    }
}
