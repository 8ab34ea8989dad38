using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// Sees to it that dives find their dive sites: those that have come or changed, that a map shows, or whose entry the diver has set.
/// Dives on screen come first. Lives on the main thread.
/// </summary>
public sealed class UpsertDiveLogIntegrator : IDisposable
{
    private readonly ILocalCache _cache;
    private readonly DiveSiteRepository _diveSites;
    private readonly SelectionState _selection;
    private readonly Func<CancellationToken, IWantAGeolocation?> _makePlaceSearch;
    private DiveSiteQueue? _queue;

    /// <param name="makePlaceSearch">Makes the place search of a session, if there is one. The session's end cancels its requests.</param>
    public UpsertDiveLogIntegrator(
        ILocalCache cache, DiveSiteRepository diveSites, SelectionState selection, Func<CancellationToken, IWantAGeolocation?>? makePlaceSearch = null)
    {
        (_cache, _diveSites, _selection, _makePlaceSearch) = (cache, diveSites, selection, makePlaceSearch ?? PositionStackFramework.OfDeployment);
        cache.Invalidated += FollowDives;
        diveSites.DiveSitesUpdated += LookAgain;
        selection.OnDivesSelected += PutFirst;
    }

    public void Dispose()
    {
        _cache.Invalidated -= FollowDives;
        _diveSites.DiveSitesUpdated -= LookAgain;
        _selection.OnDivesSelected -= PutFirst;
    }

    /// <summary>Follows the diver to another account, or to none. Dives that waited in the former one are looked at when it is opened again.</summary>
    public void UpdateSession(AccountSession? session)
    {
        _queue = session is null ? null : new DiveSiteQueue(session, _cache, _diveSites, _makePlaceSearch(session.Cancellation));
        PutFirst(_selection.SelectedDives);
        _ = _queue?.AddUnlinked();
    }

    /// <summary>For the map that shows these dives. Positions that the dive computers recorded become points now; the dive sites follow.</summary>
    public DiveLogWaypointContainer Show(IReadOnlyList<DiveLog> dives)
    {
        foreach (var dive in dives) DiveLogWaypointPersistenceHelper.UpdateLoggedWaypointData(dive);
        IReadOnlyList<string> ids = [.. dives.Select(DiveLogSerialNumberUtil.GetDiveID)];
        FindDiveSites(ids);
        return new(_cache, _diveSites, ids, FindDiveSites);
    }

    /// <summary>
    /// Makes and stores a dive site where the diver wants one. It has no texts at first; those of the nearest place come later, as far
    /// as the diver has typed none. The answer is none when the site cannot be stored, or the account is closed meanwhile.
    /// </summary>
    public Task<GeolocationSite?> CreateDiveSite(GPSCoordinates position) => _queue?.CreateDiveSite(position) ?? Task.FromResult<GeolocationSite?>(null);

    private void FindDiveSites(IReadOnlyList<string> diveIds) => _queue?.Add(diveIds);

    private void PutFirst(IReadOnlyList<string> diveIds) => _queue?.PutFirst(diveIds);

    private void LookAgain() => _queue?.LookAgain();

    private void FollowDives(object? sender, InvalidateEvent e)
    {
        if (e.InvalidateAll) _ = _queue?.AddUnlinked();
        else FindDiveSites(e.Ids);
    }
}
