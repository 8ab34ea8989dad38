using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;

namespace Corvane.App.Map;

/// <summary>The services that all views of a dive's place work with.</summary>
public sealed record LocationServices(ILocalCache Cache, DiveSiteRepository DiveSites, UpsertDiveLogIntegrator Points, LocationDataSearch Search);
