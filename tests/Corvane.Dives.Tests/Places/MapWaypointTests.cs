namespace Corvane.Dives.Tests;

public class MapWaypointTests
{
    [Fact]
    public void A_point_is_written_within_its_ranges_and_with_three_members()
        => Assert.Equal(
            """{"Latitude":45.123457,"Longitude":180.0,"LinkRefID":"abc"}""",
            MapWaypointSerializer.ConvertMapWaypointToString(new(45.1234567, 200, "abc")));

    [Theory]
    [InlineData("""{"Latitude":95,"Name":"Reef"}""", 95.0)]
    [InlineData("Reef", null)]
    [InlineData("null", null)]
    [InlineData("", null)]
    public void A_text_that_is_no_point_reads_as_none(string text, double? latitude)
    {
        var point = MapWaypointSerializer.ConvertStringToMapWaypoint(text);
        Assert.Equal(latitude, point?.Latitude);
        Assert.Equal(latitude is null ? null : "", point?.LinkRefID);
    }

    /// <summary>Halves go to the even neighbour.</summary>
    [Theory]
    [InlineData(91, -181, 90, -180)]
    [InlineData(12.3456785, 0.0000025, 12.345678, 0.000002)]
    [InlineData(12, double.NaN, 0, 0)]
    public void Coordinates_stay_on_earth_and_have_six_decimals(double latitude, double longitude, double keptLatitude, double keptLongitude)
    {
        var place = new GPSCoordinates(latitude, longitude);
        Assert.Equal((keptLatitude, keptLongitude), (place.Latitude, place.Longitude));
    }
}
