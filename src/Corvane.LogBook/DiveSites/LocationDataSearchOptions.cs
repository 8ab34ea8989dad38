namespace Corvane.LogBook.DiveSites;

/// <summary>Where a <see cref="LocationDataSearch"/> looks.</summary>
public sealed record LocationDataSearchOptions
{
    /// <summary>The language for the names of places, where there is a choice.</summary>
    public string LanguageCode { get; init; } = "en";

    /// <summary>Asks the public place search.</summary>
    public bool Geocoding { get; init; } = true;

    /// <summary>Looks through the diver's own dive sites.</summary>
    public bool DiveSites { get; init; } = true;
}
