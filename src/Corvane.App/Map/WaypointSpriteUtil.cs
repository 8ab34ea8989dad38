using Corvane.Dives;
using Corvane.LogBook.Map;
using SkiaSharp;

namespace Corvane.App.Map;

/// <summary>The pins that mark places on the map.</summary>
internal static class WaypointSpriteUtil
{
    /// <summary>Around the pin, for its outline and the ring of a highlighted one.</summary>
    private const float Margin = 3;
    private const float Head = 11;

    private static readonly Lock Gate = new();
    private static readonly Dictionary<(SKColor Colour, SKColor Flag, bool IsHighlighted, float Scale), SKImage> Sprites = [];
    private static readonly SKColor Outline = new(0xFF202020);
    private static readonly SKColor DiverFlag = new(0xFFD3222A);
    private static readonly SKColor GuestFlag = new(0xFF1F5C85);

    public static SKColor GetColourForWaypoint(MapWaypointType waypointType) => waypointType switch
    {
        MapWaypointType.DiveEntry => new(0xFF2FCA25),
        MapWaypointType.DiveExit => new(0xFFCC7E28),
        MapWaypointType.Custom => new(0xFFFFEB04),
        MapWaypointType.DiveSite => SKColors.White,
        _ => SKColors.Black,
    };

    /// <summary>A dive site that the diver can't change has a diver's flag, the diver's own ones that of a guest; others have none.</summary>
    public static SKColor GetFlagForWaypoint(MapWaypointInfo waypoint)
        => waypoint.MapWaypointType != MapWaypointType.DiveSite ? SKColor.Empty : waypoint.SiteInfo is { IsReadOnly: true } ? DiverFlag : GuestFlag;

    /// <summary>Draws the pin with its tip at the point. For any thread.</summary>
    /// <param name="scale">Pixels to a unit of the window.</param>
    public static void Draw(SKCanvas canvas, MapWaypointInfo waypoint, double x, double y, float scale, bool isHighlighted)
    {
        var sprite = GetSprite((GetColourForWaypoint(waypoint.MapWaypointType), GetFlagForWaypoint(waypoint), isHighlighted, scale));
        canvas.DrawImage(sprite, MathF.Round((float)x * scale - sprite.Width / 2f), MathF.Round((float)(y + Margin) * scale) - sprite.Height);
    }

    private static SKImage GetSprite((SKColor Colour, SKColor Flag, bool IsHighlighted, float Scale) sprite)
    {
        lock (Gate) return Sprites.TryGetValue(sprite, out var drawn) ? drawn : Sprites[sprite] = DrawPin(sprite.Colour, sprite.Flag, sprite.IsHighlighted, sprite.Scale);
    }

    private static SKImage DrawPin(SKColor colour, SKColor flag, bool isHighlighted, float scale)
    {
        var (width, height) = ((float)PlacedMarker.Width + 2 * Margin, (float)PlacedMarker.Height + 2 * Margin);
        using var surface = SKSurface.Create(new SKImageInfo((int)MathF.Ceiling(width * scale), (int)MathF.Ceiling(height * scale)));
        var canvas = surface.Canvas;
        canvas.Scale(scale);
        canvas.Translate(width / 2, Margin + Head);

        using var pin = new SKPath();
        pin.MoveTo(0, (float)PlacedMarker.Height - Head);
        pin.CubicTo(-3, 14, -Head, 8, -Head, 0);
        pin.ArcTo(SKRect.Create(-Head, -Head, 2 * Head, 2 * Head), 180, 180, forceMoveTo: false);
        pin.CubicTo(Head, 8, 3, 14, 0, (float)PlacedMarker.Height - Head);
        pin.Close();
        using var fill = new SKPaint { Color = colour, IsAntialias = true };
        using var line = new SKPaint { Color = isHighlighted ? SKColors.White : Outline, IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = isHighlighted ? 5 : 1.5f };
        if (isHighlighted) canvas.DrawPath(pin, line);
        canvas.DrawPath(pin, fill);
        (line.Color, line.StrokeWidth) = (Outline, 1.5f);
        canvas.DrawPath(pin, line);
        if (flag == SKColor.Empty) DrawDot(canvas, line.Color);
        else DrawFlag(canvas, flag);
        return surface.Snapshot();
    }

    private static void DrawDot(SKCanvas canvas, SKColor colour)
    {
        using var dot = new SKPaint { Color = colour, IsAntialias = true };
        canvas.DrawCircle(0, 0, 4, dot);
    }

    private static void DrawFlag(SKCanvas canvas, SKColor colour)
    {
        var cloth = new SKRect(-7, -5, 7, 5);
        using var paint = new SKPaint { Color = colour, IsAntialias = true };
        canvas.DrawRect(cloth, paint);
        canvas.ClipRect(cloth);
        (paint.Color, paint.Style, paint.StrokeWidth) = (SKColors.White, SKPaintStyle.Stroke, 3);
        canvas.DrawLine(cloth.Left, cloth.Top, cloth.Right, cloth.Bottom, paint);
    }
}
