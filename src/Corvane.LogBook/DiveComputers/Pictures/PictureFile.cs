using System.Runtime.InteropServices;
using SkiaSharp;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Reads pictures from wherever they come.</summary>
internal static class PictureFile
{
    /// <summary>Few cameras make larger ones.</summary>
    private const long MostPixels = 100_000_000;

    /// <summary>The picture in its own size, upright; none when the bytes are no picture, or one too large.</summary>
    public static SKBitmap? Decode(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is not { Info: { Width: > 0 and var width, Height: > 0 and var height } } || (long)width * height > MostPixels) return null;
        var picture = new SKBitmap(new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        if (codec.GetPixels(picture.Info, picture.GetPixels()) == SKCodecResult.Success) return Turn(picture, codec.EncodedOrigin);
        picture.Dispose();
        return null;
    }

    /// <summary>Cameras store what their sensor sees, and note how it was held.</summary>
    private static SKBitmap Turn(SKBitmap stored, SKEncodedOrigin origin)
    {
        var (width, height) = (stored.Width, stored.Height);
        // Where the upright picture's first pixel is stored, and how far from there the next one to the right and the next one below.
        var (first, right, down) = origin switch
        {
            SKEncodedOrigin.TopRight => (width - 1, -1, width),
            SKEncodedOrigin.BottomRight => (width * height - 1, -1, -width),
            SKEncodedOrigin.BottomLeft => (width * (height - 1), 1, -width),
            SKEncodedOrigin.LeftTop => (0, width, 1),
            SKEncodedOrigin.RightTop => (width * (height - 1), -width, 1),
            SKEncodedOrigin.RightBottom => (width * height - 1, -width, -1),
            SKEncodedOrigin.LeftBottom => (width - 1, width, -1),
            _ => (0, 1, width),
        };
        if ((first, right) == (0, 1)) return stored;
        using var _ = stored;
        var upright = new SKBitmap(Math.Abs(right) == 1 ? stored.Info : stored.Info.WithSize(height, width));
        var from = MemoryMarshal.Cast<byte, uint>(stored.GetPixelSpan());
        var to = MemoryMarshal.Cast<byte, uint>(upright.GetPixelSpan());
        for (var i = 0; i < to.Length; i++) to[i] = from[first + i % upright.Width * right + i / upright.Width * down];
        return upright;
    }
}
