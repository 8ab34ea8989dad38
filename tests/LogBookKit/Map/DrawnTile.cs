using SkiaSharp;

namespace Corvane.TestKit;

/// <summary>
/// A tile of a sea chart, made up. Coasts and depths run on from one tile to the next, so that a picture of the map shows one in
/// the wrong place.
/// </summary>
public static class DrawnTile
{
    private const int Size = 256;

    /// <summary>Chosen among all worlds for its coast at the reefs of the sample dives.</summary>
    private const uint World = 38314;

    /// <summary>Where each colour ends: from deep water to the beach and the hills.</summary>
    private static readonly double[] Heights = [-1.2, -0.6, -0.25, 0, 0.06, 0.6, double.PositiveInfinity];

    private static readonly SKColor[] Street = [0xFFA9CBE0, 0xFFB7D6E8, 0xFFC8E2F0, 0xFFDCEFF7, 0xFFF3E8C4, 0xFFE9E0BE, 0xFFDDDDB6];
    private static readonly SKColor[] Satellite = [0xFF0C2B45, 0xFF103856, 0xFF17506E, 0xFF2F7F8C, 0xFFC7B68A, 0xFF9C8A62, 0xFF7C7350];

    public static byte[] Draw(int zoom, int column, int row, bool isSatellite = false)
    {
        // Hills of all sizes lie on each other, the smallest a few pixels wide.
        var hills = Enumerable.Range(3, zoom + 3).Select(size => (Seed: (uint)size * 7919 + World, Scale: Math.Pow(2, size - zoom))).ToArray();
        var weights = Array.ConvertAll(hills, hill => Math.Pow(hill.Scale, -0.7));
        var pixels = new SKColor[Size * Size];
        for (var i = 0; i < pixels.Length; i++)
        {
            var (x, y, height) = (column + (i % Size + 0.5) / Size, row + (i / Size + 0.5) / Size, 0.0);
            for (var j = 0; j < hills.Length; j++) height += weights[j] * Hill(x * hills[j].Scale, y * hills[j].Scale, hills[j].Seed);
            pixels[i] = (isSatellite ? Satellite : Street)[Array.FindIndex(Heights, end => height < end)];
        }

        using var bitmap = new SKBitmap(Size, Size) { Pixels = pixels };
        using var data = bitmap.Encode(isSatellite ? SKEncodedImageFormat.Jpeg : SKEncodedImageFormat.Png, 90);
        return data.ToArray();
    }

    /// <summary>The height there, from -1 to 1: random at whole numbers, and smooth in between.</summary>
    private static double Hill(double x, double y, uint seed)
    {
        var (column, row) = ((uint)x, (uint)y);
        var (right, down) = (Ease(x - column), Ease(y - row));
        return double.Lerp(double.Lerp(At(0, 0), At(1, 0), right), double.Lerp(At(0, 1), At(1, 1), right), down);

        double At(uint i, uint j)
        {
            var number = (column + i) * 0x9E3779B1 ^ (row + j) * 0x85EBCA77 ^ seed * 0xC2B2AE3D;
            number = (number ^ number >> 15) * 0x2C1B3C6D;
            number = (number ^ number >> 12) * 0x297A2D39;
            return (number ^ number >> 15) / (double)uint.MaxValue * 2 - 1;
        }
    }

    private static double Ease(double part) => part * part * part * (part * (part * 6 - 15) + 10);
}
