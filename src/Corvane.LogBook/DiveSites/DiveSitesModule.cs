using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSites;

/// <summary>The dive sites of the open log book. Its dives find theirs, and lists and panels show them.</summary>
public sealed class DiveSitesModule : IDisposable
{
    private readonly ProfileController _profileController;
    private readonly BrowsingModule _browsing;

    /// <param name="makePlaceSearch">See <see cref="UpsertDiveLogIntegrator"/>.</param>
    internal DiveSitesModule(
        ProfileController profileController,
        ILocalCache localCache,
        DataService dives,
        BrowsingModule browsing,
        Func<CancellationToken, IWantAGeolocation?>? makePlaceSearch = null)
    {
        (_profileController, _browsing) = (profileController, browsing);
        var seeds = new CVIDiveSites(DiveSiteDBFactory.GetLocationDataPath());
        Repository = new([seeds], [seeds]);
        Repository.DiveSitesUpdated += browsing.Rows.FollowDiveSites;
        Repository.DiveSitesUpdated += browsing.Panels.FollowDiveSites;
        Repository.DiveSitesUpdated += FindAgain;
        Points = new(localCache, Repository, browsing.Selection, makePlaceSearch);
        dives.KeepDiveSites = Repository.KeepArrived;
        DivePlace.FindSite = Repository.GetShownSite;
        profileController.SessionChanged += Follow;
    }

    public DiveSiteRepository Repository { get; }

    /// <summary>Where dives began and ended.</summary>
    public UpsertDiveLogIntegrator Points { get; }

    /// <summary>The ids of the sites with this name, for the search among the dives.</summary>
    public async Task<IReadOnlyList<string>> FindIds(string name) => [.. (await Repository.GetLocationsWithName(name, "en")).Select(site => site.UniqueId)];

    public void Dispose()
    {
        _profileController.SessionChanged -= Follow;
        Repository.DiveSitesUpdated -= _browsing.Rows.FollowDiveSites;
        Repository.DiveSitesUpdated -= _browsing.Panels.FollowDiveSites;
        Repository.DiveSitesUpdated -= FindAgain;
        DivePlace.FindSite = _ => null;
        Points.Dispose();
        Repository.Dispose();
    }

    private void FindAgain() => _ = _browsing.Selection.FindAgain();

    private void Follow(AccountSession? session)
    {
        Repository.UpdatePersistencePath(session?.DatabasePath);
        Points.UpdateSession(session);
    }
}
