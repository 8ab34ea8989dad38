using Corvane.Dives;
using Corvane.LogBook.Store;
using static Corvane.LogBook.DiveSites.DiveSiteDBFactory;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// The diver's dive sites: one repository for the application, which shows those of the open log book. Any thread may ask it;
/// what it has answered never changes. Whatever is read, stored and deleted takes turns.
/// </summary>
public sealed partial class DiveSiteRepository : IWantAGeolocation, IWantADiveSite, IDisposable
{
    private const int ShortestNameToSearch = 3;

    private readonly IWantAGeolocation[] _supplementalLocations;
    private readonly IWantADiveSite[] _supplementalDiveSites;

    /// <param name="supplementalLocations">Are asked for places after the diver's own sites.</param>
    /// <param name="supplementalDiveSites">Are asked for dive sites after them.</param>
    public DiveSiteRepository(IEnumerable<IWantAGeolocation>? supplementalLocations = null, IEnumerable<IWantADiveSite>? supplementalDiveSites = null)
    {
        (_supplementalLocations, _supplementalDiveSites) = ([.. supplementalLocations ?? []], [.. supplementalDiveSites ?? []]);
        OrreryDiveSiteStoreInterface.OnSyncItemUpdatedEvent += FollowSync;
    }

    /// <summary>Sites were added, changed or removed. Comes on the main thread.</summary>
    public event Action? DiveSitesUpdated;

    private KnownDiveSites Known => _open.Sites ?? KnownDiveSites.None;

    /// <summary>Follows the diver to another log book, or to none.</summary>
    public void UpdatePersistencePath(string? logBookPath)
    {
        var path = logBookPath is null ? null : GetUserDiveSiteDBPath(logBookPath);
        if (path == _open.Path)
        {
            // The log book is opened anew, as another program has replaced it.
            if (path is not null) _ = LoadUserDiveSites(path);
            return;
        }

        var hadSites = Known.All.Count > 0;
        lock (_openLock) _open = new(path, null);
        if (hadSites) TellUpdated();
        if (path is not null) _ = LoadUserDiveSites(path);
    }

    /// <summary>Reads the sites anew when another program has replaced them. To be called from time to time, and not on the main thread.</summary>
    public void FollowFile()
    {
        if (_open is not { Path: { } path, Sites: not null }) return;
        var written = File.GetLastWriteTimeUtc(path);
        // While it is being copied there, it would seem damaged.
        if (written == _lastSeen && IsWrittenElsewhere(path)) _ = LoadUserDiveSites(path);
        _lastSeen = written;
    }

    /// <summary>
    /// Ends when the sites of the open log book have been read. If it is closed before, that never happens, so pass the
    /// cancellation of its session.
    /// </summary>
    public Task WhenLoaded(CancellationToken cancellation) => _open.Loaded.Task.WaitAsync(cancellation);

    /// <summary>The diver's own sites.</summary>
    public IReadOnlyList<GeolocationSite> GetAllUserDiveSites() => Known.All;

    public GeolocationSite? GetDiveSiteWithID(string siteID)
        => Known.Find(siteID) ?? _supplementalDiveSites.Select(source => source.GetDiveSiteWithID(siteID)).FirstOrDefault(site => site is not null);

    /// <summary>The diver has deleted the site with this id here.</summary>
    internal bool WasDeleted(string siteID) => Known.WasDeleted(siteID);

    /// <inheritdoc cref="KnownDiveSites.FindLink"/>
    internal string? FindLink(MapWaypoint former, MapWaypoint moved, string? written, IReadOnlySet<string> allWritten)
        => Known.FindLink(former, moved, written, allWritten);

    /// <summary>The dive site at which a dive began, for everybody who shows it. See <see cref="KnownDiveSites.FindShown"/>.</summary>
    public GeolocationSite? GetShownSite(DiveLog dive)
    {
        if (dive.DiveLogDetails?.GetEntryPoint() is not { } entry) return null;
        return (entry.LinkRefID is { Length: > 0 } id ? GetDiveSiteWithID(id) : null) ?? Known.FindShown(entry);
    }

    /// <summary>
    /// Sites with all these words in their name, location or country. Other sources than the diver's own sites are asked only for
    /// three characters or more.
    /// </summary>
    public Task<IReadOnlyList<GeolocationSite>> GetLocationsWithName(string targetName, string languageCode) => WithSupplements(
        Known.FindByWords(targetName),
        targetName.Length < ShortestNameToSearch ? [] : _supplementalLocations,
        source => source.GetLocationsWithName(targetName, languageCode));

    /// <summary>Sites not much more than 150 metres away.</summary>
    public Task<IReadOnlyList<GeolocationSite>> GetLocationsForCoordinates(GPSCoordinates coordinates, string languageCode)
        => WithSupplements(Known.FindAround(coordinates), _supplementalLocations, source => source.GetLocationsForCoordinates(coordinates, languageCode));

    public Task<IReadOnlyList<GeolocationSite>> GetAllSitesWithinRange(GPSCoordinates minCoordinates, GPSCoordinates maxCoordinates, string languageCode)
        => WithSupplements(
            Known.All.Where(site => minCoordinates.Latitude < site.Latitude && site.Latitude < maxCoordinates.Latitude
                && (minCoordinates.Longitude < site.Longitude || minCoordinates.Longitude == -180)
                && (site.Longitude < maxCoordinates.Longitude || maxCoordinates.Longitude == 180)),
            _supplementalDiveSites,
            source => source.GetAllSitesWithinRange(minCoordinates, maxCoordinates, languageCode));

    public void Dispose()
    {
        _open = new(null, null);
        OrreryDiveSiteStoreInterface.OnSyncItemUpdatedEvent -= FollowSync;
        _turn.Dispose();
    }

    /// <summary>The diver's own sites, and then what each source adds. One that fails keeps nobody from seeing the others.</summary>
    private static async Task<IReadOnlyList<GeolocationSite>> WithSupplements<T>(
        IEnumerable<GeolocationSite> own, IEnumerable<T> sources, Func<T, Task<IReadOnlyList<GeolocationSite>>> ask)
    {
        List<GeolocationSite> sites = [.. own];
        foreach (var source in sources)
        {
            try
            {
                sites.AddRange(await ask(source));
            }
            catch (Exception ex)
            {
                LogManager.Trace($"{source?.GetType().Name} has not answered: {ex}", LogManager.LOGLEVEL.ERROR);
            }
        }

        return sites;
    }
}
