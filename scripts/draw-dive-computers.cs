/*
 * Draws a picture of each dive computer with Skia and saves it as PNG, at 256 pixels for the
 * screen and 128 for paper. A call of Draw names the model, its shape, a mark and a colour. The
 * shape is a function that returns a Look: paths for body, screen, straps and buttons on a canvas
 * of 256 by 256, built with SKPathBuilders. Draw fills these from back to front, puts the mark on
 * the screen and passes the bitmap to Save. The folders are found from the current directory, so
 * run it from the root of the repository.
 */
#:project ../src/Corvane.LogBook/Corvane.LogBook.csproj
#:package SkiaSharp.NativeAssets.Linux
#:property PublishAot=false

// Draws the pictures of the dive computers anew, for screen and paper: dotnet run scripts/draw-dive-computers.cs
// Each model is told by its shape, the colour of its screen and the mark on it, also at 32 pixels.
using SkiaSharp;
using static SKPathBuilders;

const string Blue = "#4FB5FF", Green = "#6BE08A", Amber = "#FFC14A", Pink = "#FF8FB8", Red = "#FF7A5C", White = "#E8EEF2", Grey = "#9AA4AE";
// These two stand for marks that are drawn. Another text given as a mark, such as "2", is written
// as it is.
const string Dive = "dive", Radio = "radio";

var resources = Path.Combine(Directory.GetCurrentDirectory(), "src", "Corvane.LogBook", "Resources");
var screen = Directory.CreateDirectory(Path.Combine(resources, "DiveComputers")).FullName;
var paper = Directory.CreateDirectory(Path.Combine(resources, "PdfTemplates", "Images")).FullName;
using var typeface = SKTypeface.FromFile(Path.Combine(resources, "Inter-Regular.ttf"));

// The model's name becomes the file's name. Under a changed name a new file is written, and the
// old one stays.
Draw("Varrow", Slate, Dive, Blue);
Draw("Varrow AI", Slate, Radio, Pink);
Draw("Varrow 2", Slate, "2", Green);
Draw("Varrow 3", Slate, "3", Amber);
Draw("Quillet", Cabled, Dive, Blue);
Draw("Quillet 2", Cabled, "2", Green);
Draw("Quillet 3", Cabled, "3", Amber);
Draw("OVIK", Pebble, Dive, Blue);
Draw("OVIK 2", Pebble, "2", Green);
Draw("Talvin", SquareWatch, Dive, Blue);
Draw("Talvin TX", SquareWatch, Radio, Pink);
Draw("Lorrin", RoundWatch, Dive, Blue);
Draw("Lorrin TX", RoundWatch, Radio, Pink);
Draw("Hessik", EdgedWatch, Dive, Red);
Draw("Brennic", Shield, Dive, White);
Draw("Dunnel", Block, Dive, Green);
Draw("Fendle", Tube, Dive, Amber);
Draw("Corvane Device", Slate, "?", Grey);

