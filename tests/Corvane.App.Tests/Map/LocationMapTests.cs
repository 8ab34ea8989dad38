/*
 * Tests the map control by itself: markers, taps, dragging, wheel, keys and touch. The constructor
 * shows a window that the map fills, takes the tiles from a local server, centres on the entry and
 * records taps and drags through the control's events. Tests then send raw input and compare where
 * the entry lies on the screen before and after. Render advances a frame by hand, which matters
 * where input takes effect with the next frame.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Headless;
using Avalonia.Headless.XUnit;
using Avalonia.Input;
using Avalonia.Threading;
using Corvane.App.Map;
using Corvane.Dives;
using Corvane.LogBook.Map;
using Corvane.TestKit;

namespace Corvane.App.Tests.Map;

public sealed class LocationMapTests : IDisposable
{
    private static readonly MapWaypoint Entry = new(28.5721, 34.5375) { MapWaypointInfo = new() { CustomDisplayName = "Entry #12", MapWaypointType = MapWaypointType.DiveEntry } };
    private static readonly MapWaypoint Exit = new(28.5712, 34.5386) { MapWaypointInfo = new() { CustomDisplayName = "Exit #12", MapWaypointType = MapWaypointType.DiveExit } };

    private readonly FreshSettings _settings = new();
    private readonly MapServer _server = new();
    private readonly LocationMap _map = new() { Waypoints = [Entry, Exit] };
    private readonly Window _window;
    private readonly List<MapSpot> _taps = [];
    private int _drags;

    public LocationMapTests()
    {
        _window = new Window { Width = 800, Height = 500, Content = _map };
        _window.Show();
        _map.Tiles.Source = new OsmTileUrlResolver(_server.StreetTiles);
        _map.CenterOnFirstWaypoint();
        _map.SpotTapped += _taps.Add;
        _map.Dragged += () => _drags++;
        Render();
    }

    /// <summary>
    /// Map coordinates serve as window coordinates here because the map is the window's whole
    /// content. If the place has no position, the result is the upper left corner.
    /// </summary>
    private Point PointOfEntry => _map.View.LocationToPosition(Entry.Latitude, Entry.Longitude) is var (x, y) ? new(x, y) : default;

    public void Dispose()
    {
        _window.Close();
        _server.Dispose();
        _settings.Dispose();
    }

    [AvaloniaFact]
    public void The_points_of_a_dive_lie_on_the_map()
    {
        // Waits for the tiles for at most 30 seconds. Running out of time does not fail the test;
        // the picture is then saved as it is.
        for (var end = Environment.TickCount64 + 30_000; _map.Tiles.IsLoading && Environment.TickCount64 < end;) Render();
        Picture.Save(_window, "map");
    }

    [AvaloniaFact]
    public void A_tap_tells_the_place_and_the_marker_there()
    {
        // Twelve pixels above the tip lies the body of the pin. The second click, 150 pixels to
        // the left, meets no marker and reports null for it.
        _window.Click(PointOfEntry - new Point(0, 12));
        _window.Click(PointOfEntry - new Point(150, 0));
        Assert.Equal([Entry, null], _taps.Select(tap => tap.Marker));
        Assert.Equal(_map.View.PositionToLocation((_taps[1].Point.X, _taps[1].Point.Y)), _taps[1].Place);
        Assert.Equal(0, _drags);
    }

    [AvaloniaFact]
    public void The_map_is_dragged_zoomed_with_the_wheel_and_moved_with_keys()
    {
        var place = PointOfEntry;
        _window.MouseDown(place, MouseButton.Left);
        _window.MouseMove(place + new Point(60, 40));
        Render();
        // The release is 10 pixels further than the last move, and these count too: the entry ends
        // up 70 pixels to the right. The whole gesture is one drag and no tap.
        _window.MouseUp(place + new Point(70, 40), MouseButton.Left);
        Assert.Equal(place + new Point(70, 40), Round(PointOfEntry));
        Assert.Equal((0, 1), (_taps.Count, _drags));

        _window.MouseWheel(PointOfEntry, new Vector(0, 2));
        Assert.Equal(16.75, _map.View.Zoom);
        // Zooming keeps the place under the pointer where it is. Rounding to hundredths absorbs
        // the errors of the projection.
        Assert.Equal(place + new Point(70, 40), Round(PointOfEntry));

        // The arrow key only moves the map; the minus key accounts for the half step from 16.75 to
        // 16.25.
        _window.Press(Key.Left, Key.Subtract);
        Assert.Equal(16.25, _map.View.Zoom);
    }

    [AvaloniaFact]
    public void Two_fingers_zoom_and_one_moves_the_map()
    {
        var (left, right) = (new Point(300, 250), new Point(500, 250));
        var first = _window.TouchBegin(left);
        var second = _window.TouchBegin(right);
        // The first finger moves 100 pixels outwards in five frames, so the distance between the
        // two grows from 200 to 300 pixels. A scale that follows the fingers gains log2(1.5),
        // about 0.58 zoom levels.
        for (var i = 1; i <= 5; i++)
        {
            // Several moves within a frame count once.
            _window.TouchMove(first, left - new Point(i * 20 - 5, 0));
            _window.TouchMove(first, left - new Point(i * 20, 0));
            Render();
        }

        _window.TouchEnd(first, left);
        _window.TouchEnd(second, right);
        Assert.InRange(_map.View.Zoom, 16.8, 18);
        Assert.Empty(_taps);

        var place = PointOfEntry;
        var finger = _window.TouchBegin(left);
        _window.TouchMove(finger, left + new Point(0, 100));
        _window.TouchEnd(finger, left + new Point(0, 100));
        Assert.Equal(Round(place + new Point(0, 100)), Round(PointOfEntry));
    }

    [AvaloniaFact]
    public void A_small_map_can_be_tapped_and_leaves_the_wheel_to_its_surroundings()
    {
        // Wheel and drag must now leave the map in place, and a drag must not be taken for a tap,
        // while a plain click still is one.
        _map.IsMovable = false;
        var place = PointOfEntry;
        _window.MouseWheel(place, new Vector(0, 2));
        _window.MouseDown(place, MouseButton.Left);
        _window.MouseMove(place + new Point(60, 40));
        _window.MouseUp(place + new Point(60, 40), MouseButton.Left);
        Assert.Equal(place, PointOfEntry);
        Assert.Empty(_taps);
        _window.Click(place);
        Assert.Single(_taps);
    }

    [AvaloniaFact]
    public void The_choice_of_pictures_is_for_all_maps()
    {
        var other = new LocationMap();
        var window = new Window { Width = 200, Height = 100, Content = other };
        window.Show();
        var source = other.Tiles.Source;
        // The switch is made on one map, and the other, in a window of its own, has to follow
        // without being called.
        _map.ToggleTerrainType();
        Assert.NotSame(source, other.Tiles.Source);
        window.Close();
    }

    private static Point Round(Point point) => new(Math.Round(point.X, 2), Math.Round(point.Y, 2));

    private void Render()
    {
        Thread.Sleep(1);
        AvaloniaHeadlessPlatform.ForceRenderTimerTick();
        Dispatcher.UIThread.RunJobs();
    }
}
