/*
 * Checks the arithmetic of the map: places to pixels and back, tiles, zooms, distances and the
 * scale line. The constructor gives each test a controller of 1280 by 720 pixels, so the middle is
 * (640, 360); a test of the map then sets zoom or place and compares what the controller derives
 * from them. The helpers for longitudes, distances and the grid of cells are called directly,
 * without the map.
 */
using System.Globalization;
using Corvane.Dives;
using Corvane.LogBook.Map;

namespace Corvane.LogBook.Tests.Map;

public class CVMapControllerTests
{
    private static readonly GPSCoordinates Taveuni = new(-16.85, 179.97);

    private readonly CVMapController _map = new();

    public CVMapControllerTests() => _map.SetSize(1280, 720);

    [Theory]
    [InlineData(5, -16.85, 179.97)]
    [InlineData(6.5, 28.5721, 34.5375)]
    [InlineData(17, 79.9, -179.99)]
    [InlineData(19.5, -33.8688, 151.2093)]
    public void A_place_and_its_point_belong_together(double zoom, double latitude, double longitude)
    {
        _map.SetZoom(zoom);
        _map.GoTo(new(latitude, longitude));
        Assert.Equal((640, 360), Round(_map.LocationToPosition(latitude, longitude)));
        var corner = _map.PositionToLocation((3, 717));
        Assert.Equal((3, 717), Round(_map.LocationToPosition(corner.Latitude, corner.Longitude)));
    }

    [Fact]
    public void A_tile_is_256_pixels_wide_at_a_whole_zoom_and_grows_evenly_up_to_the_next()
    {
        // Growth is linear: 12.5 gives 256 * 1.5 = 384. At 13 the next level of tiles takes over
        // at 256.
        Assert.Equal([256, 384, 256], new[] { 12, 12.5, 13 }.Select(zoom =>
        {
            _map.SetZoom(zoom);
            return _map.ActualTileSize;
        }));
    }

    [Fact]
    public void The_world_joins_at_longitude_180()
    {
        _map.SetZoom(5);
        _map.GoTo(Taveuni);
        // Two tiles of 32 are 22.5 degrees.
        Assert.Equal(640 + 512, _map.LocationToPosition(-16.85, 179.97 + 22.5 - 360)!.Value.X, 3);
        // The sort key turns columns 30, 31, 0 and 1 into 0, 1, 2 and 3, the order in which they
        // stand across the seam.
        Assert.Equal([30, 31, 0, 1], _map.GetTiles().Select(place => place.Tile.Column).Distinct().Order().Where(column => column is < 2 or > 29).OrderBy(column => (column + 2) % 32));
        // The map is 5 tiles wide, 11.25 degrees each, so it reaches 28.125 degrees to either side
        // and is split in two at 180.
        Assert.Equal([(179.97 - 28.125, 180), (-180, 179.97 + 28.125 - 360)], _map.GetCoordinateRanges().Select(range => (Math.Round(range.Min.Longitude, 3), Math.Round(range.Max.Longitude, 3))));

        // 100 pixels are 100 / 256 * 11.25 = 4.395 degrees eastward, and 184.365 - 360 gives
        // -175.635.
        _map.PanTheMap(-100, 0);
        Assert.Equal(-175.635, _map.Longitude, 3);
    }

    [Fact]
    public void The_tiles_fill_the_map_those_in_the_middle_first()
    {
        _map.SetZoom(16.25);
        var tiles = _map.GetTiles();
        Assert.Equal(tiles.Count, tiles.Select(place => place.Tile).Distinct().Count());
        // A tile is 256 * 1.25 = 320 pixels wide here, and the first one's corner must lie less
        // than that from the middle in both directions.
        Assert.True(tiles[0] is { X: > 320 and < 960, Y: > 40 and < 680 });
        Assert.All(tiles, place => Assert.True(place.X < 1280 && place.Y < 720 && place.X + place.Size > 0 && place.Y + place.Size > 0));
        // Every point has its tile.
        for (var x = 5; x < 1280; x += 15)
        {
            for (var y = 5; y < 720; y += 15)
                Assert.Contains(tiles, place => x >= place.X && x < place.X + place.Size && y >= place.Y && y < place.Y + place.Size);
        }
    }

    [Fact]
    public void A_place_off_the_earth_is_nowhere_on_the_map()
    {
        Assert.Null(_map.LocationToPosition(95, 10));
        Assert.Null(_map.LocationToPosition(double.NaN, 10));
        Assert.InRange(_map.LocationToPosition(90, -123)!.Value.Y, double.NegativeInfinity, -10_000);
    }

