using Corvane.Dives;

namespace Corvane.LogBook.Map;

/// <summary>
/// What a map shows: its middle, its zoom and its size. Also turns places on earth into points on the map, and back.
/// Points count in pixels from the upper left corner of the map.
/// </summary>
/// <remarks>At a whole zoom a tile is 256 pixels wide. Up to the next one it grows evenly.</remarks>
public sealed class CVMapController
{
    private const double WidthOfTile = 256;

    // The middle of the map stays away from the poles, towards which the map is stretched without end.
    private const double LatitudeRange = 80;
    private const double ZoomStep = 0.5;

    /// <summary>The middle, the zoom or the size of the map has changed.</summary>
    public event Action? Changed;

    public double Latitude { get; private set; } = 49.372369;
    public double Longitude { get; private set; } = -123.291491;
    public double Zoom { get; private set; } = MapZoomHelper.DefaultZoom;
    public double Width { get; private set; }
    public double Height { get; private set; }

    public GPSCoordinates Location => new(Latitude, Longitude);

    public double ActualTileSize => GetTileSize(Zoom);

    /// <summary>The zoom of the tiles that are shown.</summary>
    private int IntZoom => (int)Zoom;

    public void SetSize(double width, double height) => Show(Longitude, Latitude, Zoom, width, height);

    public void GoTo(GPSCoordinates place) => GoTo(place.Longitude, place.Latitude);

    public void SetZoom(double zoom) => Show(Longitude, Latitude, zoom, Width, Height);

    public void ResetZoom() => SetZoom(MapZoomHelper.DefaultZoom);

    /// <summary>Zooms in or out by half a level.</summary>
    public void ZoomTheMap(bool zoomIn) => SetZoom(Zoom + (zoomIn ? ZoomStep : -ZoomStep));

    /// <summary>Zooms in for a ratio above 1 and out for one below. The place at the given point stays where it is.</summary>
    /// <param name="ratio">By how much two fingers have moved apart, for example.</param>
    public void ScaleTheMap(double ratio, (double X, double Y) around)
    {
        var zoom = Math.Clamp(Zoom + ratio - 1, MapZoomHelper.MinZoom, MapZoomHelper.MaxZoom);
        if (!double.IsFinite(zoom)) return;
        var (longitude, latitude) = GetPlace(around);
        var place = LocationHelper.WorldToTilePos(longitude, latitude, (int)zoom);
        var size = GetTileSize(zoom);
        var middle = LocationHelper.TileToWorldPos(place.X - (around.X - Width / 2) / size, place.Y - (around.Y - Height / 2) / size, (int)zoom);
        Show(middle.Longitude, middle.Latitude, zoom, Width, Height);
    }

    /// <summary>Moves the map along with the pointer that drags it.</summary>
    public void PanTheMap(double right, double down)
    {
        var (longitude, latitude) = GetPlace((Width / 2 - right, Height / 2 - down));
        GoTo(longitude, latitude);
    }

    /// <summary>Zooms in as far as this distance still fits between the upper and the lower edge.</summary>
    public void ZoomForBoundingDistance(double meters) => SetZoom(MapZoomHelper.ForDistance(meters, Height));

    /// <summary>The place at a point.</summary>
    public GPSCoordinates PositionToLocation((double X, double Y) point)
    {
        var (longitude, latitude) = GetPlace(point);
        return new(latitude, longitude);
    }

    /// <summary>
    /// The point of a place, by the shorter way round the earth; it may be outside the map. None for coordinates that don't exist
    /// on earth, which may well be stored.
    /// </summary>
    public (double X, double Y)? LocationToPosition(double latitude, double longitude)
    {
        if (!(Math.Abs(latitude) <= 90 && Math.Abs(longitude) <= 180)) return null;
        var middle = LocationHelper.WorldToTilePos(Longitude, Latitude, IntZoom);
        var place = LocationHelper.WorldToTilePos(longitude, latitude, IntZoom);
        var east = Math.IEEERemainder(place.X - middle.X, double.Exp2(IntZoom));
        return (Width / 2 + east * ActualTileSize, Height / 2 + (place.Y - middle.Y) * ActualTileSize);
    }

    /// <summary>The south-western and north-eastern corner of what the map shows. Across longitude 180 these are two areas.</summary>
    /// <param name="margin">How many pixels around the map are included.</param>
    public IReadOnlyList<(GPSCoordinates Min, GPSCoordinates Max)> GetCoordinateRanges(double margin = 0)
    {
        var min = PositionToLocation((-margin, Height + margin));
        var max = PositionToLocation((Width + margin, -margin));
        if (Width + 2 * margin >= double.Exp2(IntZoom) * ActualTileSize) return [(new(min.Latitude, -180), new(max.Latitude, 180))];
        return min.Longitude < max.Longitude ? [(min, max)] : [(min, new(max.Latitude, 180)), (new(min.Latitude, -180), max)];
    }

    /// <summary>The tiles that fill the map, those in the middle first.</summary>
    public IReadOnlyList<CVTileBuildParams> GetTiles()
    {
        var (tiles, size) = (1 << IntZoom, ActualTileSize);
        var middle = LocationHelper.WorldToTilePos(Longitude, Latitude, IntZoom);
        var (left, top) = (middle.X - Width / 2 / size, middle.Y - Height / 2 / size);
        var (column, row) = ((int)Math.Floor(left), (int)Math.Max(0, Math.Floor(top)));
        var columns = (int)Math.Ceiling(left + Width / size) - column;
        var rows = (int)Math.Min(tiles, Math.Ceiling(top + Height / size)) - row;
        return
        [
            .. MathHelper.GetSpiralFromCenter(column, row, columns, rows)
                .Select(cell => new CVTileBuildParams(new(IntZoom, cell.X & (tiles - 1), cell.Y), (cell.X - left) * size, (cell.Y - top) * size, size)),
        ];
    }

    private static double GetTileSize(double zoom) => (zoom - (int)zoom + 1) * WidthOfTile;

    private void GoTo(double longitude, double latitude) => Show(longitude, latitude, Zoom, Width, Height);

    private (double Longitude, double Latitude) GetPlace((double X, double Y) point)
    {
        var middle = LocationHelper.WorldToTilePos(Longitude, Latitude, IntZoom);
        return LocationHelper.TileToWorldPos(
            middle.X + (point.X - Width / 2) / ActualTileSize, middle.Y + (point.Y - Height / 2) / ActualTileSize, IntZoom);
    }

    private void Show(double longitude, double latitude, double zoom, double width, double height)
    {
        var former = (Longitude, Latitude, Zoom, Width, Height);
        (Longitude, Latitude) = (LocationHelper.Wrap(longitude), Math.Clamp(latitude, -LatitudeRange, LatitudeRange));
        (Zoom, Width, Height) = (Math.Clamp(zoom, MapZoomHelper.MinZoom, MapZoomHelper.MaxZoom), width, height);
        if (former != (Longitude, Latitude, Zoom, Width, Height)) Changed.Raise();
    }
}
