using Corvane.Dives;

namespace Corvane.LogBook.DiveSites;

/// <summary>Where dive sites are kept. It may be asked from any thread and does its work on others.</summary>
internal interface IStoreDiveSites
{
    Task<IReadOnlyList<GeolocationSite>> GetAllDiveSites();

    /// <summary>Stores all of them or none. One with the id of a stored site takes its place.</summary>
    Task SaveDiveSites(IReadOnlyCollection<GeolocationSite> sites);

    Task DeleteDiveSite(GeolocationSite site);

    Task ClearAll();
}
