namespace Corvane.Dives.Tests;

public class GeoHasherTests
{
    [Theory]
    [InlineData(57.64911, 10.40744, "u4pruydqqvj")]
    [InlineData(0, 0, "7")]
    [InlineData(90, 180, "zzzzzzz")]
    [InlineData(-90, -180, "0000000")]
    public void A_place_has_the_name_that_everybody_gives_it(double latitude, double longitude, string geohash)
    {
        Assert.Equal(geohash, GeoHasher.Encode(latitude, longitude, geohash.Length));
        var (min, max) = (GeoHasher.GetBoundingBox(geohash), GeoHasher.Decode(geohash));
        Assert.InRange(latitude, min.MinLat, min.MaxLat);
        Assert.InRange(longitude, min.MinLon, min.MaxLon);
        Assert.InRange(max.Longitude, min.MinLon, min.MaxLon);
    }

    [Theory]
    [InlineData(90.0000001, 0, "latitude")]
    [InlineData(100, 200, "latitude")]
    [InlineData(-90, -180.5, "longitude")]
    public void What_is_not_on_earth_is_refused(double latitude, double longitude, string fault)
        => Assert.Equal(fault, Assert.Throws<ArgumentOutOfRangeException>(() => GeoHasher.Encode(latitude, longitude, 7)).ParamName);

    [Fact]
    public void The_cells_around_a_place_join_at_the_ends_of_the_map()
    {
        Assert.Equal(["u4pruyf", "u4pruyc", "u4pruyg", "u4pruye", "u4pruy6", "u4pruy3", "u4pruy7", "u4pruy9"], GeoHasher.GetNeighbors("u4pruyd"));
        var fiji = GeoHasher.Encode(-16.8, -179.9999, 7);
        Assert.Equal(GeoHasher.Encode(-16.8, 179.9999, 7), GeoHasher.West(fiji));
        Assert.Equal(fiji, GeoHasher.East(GeoHasher.West(fiji)));
        Assert.Equal(GeoHasher.Encode(-89.9999, 10, 7), GeoHasher.North(GeoHasher.Encode(89.9999, 10, 7)));
        Assert.Equal(GeoHasher.GetNeighbors(fiji), GeoHasher.CreateNeighbors(fiji).Values);
    }

    [Theory]
    [InlineData("")]
    [InlineData("u4pruydqqvj8u")]
    public void What_is_no_geohash_has_no_cells_around_it(string text) => Assert.Throws<ArgumentException>(() => GeoHasher.GetNeighbors(text));
}
