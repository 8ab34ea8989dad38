namespace Corvane.LogBook.Uddf;

/// <summary>A dive site on its way into a UDDF file or out of one.</summary>
/// <param name="Id">The id under which it is stored, and by which the entry point of a dive names it.</param>
internal sealed record UddfSite(string Id, string Name, double Latitude, double Longitude)
{
    /// <summary>The town, for example.</summary>
    public string Location { get; init; } = "";

    public string Region { get; init; } = "";

    public string Country { get; init; } = "";
}
