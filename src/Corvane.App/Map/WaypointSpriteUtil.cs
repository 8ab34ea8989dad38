/*
 * Draws placed markers on a Skia canvas from ready images. For returns the set of images for a
 * scale, and Draw picks from it, making each image on first use. DrawPin and DrawRing supply only
 * colours and strokes, while DrawSprite makes the surface and the outline that both share. Only
 * the set for the latest scale is remembered, so a change of scale starts with an empty one.
 */
using Corvane.Dives;
using Corvane.LogBook.Map;
using SkiaSharp;

namespace Corvane.App.Map;

/// <summary>The pins that mark places on the map, drawn once for each scale. Can be used from any thread.</summary>
/// <param name="scale">Pixels per unit of the window.</param>
internal sealed class WaypointSpriteUtil(float scale)
{
    private const float Head = 11;
    private const float WidthOfLine = 1.5f;
    private const float WidthOfRing = 3;

    private static readonly SKColor Outline = new(0xFF202020);
    private static readonly SKColor DiverFlag = new(0xFFD3222A);
    private static readonly SKColor GuestFlag = new(0xFF1F5C85);
    private static WaypointSpriteUtil _latest = new(1);

    /// <summary>
    /// Indexed by the value of the type, with one more slot at the end for dive sites that are
    /// read-only.
    /// </summary>
    private readonly SKImage?[] _pins = new SKImage?[Enum.GetValues<MapWaypointType>().Length + 1];
    private SKImage? _ring;

    public static WaypointSpriteUtil For(float scale)
    {
        // Read once, so the set that is compared is also the one returned, even if another thread
        // replaces the field in between.
        var sprites = _latest;
        return sprites.Scale == scale ? sprites : _latest = new(scale);
    }

    private float Scale => scale;

    public static SKColor GetColourForWaypoint(MapWaypointType waypointType) => waypointType switch
    {
        MapWaypointType.DiveEntry => new(0xFF2FCA25),
        MapWaypointType.DiveExit => new(0xFFCC7E28),
        MapWaypointType.Custom => new(0xFFFFEB04),
        MapWaypointType.DiveSite => SKColors.White,
        _ => SKColors.Black,
    };

    /// <summary>Draws the pin with its tip at the point.</summary>
    public void Draw(SKCanvas canvas, PlacedMarker marker, bool isHighlighted)
    {
        // The ring goes first, so that the pin covers the inner half of its stroke.
        if (isHighlighted) DrawAt(_ring ??= DrawRing());
        var (type, site) = (marker.Waypoint.MapWaypointInfo.MapWaypointType, marker.Waypoint.MapWaypointInfo.SiteInfo);
        var isReadOnly = type == MapWaypointType.DiveSite && site is { IsReadOnly: true };
        DrawAt(_pins[isReadOnly ? ^1 : (int)type] ??= DrawPin(type, isReadOnly));

        // Centres the sprite half a marker's height above the point. The ring's margin is equal on
        // all sides, so ring and pin share this centre. Rounding to whole pixels keeps the image
        // from being blurred.
        void DrawAt(SKImage sprite) => canvas.DrawImage(
            sprite, MathF.Round((float)marker.X * scale - sprite.Width / 2f), MathF.Round((float)(marker.Y - PlacedMarker.Height / 2) * scale - sprite.Height / 2f));
    }

    /// <summary>
    /// A dive site has a flag: a red one if the diver can't change the site, otherwise a blue one. Other points have a dot.
    /// </summary>
    private SKImage DrawPin(MapWaypointType type, bool isReadOnly) => DrawSprite(margin: 0, (canvas, shape, paint) =>
    {
        paint.Color = GetColourForWaypoint(type);
        canvas.DrawPath(shape, paint);
        (paint.Color, paint.Style, paint.StrokeWidth) = (Outline, SKPaintStyle.Stroke, WidthOfLine);
        canvas.DrawPath(shape, paint);
        paint.Style = SKPaintStyle.Fill;
        if (type != MapWaypointType.DiveSite)
        {
            canvas.DrawCircle(0, 0, 4, paint);
            return;
        }

        var cloth = new SKRect(-7, -5, 7, 5);
        paint.Color = isReadOnly ? DiverFlag : GuestFlag;
        canvas.DrawRect(cloth, paint);
        // Without the clip, the ends of the thick diagonal would stick out at the corners of the
        // cloth.
        canvas.ClipRect(cloth);
        (paint.Color, paint.Style, paint.StrokeWidth) = (SKColors.White, SKPaintStyle.Stroke, 3);
        canvas.DrawLine(cloth.Left, cloth.Top, cloth.Right, cloth.Bottom, paint);
    });

    /// <summary>
    /// A stroke lies half on each side of the outline, so twice the ring's width leaves 3 units
    /// outside it, just what the margin holds.
    /// </summary>
    private SKImage DrawRing() => DrawSprite(margin: WidthOfRing, (canvas, shape, paint) =>
    {
        (paint.Color, paint.Style, paint.StrokeWidth) = (SKColors.White, SKPaintStyle.Stroke, 2 * WidthOfRing);
        canvas.DrawPath(shape, paint);
    });

    /// <param name="margin">The room left around the pin.</param>
    /// <param name="draw">Gets the outline of the pin, around the middle of its head.</param>
    private SKImage DrawSprite(float margin, Action<SKCanvas, SKPath, SKPaint> draw)
    {
        var (width, height) = ((float)PlacedMarker.Width + 2 * margin, (float)PlacedMarker.Height + 2 * margin);
        using var surface = SKSurface.Create(new SKImageInfo((int)MathF.Ceiling(width * scale), (int)MathF.Ceiling(height * scale)));
        surface.Canvas.Scale(scale);
        // Puts the origin in the middle of the head. Without a margin that is 11.75 units down: 11
        // for the head and 0.75 for the outer half of its line. The tip then ends 0.75 above the
        // bottom edge, which leaves room for the line there too.
        surface.Canvas.Translate(width / 2, margin + Head + WidthOfLine / 2);
        using var shape = new SKPath();
        var tip = (float)PlacedMarker.Height - Head - WidthOfLine;
        shape.MoveTo(0, tip);
        shape.CubicTo(-3, 14, -Head, 8, -Head, 0);
        // Runs from the left over the top to the right, and continues the same contour so that the
        // shape can be filled and closed as one.
        shape.ArcTo(SKRect.Create(-Head, -Head, 2 * Head, 2 * Head), 180, 180, forceMoveTo: false);
        shape.CubicTo(Head, 8, 3, 14, 0, tip);
        shape.Close();
        using var paint = new SKPaint { IsAntialias = true, StrokeJoin = SKStrokeJoin.Round };
        draw(surface.Canvas, shape, paint);
        return surface.Snapshot();
    }
}
