using System.Diagnostics;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSites;

/// <summary>
/// The dives of an open account that are to find their dive sites. One after the other they are linked to the site nearby, and
/// when there is none, to a new one that the place search names. Lives on the main thread.
/// </summary>
/// <param name="session">Its end ends the work, and forgets the dives that wait.</param>
/// <param name="places">None where there is no place search.</param>
internal sealed class DiveSiteQueue(AccountSession session, ILocalCache cache, DiveSiteRepository diveSites, IWantAGeolocation? places)
{
    /// <summary>How long dives are linked at a stretch, before the window may draw again.</summary>
    private static readonly TimeSpan LongestTurn = TimeSpan.FromMilliseconds(5);

    /// <summary>How long the place search is left alone after it gave no answer.</summary>
    private static readonly TimeSpan Pause = TimeSpan.FromMinutes(5);

    /// <summary>Sites whose hashes share so many letters lie within about a kilometre.</summary>
    private const int HashLengthOfSearch = 6;

    private readonly WaypointDiveSiteGenerator _generator = new(diveSites, places);

    /// <summary>Where the place search knows nothing, by geohash: it is not asked again for each dive there.</summary>
    private readonly HashSet<string> _nowhere = [];

    /// <summary>The sites that were made for dives, by their ids.</summary>
    private readonly Dictionary<string, GeolocationSite> _made = [];

    private readonly WaitingDives _waiting = new();

    /// <summary>Dives with no known site nearby, which wait for the place search.</summary>
    private readonly WaitingDives _atNewPlaces = new();

    private bool _isWorking;
    private bool _isSearchPaused;

    private bool IsWaiting => _waiting.Count > 0 || (!_isSearchPaused && _atNewPlaces.Count > 0);

    /// <summary>Dives that are gone may be among them: sites that were made for these go, too.</summary>
    public void Add(IEnumerable<string> diveIds)
    {
        foreach (var id in diveIds) _waiting.Add(id);
        Work();
    }

    /// <summary>Adds older dives that have no dive site, as there was no network perhaps, or an unused recorded position.</summary>
    public Task AddUnlinked() => InSession(async end =>
    {
        await diveSites.WhenLoaded(end);
        Add(await Task.Run(() => cache.GetDiveLogList(LacksSite).Select(DiveLogSerialNumberUtil.GetDiveID).ToList(), end));
    });

    public void PutFirst(IReadOnlyList<string> diveIds)
    {
        _waiting.PutFirst(diveIds);
        _atNewPlaces.PutFirst(diveIds);
    }

    /// <summary>The dive sites have changed: one may now be near a dive that waits for the paused place search.</summary>
    public void LookAgain()
    {
        if (!_isSearchPaused) return;
        while (_atNewPlaces.TakeFirst() is { } id) _waiting.Add(id);
        Work();
    }

    /// <inheritdoc cref="UpsertDiveLogIntegrator.CreateDiveSite"/>
    public async Task<GeolocationSite?> CreateDiveSite(GPSCoordinates position)
    {
        GeolocationSite? made = null;
        await InSession(async _ =>
        {
            var site = WaypointDiveSiteGenerator.ConvertGeoSiteToDiveSite(position, new());
            if (await diveSites.InsertOrUpdateDiveSite(site, session.DatabasePath)) made = site;
        });
        if (made is not null && !_isSearchPaused) _ = InSession(end => Name(made, end));
        return made;
    }

    private static bool IsLinked(MapWaypoint entry) => !string.IsNullOrEmpty(entry.LinkRefID);

    /// <summary>
    /// The entry of a dive, if it lacks a dive site. One that has stayed on another installation is lacking,
    /// too, where no other is nearby. One that the diver has deleted here is not.
    /// </summary>
    private MapWaypoint? FindEntryWithoutSite(DiveLog dive)
        => DiveLogWaypointUtils.GetEntryWaypoint(dive) is { } entry
            && (!IsLinked(entry) || (!diveSites.WasDeleted(entry.LinkRefID!) && diveSites.GetShownSite(dive) is null))
            ? entry
            : null;

    private bool LacksSite(DiveLog dive)
        => FindEntryWithoutSite(dive) is not null || DiveLogWaypointUtils.GnssEntryNeedsUpdating(dive) || DiveLogWaypointUtils.GnssExitNeedsUpdating(dive);

    private async Task Name(GeolocationSite site, CancellationToken end)
    {
        try
        {
            var found = await _generator.NameDiveSite(site.Position);
            end.ThrowIfCancellationRequested();
            if (found is not null) await diveSites.CompleteDiveSite(found with { UniqueId = site.UniqueId }, session.DatabasePath);
        }
        catch (Exception ex) when (!end.IsCancellationRequested)
        {
            LogManager.Trace($"A new dive site gets no name: {ex.Message}", LogManager.LOGLEVEL.WARNING);
        }
    }

    private void Work()
    {
        if (_isWorking || !IsWaiting) return;
        _isWorking = true;
        _ = InSession(LinkWaiting);
    }