    /// <summary>
    /// The result lies above -180 and goes up to 180, so -180 itself turns into 180.
    /// </summary>
    [Theory]
    [InlineData(540, 180)]
    [InlineData(-180, 180)]
    [InlineData(181, -179)]
    public void Longitudes_go_round(double longitude, double same) => Assert.Equal(same, LocationHelper.Wrap(longitude));

    [Fact]
    public void Short_distances_go_round_too()
    {
        // The pairs hold the longitude first, unlike GPSCoordinates. The short way across 180 is
        // 0.02 degrees, about 2,226 metres.
        Assert.Equal(111319.9 * 0.02, LocationHelper.GetDistanceInMeters((179.99, 0), (-179.99, 0)), 1);
        Assert.Equal(111132.9, LocationHelper.GetDistanceInMeters((10, 59.5), (10, 60.5)), 1);
    }

    [Fact]
    public void The_map_keeps_away_from_the_poles_and_between_its_zooms()
    {
        _map.GoTo(new(85, 10));
        Assert.Equal(80, _map.Latitude);
        _map.SetZoom(19.3);
        _map.ZoomTheMap(zoomIn: true);
        Assert.Equal(19.5, _map.Zoom);
        _map.SetZoom(5.2);
        _map.ZoomTheMap(zoomIn: false);
        Assert.Equal(5, _map.Zoom);
    }

    [Fact]
    public void Zooming_leaves_the_place_below_the_pointer()
    {
        _map.SetZoom(12.9);
        var place = _map.PositionToLocation((1100, 90));
        for (var i = 0; i < 9; i++) _map.ScaleTheMap(1.25, (1100, 90));
        // A factor of 1.25 adds a quarter of a zoom, so nine steps make 12.9 + 2.25.
        Assert.Equal(15.15, _map.Zoom, 6);
        Assert.Equal((1100, 90), Round(_map.LocationToPosition(place.Latitude, place.Longitude)));
    }

    [Theory]
    [InlineData(1024, 300, 19)]
    [InlineData(1024, 400, 18)]
    [InlineData(1024, 1529, 16)]
    [InlineData(512, 300, 18)]
    [InlineData(1024, 7_000_000, 5)]
    public void A_distance_fits_into_the_height_of_the_map(double height, double meters, double zoom)
    {
        // A whole zoom more halves what a pixel covers: 300 metres fit at 19 into 1024 pixels, but
        // only at 18 into 512. The longest distance ends at the lowest zoom, 5.
        _map.SetSize(500, height);
        _map.SetZoom(10);
        _map.ZoomForBoundingDistance(meters);
        Assert.Equal(zoom, _map.Zoom);
    }

    [Fact]
    public void The_scale_is_a_round_distance()
    {
        _map.GoTo(new(0, 10));
        _map.SetZoom(10);
        // 153 metres to a pixel.
        var line = MapScaleLine.Of(_map, 100);
        // 10 kilometres take 65.4 pixels; 20 would take 130.8 and exceed the 100 allowed.
        Assert.Equal(10, line.Kilometres, 9);
        Assert.Equal(65.4, line.Width, 0.1);
    }

    [Fact]
    public void The_grid_is_filled_ring_by_ring()
    {
        Assert.Equal(
            [(0, 0), (0, -1), (0, 1), (1, -1), (1, 1), (-1, -1), (-1, 1), (-1, 0), (1, 0), (0, -2)], MathHelper.GetSpiralFromCenter(-2, -2, 5, 5).Take(10));
        var cells = MathHelper.GetSpiralFromCenter(0, 0, 4, 2).ToList();
        // The middle of a 4 by 2 grid from (0, 0) is (4 / 2, 2 / 2). Rings that run past the short
        // side must not lose or repeat a cell.
        Assert.Equal((2, 1), cells[0]);
        Assert.Equal(8, cells.Distinct().Count());
        Assert.Equal(8, cells.Count);
    }

    [Fact]
    public async Task A_tile_is_found_again_in_every_language() => await Task.Run(() =>
    {
        // Swedish writes a comma in decimals, which must not get into the key. Set inside
        // Task.Run, the culture doesn't flow back to the caller.
        CultureInfo.CurrentCulture = CultureInfo.GetCultureInfo("sv-SE");
        // At level 2 the world has 4 by 4 tiles: column 1 begins at -180 + 90 = -90, and row 3 at
        // latitude -66.51.
        Assert.Equal("OSM_tile_2_-66.51325988769531_-90", new MapTile(2, 1, 3).GetTileKey("OSM"));
    });

    private static (double X, double Y) Round((double X, double Y)? point) => (Math.Round(point!.Value.X), Math.Round(point.Value.Y));
}
