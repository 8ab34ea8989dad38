using Corvane.App.DiveDetails;
using Corvane.App.Map;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;

namespace Corvane.App.Tests.DiveDetails;

/// <summary>What the detail panels need, over any cache and without a file of dive sites.</summary>
internal sealed class DetailServicesInMemory : IDisposable
{
    private readonly DiveSiteRepository _diveSites = new();
    private readonly UpsertDiveLogIntegrator _points;

    public DetailServicesInMemory(ILocalCache cache, SelectionState selection)
    {
        _points = new(cache, _diveSites, selection, _ => null);
        Services = new(cache, selection, new Suggestions(cache), new LocationServices(cache, _diveSites, _points, new LocationDataSearch(null, _diveSites)));
    }

    public DetailServices Services { get; }

    public void Dispose()
    {
        _points.Dispose();
        _diveSites.Dispose();
    }
}
