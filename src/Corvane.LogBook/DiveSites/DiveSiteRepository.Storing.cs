using Corvane.Dives;
using Corvane.LogBook.Uddf;
using Microsoft.Data.Sqlite;
using static Corvane.LogBook.DiveSites.DiveSiteDBFactory;

namespace Corvane.LogBook.DiveSites;

// Reading and storing the sites.
public sealed partial class DiveSiteRepository
{
    private static readonly TimeSpan TimeToNextTry = TimeSpan.FromSeconds(5);

    private readonly SemaphoreSlim _turn = new(1, 1);
    private readonly Lock _openLock = new();
    private volatile OpenSites _open = new(null, null);

    /// <summary>When the file was last written to, as <see cref="FollowFile"/> has found it the last time.</summary>
    private DateTime _lastSeen;

    /// <summary>
    /// Stores a site in the place of the one with the same id. Answers whether it is stored; when it is not, the former one stays
    /// and the diver has been told.
    /// </summary>
    /// <param name="logBookPath">The site's log book, for work during which the diver may open another; otherwise the open one.</param>
    public Task<bool> InsertOrUpdateDiveSite(GeolocationSite site, string? logBookPath = null)
        => Change(site, logBookPath, "gps/site_not_saved", path => Save(path, _ => [site]));

    /// <summary>Fills in the texts that a site lacks. One that was deleted meanwhile stays deleted.</summary>
    internal Task<bool> CompleteDiveSite(GeolocationSite found, string logBookPath) => Change(found, logBookPath, "gps/site_not_saved", path => Save(
        path,
        known => known.Find(found.UniqueId) is not { } site ? [] :
        [
            site with
            {
                Name = Choose(site.Name, found.Name),
                Location = Choose(site.Location, found.Location),
                Region = Choose(site.Region, found.Region),
                Country = Choose(site.Country, found.Country),
                CountryCode = Choose(site.CountryCode, found.CountryCode),
            },
        ]));

    /// <summary>Deletes the site with this id. Answers whether it is gone; when it is not, the diver has been told.</summary>
    /// <param name="logBookPath">The site's log book, for work during which the diver may open another; otherwise the open one.</param>
    public Task<bool> RemoveDiveSite(GeolocationSite site, string? logBookPath = null)
        => Change(site, logBookPath, "gps/site_not_deleted", path => TakeTurn(path, async known =>
        {
            await OrreryDiveSiteStoreInterface.CreateDiveSiteStore(path).DeleteDiveSite(site);
            return known.Without(site.UniqueId, isDeleted: true);
        }));

    /// <summary>Takes back a site that was made for dives which are gone. If they come back, so may the site.</summary>
    internal Task<bool> WithdrawDiveSite(GeolocationSite site, string logBookPath) => Change(site, logBookPath, "gps/site_not_deleted", path => TakeTurn(path, async known =>
    {
        await OrreryDiveSiteStoreInterface.CreateDiveSiteStore(path).WithdrawDiveSite(site);
        return known.Without(site.UniqueId, isDeleted: false);
    }));

    /// <summary>The sites of a log book, whether it is open or not.</summary>
    internal async Task<IReadOnlyList<GeolocationSite>> GetDiveSites(string logBookPath)
        => (await TakeTurn(GetUserDiveSiteDBPath(logBookPath), Task.FromResult)).All;

    /// <summary>
    /// Takes in the sites that a log book does not have yet, whether it is open or not. The others stay as they are there, but for
    /// names that the place search has found: they give way to the diver's own.
    /// </summary>
    /// <param name="areNamedByDiver">The sites come from a file that doesn't tell names which were found from those that the diver has given.</param>
    internal Task ImportDiveSites(string logBookPath, IEnumerable<GeolocationSite> sites, bool areNamedByDiver = false) => Save(
        GetUserDiveSiteDBPath(logBookPath),
        known =>
        [
            .. from site in sites.DistinctBy(site => site.UniqueId)
               let own = known.Find(site.UniqueId)
               where own is null || (!own.IsNamedByDiver && (site.IsNamedByDiver || areNamedByDiver) && !string.IsNullOrWhiteSpace(site.Name) && site.Name != own.Name)
               select own is null ? site : own with { Name = site.Name, IsNamedByDiver = true },
        ]);

    private static string? Choose(string? own, string? found) => string.IsNullOrWhiteSpace(own) ? found : own;

    private static async Task<KnownDiveSites> Read(string path)
    {
        var store = OrreryDiveSiteStoreInterface.CreateDiveSiteStore(path);
        return new(await store.GetAllDiveSites(), await store.GetDeletedIds());
    }

