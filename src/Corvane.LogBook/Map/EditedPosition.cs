using System.Globalization;
using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>The two fields in which a diver edits a position. They are written alike in every language, so that they can be read back.</summary>
public sealed class EditedPosition(double latitude, double longitude)
{
    /// <summary>What the fields show before the diver changes them.</summary>
    public (string Latitude, string Longitude) Stored { get; } = (Write(latitude), Write(longitude));

    public string Latitude { get; set; } = Write(latitude);

    public string Longitude { get; set; } = Write(longitude);

    /// <summary>None while a field is no coordinate.</summary>
    public GPSCoordinates? Value => IsLatitude(Latitude, out var north) && IsLongitude(Longitude, out var east) && GeocoordinateHelperUtil.IsPosition(north, east)
        ? new GPSCoordinates(north, east)
        : null;

    /// <summary>Whether a text was changed, even if it only writes the same place in another way.</summary>
    public bool HasChanged => (Latitude, Longitude) != Stored;

    /// <summary>Goes on with what the diver has typed about this position when it was another.</summary>
    public void TakeOver(EditedPosition former)
    {
        if (former.Latitude != former.Stored.Latitude) Latitude = former.Latitude;
        if (former.Longitude != former.Stored.Longitude) Longitude = former.Longitude;
    }

    /// <summary>Key of the text that says what is wrong with the latitude; empty when it can be used.</summary>
    public string LatitudeFault => IsLatitude(Latitude, out _) ? "" : "gps/not_a_latitude";

    /// <summary>Key of the text that says what is wrong with the longitude; empty when it can be used.</summary>
    public string LongitudeFault => IsLongitude(Longitude, out _) ? "" : "gps/not_a_longitude";

    private static string Write(double coordinate) => GeocoordinateHelperUtil.ClampDoubleLength(coordinate).ToString("0.######", CultureInfo.InvariantCulture);

    private static bool IsLatitude(string text, out double value)
        => GeocoordinateHelperUtil.TryConvertCoordinateString(text, out value) && GeocoordinateHelperUtil.ClampLatitude(value) == value;

    private static bool IsLongitude(string text, out double value)
        => GeocoordinateHelperUtil.TryConvertCoordinateString(text, out value) && GeocoordinateHelperUtil.ClampLongitude(value) == value;
}
