#:project ../src/Corvane.Foundation/Corvane.Foundation.csproj
#:package SkiaSharp
#:package SkiaSharp.NativeAssets.Linux
#:property PublishAot=false

// Draws the program's icon anew, in all sizes that title bars and desktops ask for: dotnet run scripts/draw-icon.cs
using System.Text;
using Corvane.Foundation;
using SkiaSharp;

int[] sizes = [16, 24, 32, 48, 64, 128, 256];
var pictures = Array.ConvertAll(sizes, Draw);

WholeFile.Write(Path.Combine(Directory.GetCurrentDirectory(), "src", "Corvane.App", "Resources", "icon.ico"), file =>
{
    // An entry: width and height (0 for 256), no palette, one plane, 32 bits a pixel, then the length and place of the picture.
    using var writer = new BinaryWriter(file, Encoding.UTF8, leaveOpen: true);
    foreach (var number in new[] { 0, 1, sizes.Length }) writer.Write((short)number);
    var place = 6 + 16 * sizes.Length;
    foreach (var (size, picture) in sizes.Zip(pictures))
    {
        foreach (var side in new[] { size, size, 0, 0 }) writer.Write((byte)side);
        foreach (var number in new short[] { 1, 32 }) writer.Write(number);
        writer.Write(picture.Length);
        writer.Write(place);
        place += picture.Length;
    }

    foreach (var picture in pictures) writer.Write(picture);
});

// A dive's profile in deep water. Small ones have a thicker line, or nobody would see it.
static byte[] Draw(int size)
{
    using var bitmap = new SKBitmap(size, size);
    using var canvas = new SKCanvas(bitmap);
    canvas.Scale(size);
    using var water = new SKPaint
    {
        IsAntialias = true,
        Shader = SKShader.CreateLinearGradient(new(0, 0), new(0, 1), [SKColor.Parse("#4FB5FF"), SKColor.Parse("#1F5C85"), SKColor.Parse("#0B2437")], [0, 0.55f, 1], SKShaderTileMode.Clamp),
    };
    canvas.DrawRoundRect(new SKRect(0.02f, 0.02f, 0.98f, 0.98f), 0.2f, 0.2f, water);
    using var path = new SKPath();
    path.AddPoly([new(0.16f, 0.27f), new(0.34f, 0.77f), new(0.54f, 0.77f), new(0.68f, 0.47f), new(0.78f, 0.47f), new(0.84f, 0.27f)], close: false);
    using var line = new SKPaint
    {
        IsAntialias = true,
        Style = SKPaintStyle.Stroke,
        StrokeWidth = size < 32 ? 0.14f : 0.1f,
        StrokeCap = SKStrokeCap.Round,
        StrokeJoin = SKStrokeJoin.Round,
        Color = SKColors.White,
    };
    canvas.DrawPath(path, line);
    using var png = bitmap.Encode(SKEncodedImageFormat.Png, 100);
    return png.ToArray();
}
