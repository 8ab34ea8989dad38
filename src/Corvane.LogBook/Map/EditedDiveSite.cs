using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>A dive site while the diver edits it. The site itself stays as it is until the edited one is stored in its place.</summary>
public sealed class EditedDiveSite(GeolocationSite site)
{
    /// <summary>A name is changed only to one that can be searched for.</summary>
    private const int ShortestName = 3;

    public string Name { get; set; } = site.Name ?? "";
    public string Location { get; set; } = site.Location ?? "";
    public string Country { get; set; } = site.Country ?? "";
    public EditedPosition Position { get; } = new(site.Latitude, site.Longitude);

    /// <summary>There is something to save, and it can be saved.</summary>
    public bool HasDataToUpdate => !site.IsReadOnly && Position.Value is not null
        && (Position.HasChanged || (Name.Length >= ShortestName && IsOther(Name, site.Name)) || IsOther(Location, site.Location) || IsOther(Country, site.Country));

    /// <summary>The site as the diver wants it.</summary>
    public GeolocationSite Result => site with
    {
        Name = Name,
        Location = Location,
        Country = Country,
        Latitude = Position.Value?.Latitude ?? site.Latitude,
        Longitude = Position.Value?.Longitude ?? site.Longitude,
    };

    private static bool IsOther(string text, string? former) => !text.Equals(former ?? "", StringComparison.OrdinalIgnoreCase);
}
