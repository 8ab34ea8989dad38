using Avalonia;
using Corvane.App.Widgets;
using Corvane.Dives;
using Corvane.LogBook.Map;
using SkiaSharp;

namespace Corvane.App.Map;

/// <summary>The map at one moment: its tiles, and above them the markers.</summary>
/// <param name="tiles">From the back to the front.</param>
/// <param name="markers">From the front to the back.</param>
/// <param name="highlighted">The marker to draw with a ring and above the others, if any.</param>
internal sealed class MapPicture(Rect bounds, IReadOnlyList<MapTilePart> tiles, IReadOnlyList<PlacedMarker> markers, MapWaypoint? highlighted = null)
    : PixelPicture(bounds)
{
    private static readonly SKSamplingOptions Smooth = new(SKFilterMode.Linear);

    /// <summary>For tiles that are drawn much smaller than they are.</summary>
    private static readonly SKSamplingOptions Shrunk = new(SKFilterMode.Linear, SKMipmapMode.Linear);

    private readonly TilePicture[] _held = [.. tiles.Select(tile => tile.Picture.Hold())];

    public override void Dispose()
    {
        foreach (var tile in _held) tile.Release();
    }

    protected override void Draw(SKCanvas canvas, float scale)
    {
        foreach (var (picture, part, x, y, size) in tiles)
        {
            var place = new SKRect(Pixel(x), Pixel(y), Pixel(x + size), Pixel(y + size));
            var sampling = part.Width > 1.5 * place.Width ? Shrunk : Smooth;
            if (part.Size == picture.Image.Info.Rect.Size) canvas.DrawImage(picture.Image, place, sampling);
            else canvas.DrawImage(picture.Image, part, place, sampling);
        }

        var sprites = WaypointSpriteUtil.For(scale);
        for (var i = markers.Count - 1; i >= 0; i--) sprites.Draw(canvas, markers[i], isHighlighted: false);
        if (highlighted is null) return;
        foreach (var marker in markers.Where(marker => marker.Waypoint == highlighted).Take(1)) sprites.Draw(canvas, marker, isHighlighted: true);

        float Pixel(double point) => (float)Math.Round(point * scale);
    }
}