    private static async Task SetAside(string path, KnownDiveSites known, SqliteException damage)
    {
        LogManager.Trace($"{path} is damaged and set aside: {damage.Message}", LogManager.LOGLEVEL.ERROR);
        await DamagedDiveSites.Replace(path, known.All);
        MachinePorts.Toasts.Show(LocalizeHelper.Get("gps/sites_damaged"), ToastKind.Error);
    }

    /// <summary>
    /// Reads the sites anew; the former ones are shown until then. The file may be busy for a while, so it is tried again as long
    /// as its log book is open.
    /// </summary>
    private async Task LoadUserDiveSites(string path)
    {
        while (_open.Path == path)
        {
            try
            {
                await TakeTurn(path, Task.FromResult, readAnew: true);
                return;
            }
            catch (Exception ex)
            {
                LogManager.Trace($"The dive sites cannot be read: {ex}", LogManager.LOGLEVEL.ERROR);
                await Task.Delay(TimeToNextTry, MachinePorts.Clock);
            }
        }
    }

    private void FollowSync(IReadOnlyList<string> changedIds)
    {
        if (_open.Path is { } path) _ = LoadUserDiveSites(path);
    }

    /// <summary>For <see cref="DataService.KeepDiveSites"/>.</summary>
    internal Task KeepArrived(string logBookPath, IReadOnlyCollection<UddfSite> sites) => ImportDiveSites(logBookPath, sites.Select(DiveSiteMapper.FromUddf), areNamedByDiver: true);

    private async Task<bool> Change(GeolocationSite site, string? logBookPath, string failure, Func<string, Task> change)
    {
        if (site.IsReadOnly) return false;
        try
        {
            await change(logBookPath is not null ? GetUserDiveSiteDBPath(logBookPath) : _open.Path ?? throw new InvalidOperationException("No log book is open."));
            return true;
        }
        catch (Exception ex)
        {
            LogManager.Trace($"A dive site stays as it was: {ex}", LogManager.LOGLEVEL.ERROR);
            MachinePorts.Toasts.Show(LocalizeHelper.Get(failure), ToastKind.Error);
            return false;
        }
    }

    /// <param name="choose">Gets the sites that are there, and answers those to store.</param>
    private Task<KnownDiveSites> Save(string path, Func<KnownDiveSites, GeolocationSite[]> choose) => TakeTurn(path, async known =>
    {
        if (choose(known) is not { Length: > 0 } changed) return known;
        var sites = known.With(changed);
        // If the file has been deleted meanwhile, all of its sites are written again from memory.
        await OrreryDiveSiteStoreInterface.CreateDiveSiteStore(path).SaveDiveSites(File.Exists(path) ? changed : sites.All);
        return sites;
    });

    /// <summary>Turns come in the order of the calls, and the work is done on other threads. Answers the sites as they are after the change.</summary>
    /// <param name="change">Gets the sites before the change, and answers those after it.</param>
    private Task<KnownDiveSites> TakeTurn(string path, Func<KnownDiveSites, Task<KnownDiveSites>> change, bool readAnew = false)
    {
        var turn = _turn.WaitAsync();
        return Task.Run(async () =>
        {
            await turn;
            var known = _open is { Sites: { } shown } open && open.Path == path ? shown : null;
            try
            {
                return await Do(readAnew || IsWrittenElsewhere(path) ? null : known);
            }
            catch (SqliteException ex) when (ex.IsDamage())
            {
                await SetAside(path, known ?? KnownDiveSites.None, ex);
                return await Do(null);
            }
            finally
            {
                _turn.Release();
            }
        });

        async Task<KnownDiveSites> Do(KnownDiveSites? known)
        {
            var sites = await change(known ?? await Read(path));
            Show(path, sites);
            return sites;
        }
    }

    /// <summary>Whether there may be other sites in the file than those that are shown.</summary>
    private bool IsWrittenElsewhere(string path) => File.Exists(path) && File.GetLastWriteTimeUtc(path) != _open.Written;

    private void Show(string path, KnownDiveSites sites)
    {
        OpenSites former;
        lock (_openLock)
        {
            former = _open;
            if (former.Path != path) return;
            _open = former with { Sites = sites, Written = File.GetLastWriteTimeUtc(path) };
            if (former.Sites == sites) return;
        }

        former.Loaded.TrySetResult();
        if (sites.All.Count > 0 || former.Sites is { All.Count: > 0 }) TellUpdated();
    }

    private void TellUpdated() => EventProcessor.instance.QueueEvent(() => DiveSitesUpdated.Raise());

    /// <param name="Path">The file of the sites; none while no log book is open.</param>
    /// <param name="Sites">None until they have been read.</param>
    private sealed record OpenSites(string? Path, KnownDiveSites? Sites)
    {
        /// <summary>When the file was written to last, as far as these sites tell.</summary>
        public DateTime Written { get; init; }

        /// <summary>Ends when the sites have been read.</summary>
        public TaskCompletionSource Loaded { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);
    }
}
