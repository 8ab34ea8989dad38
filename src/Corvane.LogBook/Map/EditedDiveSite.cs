using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>A dive site while the diver edits it. The site itself stays as it is until the edited one is stored in its place.</summary>
public sealed class EditedDiveSite(GeolocationSite site)
{
    public string Name { get; set; } = site.Name ?? "";
    public string Location { get; set; } = site.Location ?? "";
    public string Country { get; set; } = site.Country ?? "";
    public EditedPosition Position { get; } = new(site.Latitude, site.Longitude);

    /// <summary>The new position; none when the diver hasn't changed it, or it isn't valid.</summary>
    private GPSCoordinates? Place => Position.HasChanged ? Position.Value : null;

    /// <summary>There is something to save, and all of it can be saved.</summary>
    public bool HasDataToUpdate => Position.Value is not null && HasUnsaved;

    /// <summary>There is something to save, even if the position isn't valid and has to be left out.</summary>
    public bool HasUnsaved => !site.IsReadOnly && (Place is not null || Result != site);

    /// <summary>The site as the diver wants it. Texts that they left alone stay as stored, even null, to keep their timestamps.</summary>
    public GeolocationSite Result => site with
    {
        Name = Choose(Name, site.Name),
        IsNamedByDiver = site.IsNamedByDiver || IsOther(Name, site.Name),
        Location = Choose(Location, site.Location),
        Country = Choose(Country, site.Country),
        Latitude = Place?.Latitude ?? site.Latitude,
        Longitude = Place?.Longitude ?? site.Longitude,
    };

    /// <summary>The same edit of a site that has changed meanwhile: what the diver has not touched follows it.</summary>
    public EditedDiveSite Follow(GeolocationSite stored)
    {
        var edited = new EditedDiveSite(stored);
        if (IsOther(Name, site.Name)) edited.Name = Name;
        if (IsOther(Location, site.Location)) edited.Location = Location;
        if (IsOther(Country, site.Country)) edited.Country = Country;
        edited.Position.TakeOver(Position);
        return edited;
    }

    private static bool IsOther(string text, string? former) => text != (former ?? "");

    private static string? Choose(string text, string? former) => IsOther(text, former) ? text : former;
}