void Draw(string model, Func<Look> shape, string mark, string colour)
{
    using var bitmap = new SKBitmap(256, 256);
    using var canvas = new SKCanvas(bitmap);
    var look = shape();
    // The order matters, as later parts cover earlier ones. The left strap of Slate reaches from 6
    // to 60, but its body begins at 22, so just the first 16 pixels show beside it.
    foreach (var strap in look.Straps) Fill(canvas, strap, "#3F464E", "#2B3036", "#7D8791");
    Fill(canvas, look.Body, "#68727D", "#3C434B", "#B4BEC8");
    foreach (var button in look.Buttons) Fill(canvas, button, "#AEB8C2", "#7D8791", "#D5DCE2");
    Fill(canvas, look.Screen, "#0A1015", "#16212A", "#05080A");

    using var ink = new SKPaint { IsAntialias = true, Color = SKColor.Parse(colour), StrokeCap = SKStrokeCap.Round, StrokeJoin = SKStrokeJoin.Round };
    var room = look.Screen.Bounds;
    // The shorter side, so that the radio waves and the text fit a broad screen too: that of Slate
    // is 168 by 98, which gives 98.
    var size = Math.Min(room.Width, room.Height);
    switch (mark)
    {
        case Dive:
            (ink.Style, ink.StrokeWidth) = (SKPaintStyle.Stroke, 13);
            // The points are fractions of the screen, counted from its upper left. On Slate the
            // first lies at 44 + 0.14 × 168 = 67.5 across and 72 + 0.28 × 98 = 99.4 down.
            canvas.DrawPath(Line(room, (0.14f, 0.28f), (0.3f, 0.74f), (0.56f, 0.74f), (0.7f, 0.45f), (0.86f, 0.28f)), ink);
            break;
        case Radio:
            (ink.Style, ink.StrokeWidth) = (SKPaintStyle.Stroke, 13);
            // The waves spread to the upper right, so their source lies to the lower left of the
            // middle.
            var source = new SKPoint(room.MidX - (size * 0.26f), room.MidY + (size * 0.26f));
            foreach (var radius in new[] { 0.3f * size, 0.58f * size })
            {
                // Skia counts degrees clockwise from the right. From -85, 80 degrees on, the arc
                // goes from almost straight up to almost level, at -5.
                canvas.DrawArc(SKRect.Create(source.X - radius, source.Y - radius, 2 * radius, 2 * radius), -85, 80, false, ink);
            }
            // The arcs were outlines, but the dot at their source is solid.
            ink.Style = SKPaintStyle.Fill;
            canvas.DrawCircle(source, 11, ink);
            break;
        default:
            using (var font = new SKFont(typeface, size * 0.98f) { Embolden = true })
            {
                // DrawText starts at the baseline, and the bounds are measured from there. Taking
                // off their middle centres the visible figure: one that reaches from -70 to 0 has
                // its middle at -35, so its baseline goes 35 below the middle of the screen.
                font.MeasureText(mark, out var bounds, ink);
                canvas.DrawText(mark, room.MidX - bounds.MidX, room.MidY - bounds.MidY, font, ink);
            }

            break;
    }

    Save(bitmap, screen, model);
    // Made from the finished picture, so lines shrink with it: an edge of 5 pixels becomes 2.5.
    using var small = bitmap.Resize(new SKSizeI(128, 128), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear));
    Save(small, paper, model);
    // This model's picture also serves as the one for Unknown, on paper.
    if (model == DiveComputersConstId.CorvaneDevice) Save(small, paper, DiveComputersConstId.Unknown);
}

static void Save(SKBitmap bitmap, string folder, string name)
{
    using var png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
    File.WriteAllBytes(Path.Combine(folder, name + ".png"), png.ToArray());
}

static void Fill(SKCanvas canvas, SKPath path, string top, string bottom, string edge)
{
    // The gradient spans the part's own height, so a small button goes through both colours just
    // as the body does.
    var bounds = path.Bounds;
    using var shader = SKShader.CreateLinearGradient(new(0, bounds.Top), new(0, bounds.Bottom), [SKColor.Parse(top), SKColor.Parse(bottom)], SKShaderTileMode.Clamp);
    using var fill = new SKPaint { IsAntialias = true, Shader = shader };
    canvas.DrawPath(path, fill);
    // The line lies half outside the path. A part needs 2.5 pixels to the edge of the canvas, or
    // its line is cut off: the straps of the watches, from 4 to 252, leave enough.
    using var line = new SKPaint { IsAntialias = true, Style = SKPaintStyle.Stroke, StrokeWidth = 5, StrokeJoin = SKStrokeJoin.Round, Color = SKColor.Parse(edge) };
    canvas.DrawPath(path, line);
}

// Worn on the arm, broader than high.
static Look Slate() => new(Box(22, 50, 234, 206, 30), Box(44, 72, 212, 170, 12))
{
    Straps = [Box(6, 92, 60, 164, 16), Box(196, 92, 250, 164, 16)],
    Buttons = [Box(62, 182, 104, 194, 6), Box(152, 182, 194, 194, 6)],
};

