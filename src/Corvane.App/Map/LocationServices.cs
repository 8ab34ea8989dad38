using Corvane.LogBook.DiveSites;
using Corvane.LogBook.Store;

namespace Corvane.App.Map;

/// <summary>What the places of dives are shown and edited with.</summary>
public sealed record LocationServices(ILocalCache Cache, DiveSiteRepository DiveSites, UpsertDiveLogIntegrator Points, LocationDataSearch Search);
