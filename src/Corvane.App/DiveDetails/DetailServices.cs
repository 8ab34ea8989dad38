using Corvane.App.Map;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;

namespace Corvane.App.DiveDetails;

/// <summary>The services that all parts of the dive details work with.</summary>
public sealed record DetailServices(ILocalCache Cache, SelectionState Selection, Suggestions Suggestions, LocationServices Location);