    private async Task LinkWaiting(CancellationToken end)
    {
        try
        {
            await diveSites.WhenLoaded(end);
            while (IsWaiting)
            {
                for (var turn = Stopwatch.StartNew(); await LinkNext(end);)
                {
                    if (turn.Elapsed < LongestTurn) continue;
                    await MachinePorts.MainLoop.EndOfFrame();
                    turn.Restart();
                }

                // Dives that come meanwhile wait, or they could be linked to a site that goes.
                await RemoveUnusedSites(end);
            }
        }
        finally
        {
            _isWorking = false;
        }
    }

    /// <summary>
    /// A site that was made for a dive, and not by the diver, goes when no dive shows it any more. One that the diver has edited is
    /// theirs, and so are all that were there before.
    /// </summary>
    private async Task RemoveUnusedSites(CancellationToken end)
    {
        // During a load, and after one that has failed, it only seems that there are no dives.
        if (_made.Count == 0 || cache.GetDiveLogList() is not { Count: > 0 } dives) return;
        var made = _made.Values.ToList();
        var shown = await Task.Run(() => dives.Select(dive => diveSites.GetShownSite(dive)?.UniqueId).ToHashSet(), end);
        foreach (var site in made.Where(site => !shown.Contains(site.UniqueId) && _made.Remove(site.UniqueId)))
        {
            if (diveSites.GetDiveSiteWithID(site.UniqueId) == site) await diveSites.WithdrawDiveSite(site, session.DatabasePath);
        }
    }

    /// <summary>Links one dive to its site. Those near known sites come first, as they don't need the place search.</summary>
    /// <returns>Whether there was a dive.</returns>
    private async Task<bool> LinkNext(CancellationToken end)
    {
        end.ThrowIfCancellationRequested();
        var next = _waiting.TakeFirst();
        var mayAsk = next is null && !_isSearchPaused;
        if (mayAsk) next = _atNewPlaces.TakeFirst();
        if (next is null) return false;
        try
        {
            await Link(next, mayAsk, end);
        }
        catch (Exception ex) when (!end.IsCancellationRequested)
        {
            LogManager.Trace($"The dive {next} finds no dive site: {ex}", LogManager.LOGLEVEL.ERROR);
        }

        return true;
    }

    private async Task Link(string diveId, bool mayAsk, CancellationToken end)
    {
        if (cache.GetDiveLog(diveId) is not { } dive) return;
        DiveLogWaypointPersistenceHelper.UpdateLoggedWaypointData(dive);
        if (FindEntryWithoutSite(dive) is not { } entry) return;
        var site = await _generator.FindDiveSite(entry.Position);
        if (site is null && mayAsk) site = await MakeDiveSite(diveId, entry, end);
        else if (site is null && places is not null) _atNewPlaces.Add(diveId);
        if (site is not null && !IsLinked(entry) && IsStillAt(diveId, entry)) DiveLogWaypointPersistenceHelper.Link(cache.GetDiveLog(diveId)!, entry, site);
    }

    /// <summary>None when there is no place around, or no answer; in that case the dive goes on waiting.</summary>
    private async Task<GeolocationSite?> MakeDiveSite(string diveId, MapWaypoint entry, CancellationToken end)
    {
        var area = GeoHasher.Encode(entry.Latitude, entry.Longitude, HashLengthOfSearch);
        if (_nowhere.Contains(area)) return null;
        try
        {
            var site = await _generator.NameDiveSiteBeside(entry.Position);
            end.ThrowIfCancellationRequested();
            if (site is null) _nowhere.Add(area);
            if (site is null || !IsStillAt(diveId, entry)) return null;
            // Under this id other dives name it, too, and the diver's own name may still come with it.
            if (IsLinked(entry)) site = site with { UniqueId = entry.LinkRefID! };
            if (!await diveSites.InsertOrUpdateDiveSite(site, session.DatabasePath)) throw new IOException("The new dive site is not stored.");
            end.ThrowIfCancellationRequested();
            _made[site.UniqueId] = site;
            return site;
        }
        catch (Exception ex) when (!end.IsCancellationRequested)
        {
            LogManager.Trace($"The search for new dive sites pauses: {ex.Message}", LogManager.LOGLEVEL.WARNING);
            _atNewPlaces.Add(diveId);
            _ = PauseSearch();
            return null;
        }
    }

    /// <summary>The diver may have moved or deleted the point meanwhile, which then is looked at anew.</summary>
    private bool IsStillAt(string diveId, MapWaypoint entry)
    {
        if (cache.GetDiveLog(diveId) is { } dive && FindEntryWithoutSite(dive) == entry) return true;
        _waiting.Add(diveId);
        return false;
    }

    private Task PauseSearch() => InSession(async end =>
    {
        _isSearchPaused = true;
        await MachinePorts.MainLoop.Delay(Pause, end);
        _isSearchPaused = false;
        Work();
    });

    private async Task InSession(Func<CancellationToken, Task> work)
    {
        try
        {
            await session.Run(work);
        }
        catch (OperationCanceledException) when (session.Cancellation.IsCancellationRequested)
        {
        }
        catch (Exception ex)
        {
            LogManager.Trace($"Looking for dive sites has failed: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }
}
