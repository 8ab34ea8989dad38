using SkiaSharp;

namespace Corvane.TestKit;

/// <summary>A map tile that says which one it is, so that a picture of the map shows one in the wrong place.</summary>
public static class DrawnTile
{
    private const int Size = 256;
    private static readonly SKTypeface Inter = SKTypeface.FromFile(Path.Combine(FileUtil.ShippedFolder, "Inter-Regular.ttf")) ?? SKTypeface.Default;

    public static byte[] Draw(int zoom, int column, int row, bool isSatellite = false)
    {
        using var bitmap = new SKBitmap(Size, Size);
        using var canvas = new SKCanvas(bitmap);
        using var font = new SKFont(Inter, 26);
        using var ink = new SKPaint { Color = isSatellite ? new(0xFFE0EAF0) : new(0xFF25303A), IsAntialias = true };
        using var line = new SKPaint { Color = new(0x60808080), Style = SKPaintStyle.Stroke, StrokeWidth = 2 };
        var isOdd = (column + row) % 2 == 1;
        canvas.Clear((isSatellite, isOdd) switch
        {
            (true, true) => new(0xFF1E3D2F),
            (true, false) => new(0xFF1B3550),
            (false, true) => new(0xFFD9E4DC),
            _ => new(0xFFCBDDE8),
        });
        canvas.DrawRect(0, 0, Size, Size, line);
        canvas.DrawText($"{zoom}/{column}/{row}", Size / 2f, Size / 2f + 9, SKTextAlign.Center, font, ink);
        using var data = bitmap.Encode(isSatellite ? SKEncodedImageFormat.Jpeg : SKEncodedImageFormat.Png, 90);
        return data.ToArray();
    }
}
