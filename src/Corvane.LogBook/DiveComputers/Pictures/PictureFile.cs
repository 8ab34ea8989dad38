using SkiaSharp;

namespace Corvane.LogBook.DiveComputers;

/// <summary>Reads pictures from wherever they come.</summary>
internal static class PictureFile
{
    /// <summary>Few cameras make larger ones.</summary>
    private const long MostPixels = 100_000_000;

    /// <summary>The picture in its own size; none when the bytes are no picture, or one too large.</summary>
    public static SKBitmap? Decode(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is not { Info: { Width: > 0 and var width, Height: > 0 and var height } } || (long)width * height > MostPixels) return null;
        var picture = new SKBitmap(new SKImageInfo(width, height, SKColorType.Bgra8888, SKAlphaType.Unpremul));
        if (codec.GetPixels(picture.Info, picture.GetPixels()) == SKCodecResult.Success) return picture;
        picture.Dispose();
        return null;
    }
}
