/*
 * Builds a real map window once, then times painting it along a fixed route of zooms and pans.
 * Create first walks the route untimed, letting tiles load and noting for each frame which tiles
 * and pin positions were on screen. Work walks it again and times each render on its own, while
 * Floor replays the noted frames on a plain Skia surface. Both halves depend on Move taking the
 * same route each time, and TellLongestStep empties the list of step times between rounds.
 */
using System.Diagnostics;
using Avalonia;
using Avalonia.Controls;
using Avalonia.Media.Imaging;
using Avalonia.Threading;
using Corvane.App.Map;
using Corvane.Dives;
using Corvane.LogBook.Map;
using Corvane.TestKit;
using SkiaSharp;
using CorvaneProgram = Corvane.App.Start.Program;

namespace Corvane.Benchmarks;

/// <summary>
/// Steps of moving and zooming a map with its tiles in memory and 5,000 markers in view, beside painting the same tiles and
/// as many pins with nothing but the drawing library.
/// </summary>
internal static class MapFrameMeasure
{
    private const int Width = 1280;
    private const int Height = 720;
    private const int Frames = 40;
    private const int Markers = 5_000;
    private static readonly GPSCoordinates Place = new(28.5721, 34.5375);

    public static Measure Create()
    {
        Preferences.Open(null);
        LogManager.Sink = (_, _) => { };
        // Avalonia is set up without a running main loop, so queued window work proceeds only when
        // RunJobs is called.
        CorvaneProgram.BuildAvaloniaApp().SetupWithoutStarting();
        MachinePorts.MainLoop = new App.Start.WindowMainLoop();
        var server = new MapServer();
        // The returned delegates still use the map after Create ends, so the tile server must live
        // until the process does.
        AppDomain.CurrentDomain.ProcessExit += (_, _) => server.Dispose();

        var map = new LocationMap();
        var window = new Window { Width = Width, Height = Height, Content = map };
        window.Show();
        map.Tiles.Source = new OsmTileUrlResolver(server.StreetTiles);
        map.Waypoints = CreateMarkers();
        Dispatcher.UIThread.RunJobs();
        var screen = new RenderTargetBitmap(new PixelSize(Width, Height));
        var steps = new List<TimeSpan>();
        var painted = new List<(IReadOnlyList<MapTilePart> Tiles, SKPoint[] Pins)>();
        Move(map.View, () =>
        {
            // Paints at least once per frame and then until no tile is loading, so that the list
            // noted below is that of a finished frame.
            do
            {
                Dispatcher.UIThread.RunJobs();
                screen.Render(map);
            }
            while (map.Tiles.IsLoading);
            painted.Add((map.Tiles.DisplayTiles(map.View.GetTiles()), [.. map.Waypoints.Select(FindPoint)]));
        });

        var bare = SKSurface.Create(new SKImageInfo(Width, Height));
        var pin = DrawPin();
        return new($"map-frame: {Frames} frames", Work, Floor, CleanUp: TellLongestStep);

        // A pin stands with the middle of its lower edge on the location, hence half the width to
        // the left and the full height up, rounded to whole pixels. The pattern fails on a null
        // position, which ends the preparation with an exception.
        SKPoint FindPoint(MapWaypoint waypoint) => map.View.LocationToPosition(waypoint.Latitude, waypoint.Longitude) is var (x, y)
            ? new((float)Math.Round(x - PlacedMarker.Width / 2), (float)Math.Round(y - PlacedMarker.Height))
            : throw new InvalidOperationException("A marker is not on the map.");

        void Work() => Move(map.View, () =>
        {
            var start = Stopwatch.GetTimestamp();
            screen.Render(map);
            steps.Add(Stopwatch.GetElapsedTime(start));
        });

        void Floor()
        {
            foreach (var (tiles, pins) in painted)
            {
                foreach (var tile in tiles)
                    bare.Canvas.DrawImage(tile.Picture.Image, SKRect.Create((float)tile.X, (float)tile.Y, (float)tile.Size, (float)tile.Size), new SKSamplingOptions(SKFilterMode.Linear));
                foreach (var point in pins) bare.Canvas.DrawImage(pin, point);
            }
        }

        void TellLongestStep()
        {
            Console.WriteLine(FormattableString.Invariant($"  longest of {steps.Count} steps {steps.Max().TotalMilliseconds:0.0} ms"));
            // Each round adds 40 steps; without clearing, the maximum would span earlier rounds
            // too.
            steps.Clear();
        }
    }

    private static void Move(CVMapController map, Action draw)
    {
        // Resetting zoom and centre makes each walk start alike, wherever the last one ended.
        map.SetZoom(16);
        map.GoTo(Place);
        for (var frame = 0; frame < Frames; frame++)
        {
            // Frames 0, 4, 8 and so on zoom about the point (700, 400), five times in and five
            // times out; the other 30 pan. The sideways pans cancel out, 15 by -9 and 15 by 9,
            // while the 5 downwards is the same in both halves.
            if (frame % 4 == 0) map.ScaleTheMap(frame < Frames / 2 ? 1.06 : 0.94, (700, 400));
            else map.PanTheMap(frame < Frames / 2 ? -9 : 9, 5);
            draw();
        }
    }

    private static MapWaypoint[] CreateMarkers()
    {
        // The fixed seed puts the markers in the same spots in each process, within 0.003 degrees
        // of latitude and 0.007 of longitude of the centre.
        var random = new Random(1);
        return
        [
            .. Enumerable.Range(0, Markers).Select(i => new MapWaypoint(Place.Latitude + (random.NextDouble() - 0.5) * 0.006, Place.Longitude + (random.NextDouble() - 0.5) * 0.014)
            {
                MapWaypointInfo = new() { MapWaypointType = (MapWaypointType)(i % 4) },
            }),
        ];
    }

    /// <summary>
    /// The snapshot is an image of its own, so it stays usable after the surface is disposed.
    /// </summary>
    private static SKImage DrawPin()
    {
        using var surface = SKSurface.Create(new SKImageInfo((int)PlacedMarker.Width, (int)PlacedMarker.Height));
        using var paint = new SKPaint { Color = SKColors.Orange, IsAntialias = true };
        surface.Canvas.DrawOval(SKRect.Create(surface.Canvas.DeviceClipBounds.Width, surface.Canvas.DeviceClipBounds.Height), paint);
        return surface.Snapshot();
    }
}