// In the hand, with a cable to the rebreather.
static Look Cabled() => new(Box(48, 12, 208, 190, 44), Box(68, 36, 188, 142, 14))
{
    Straps = [Box(112, 176, 144, 250, 12)],
    Buttons = [Disc(94, 166, 9), Disc(162, 166, 9)],
};

// The corners are half as high as their boxes, 66 of 132 and 44 of 88, so both ends are half
// circles.
static Look Pebble() => new(Box(8, 62, 248, 194, 66), Box(58, 84, 198, 172, 44)) { Buttons = [Disc(34, 128, 10), Disc(222, 128, 10)] };

// The third strap is a knob on the right side. As a strap it is drawn before the body, which
// covers its first 8 pixels, from 196 to 204.
static Look SquareWatch() => new(Box(44, 48, 204, 208, 22), Box(64, 68, 184, 188, 10))
{
    Straps = [Box(74, 4, 174, 70, 10), Box(74, 186, 174, 252, 10), Box(196, 112, 224, 144, 8)],
};

static Look RoundWatch() => new(Disc(128, 128, 94), Disc(128, 128, 72)) { Straps = [Box(88, 4, 168, 60, 10), Box(88, 196, 168, 252, 10)] };

static Look EdgedWatch() => new(Corners((80, 28), (176, 28), (228, 80), (228, 176), (176, 228), (80, 228), (28, 176), (28, 80)), Disc(128, 128, 66))
{
    Straps = [Box(92, 4, 164, 60, 8), Box(92, 196, 164, 252, 8)],
    Buttons = [Disc(66, 66, 8), Disc(190, 66, 8), Disc(66, 190, 8), Disc(190, 190, 8)],
};

// The mark is placed by the bounds of the screen, 156 by 92, though the screen narrows towards the
// bottom. A mark that reaches into the lower corners would run over its edge.
static Look Shield() => new(
    Corners((20, 42), (236, 42), (212, 176), (168, 222), (88, 222), (44, 176)),
    Corners((50, 66), (206, 66), (190, 158), (66, 158))) { Buttons = [Disc(100, 190, 12), Disc(156, 190, 12)] };

static Look Block() => new(Box(34, 18, 222, 238, 16), Box(56, 40, 200, 136, 6)) { Buttons = [Disc(74, 186, 18), Disc(128, 186, 18), Disc(182, 186, 18)] };

static Look Tube() => new(Box(74, 6, 182, 250, 52), Box(92, 52, 164, 152, 12)) { Buttons = [Disc(128, 194, 16)] };

/// <summary>
/// Body and screen have to be given. Straps and buttons are empty if left out, and Draw then passes
/// over them.
/// </summary>
internal sealed record Look(SKPath Body, SKPath Screen)
{
    public SKPath[] Straps { get; init; } = [];
    public SKPath[] Buttons { get; init; } = [];
}

internal static class SKPathBuilders
{
    public static SKPath Box(float left, float top, float right, float bottom, float corner)
    {
        var path = new SKPath();
        path.AddRoundRect(new SKRect(left, top, right, bottom), corner, corner);
        return path;
    }

    public static SKPath Disc(float x, float y, float radius)
    {
        var path = new SKPath();
        path.AddCircle(x, y, radius);
        return path;
    }

    public static SKPath Corners(params (float X, float Y)[] corners)
    {
        var path = new SKPath();
        // The corners have to be given in order round the outline, as they are joined one to the
        // next and the last to the first.
        path.AddPoly([.. corners.Select(corner => new SKPoint(corner.X, corner.Y))], close: true);
        return path;
    }

    /// <summary>Through points given as fractions of the room.</summary>
    public static SKPath Line(SKRect room, params (float X, float Y)[] points)
    {
        var path = new SKPath();
        // Left open, or a line would run back from the last point to the first.
        path.AddPoly([.. points.Select(point => new SKPoint(room.Left + (point.X * room.Width), room.Top + (point.Y * room.Height)))], close: false);
        return path;
    }
}
