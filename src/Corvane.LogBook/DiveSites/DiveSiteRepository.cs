using Corvane.Dives;
using Corvane.LogBook.Store;
using Corvane.LogBook.Uddf;
using Microsoft.Data.Sqlite;
using static Corvane.LogBook.DiveSites.DiveSiteDBFactory;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// The diver's dive sites: one repository for the application, which shows those of the open log book. Any thread may ask it;
/// what it has answered never changes.
/// </summary>
public sealed class DiveSiteRepository : IDisposable
{
    private readonly SemaphoreSlim _turn = new(1, 1);
    private readonly Lock _openLock = new();
    private volatile OpenSites _open = new(null, null);

    public DiveSiteRepository() => DataService.KeepDiveSites = KeepArrived;

    /// <summary>There are other sites, or they say something else. Comes on the main thread.</summary>
    public event Action? DiveSitesUpdated;

    /// <summary>Follows the diver to another log book, or to none.</summary>
    public void UpdatePersistencePath(string? logBookPath)
    {
        var path = logBookPath is null ? null : GetUserDiveSiteDBPath(logBookPath);
        if (path == _open.Path) return;
        var hadSites = _open.Sites is { Count: > 0 };
        lock (_openLock) _open = new(path, null);
        if (hadSites) TellUpdated();
        if (path is not null) _ = Load(path);
    }

    public GeolocationSite? GetDiveSiteWithID(string siteID) => _open.Sites?.GetValueOrDefault(siteID);

    /// <summary>The name of the dive site at which a dive began, with its place; none when the diver has no such site.</summary>
    public string? GetNameFor(DiveLog dive)
    {
        var site = MapWaypointSerializer.GetEntrySiteId(dive.DiveLogDetails) is { } id ? GetDiveSiteWithID(id) : null;
        return site is not null && GeolocationSiteUtil.GetAssembledNameAndLoc(site) is { Length: > 0 } name ? name : null;
    }

    /// <summary>Stores a site in the open log book. One with the same id gives way.</summary>
    public Task InsertOrUpdateDiveSite(GeolocationSite site)
        => Save(_open.Path ?? throw new InvalidOperationException("No log book is open."), _ => [site]);

    public void Dispose()
    {
        DataService.KeepDiveSites = null;
        _turn.Dispose();
    }

    /// <summary>The sites of a log book, whether it is open or not.</summary>
    internal async Task<IReadOnlyCollection<GeolocationSite>> GetDiveSites(string logBookPath)
        => (await Save(GetUserDiveSiteDBPath(logBookPath), _ => [])).Values;

    /// <summary>Takes in the sites that a log book does not have yet, whether it is open or not. The others stay as the diver has them.</summary>
    internal Task ImportDiveSites(string logBookPath, IEnumerable<GeolocationSite> sites) => Save(
        GetUserDiveSiteDBPath(logBookPath),
        known => [.. sites.DistinctBy(site => site.UniqueId).Where(site => !known.ContainsKey(site.UniqueId))]);

    private static async Task<Dictionary<string, GeolocationSite>> Read(string path)
    {
        IReadOnlyList<GeolocationSite> sites = [];
        try
        {
            sites = await CreateUserDiveSiteDB(path).GetAllDiveSites();
        }
        catch (SqliteException ex) when (ex.IsDamage())
        {
            LogManager.Trace($"{path} is damaged and set aside: {ex.Message}", LogManager.LOGLEVEL.ERROR);
            File.Move(path, path + ".damaged", overwrite: true);
            File.Delete(path + "-journal");
            MachinePorts.Toasts.Show(LocalizeHelper.Get("gps/sites_damaged"), ToastKind.Error);
        }

        return sites.ToDictionary(site => site.UniqueId);
    }

    private Task KeepArrived(string logBookPath, IReadOnlyCollection<UddfSite> sites) => ImportDiveSites(logBookPath, sites.Select(DiveSiteMapper.FromUddf));

    /// <summary>When it fails, the next who needs all sites reads them.</summary>
    private async Task Load(string path)
    {
        try
        {
            await Save(path, _ => []);
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive sites cannot be read: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }

    /// <summary>Who reads and who saves take turns. Answers the sites as they are then, by their ids.</summary>
    /// <param name="choose">Gets the sites that are there, and answers those to store.</param>
    private async Task<Dictionary<string, GeolocationSite>> Save(string path, Func<Dictionary<string, GeolocationSite>, GeolocationSite[]> choose)
    {
        await _turn.WaitAsync();
        try
        {
            var open = _open;
            var sites = (open.Path == path ? open.Sites : null) ?? await Read(path);
            if (choose(sites) is { Length: > 0 } changed)
            {
                await CreateUserDiveSiteDB(path).SaveDiveSites(changed);
                sites = new(sites);
                foreach (var site in changed) sites[site.UniqueId] = site;
            }

            Show(path, sites);
            return sites;
        }
        finally
        {
            _turn.Release();
        }
    }

    private void Show(string path, Dictionary<string, GeolocationSite> sites)
    {
        lock (_openLock)
        {
            if (_open.Path != path || _open.Sites == sites) return;
            _open = new(path, sites);
        }

        if (sites.Count > 0) TellUpdated();
    }

    private void TellUpdated() => EventProcessor.instance.QueueEvent(() => DiveSitesUpdated.Raise());

    /// <param name="Path">Of their file; none while no log book is open.</param>
    /// <param name="Sites">By their ids; none until they have been read.</param>
    private sealed record OpenSites(string? Path, Dictionary<string, GeolocationSite>? Sites);
}
