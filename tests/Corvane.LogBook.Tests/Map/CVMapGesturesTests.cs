using Corvane.LogBook.Map;

namespace Corvane.LogBook.Tests.Map;

public class CVMapGesturesTests
{
    private readonly CVMapController _map = new();
    private readonly CVMapGestures _fingers;
    private readonly (double Latitude, double Longitude) _place;

    public CVMapGesturesTests()
    {
        _map.SetSize(800, 600);
        _map.SetZoom(12);
        _place = (_map.Latitude, _map.Longitude);
        _fingers = new(_map);
    }

    private (double X, double Y) Moved => _map.LocationToPosition(_place.Latitude, _place.Longitude) is var (x, y) ? (Math.Round(x - 400, 6), Math.Round(y - 300, 6)) : default;

    [Fact]
    public void The_map_follows_a_finger_that_moves_more_than_five_pixels()
    {
        _fingers.Process([(100, 100)]);
        _fingers.Process([(105, 100)]);
        Assert.Equal((0, 0), Moved);
        _fingers.Process([(106, 100)]);
        Assert.Equal((6, 0), Moved);
        _fingers.Process([(50, 250)]);
        Assert.Equal((-50, 150), Moved);
    }

    [Fact]
    public void Two_fingers_zoom_once_they_have_spread_by_a_tenth()
    {
        _fingers.Process([(100, 100), (300, 100)]);
        _fingers.Process([(100, 100), (319, 100)]);
        _fingers.Process([(100, 100), (321, 100)]);
        Assert.Equal(12, _map.Zoom);
        _fingers.Process([(100, 100), (321 + 22.1, 100)]);
        Assert.Equal(12 + 1.1 * 1.1 - 1, _map.Zoom, 6);
        _fingers.Process([(100, 100), (321 + 22.1, 100)]);
        Assert.Equal(12 + 1.1 * 1.1 - 1, _map.Zoom, 6);
    }

    [Fact]
    public void When_one_of_two_fingers_is_lifted_the_other_does_nothing()
    {
        _fingers.Process([(100, 100), (300, 100)]);
        _fingers.Process([(100, 100)]);
        _fingers.Process([(200, 200)]);
        Assert.Equal((0, 0), Moved);
        _fingers.Process([]);
        _fingers.Process([(100, 100)]);
        _fingers.Process([(200, 200)]);
        Assert.Equal((100, 100), Moved);
    }

    [Fact]
    public void Fingers_that_meet_leave_the_zoom_a_number()
    {
        _fingers.Process([(100, 100), (100, 100)]);
        _fingers.Process([(100, 100), (200, 100)]);
        _fingers.Process([]);
        _fingers.Process([(100, 100), (200, 100)]);
        _fingers.Process([(100, 100), (100, 100)]);
        _fingers.Process([(100, 100), (200, 100)]);
        Assert.Equal(12, _map.Zoom);
    }
}
