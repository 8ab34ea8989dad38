using SkiaSharp;

namespace Corvane.LogBook.Map;

/// <summary>
/// A tile's picture in memory. The window draws on a thread of its own, so whoever draws it holds it meanwhile; the memory is
/// free when the last one has let go.
/// </summary>
public sealed class TilePicture
{
    // What servers send is 256 or 512 pixels wide. More would fill the memory.
    private const int MostPixels = 1024;

    private int _holders = 1;

    private TilePicture(SKImage image) => Image = image;

    public SKImage Image { get; }

    public int Bytes => Image.Info.BytesSize;

    /// <summary>None when the file is no picture, or only a part of one.</summary>
    public static TilePicture? Decode(byte[] file)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec is null || codec.Info.Width is < 1 or > MostPixels || codec.Info.Height is < 1 or > MostPixels) return null;
        using var bitmap = new SKBitmap(new SKImageInfo(
            codec.Info.Width, codec.Info.Height, SKImageInfo.PlatformColorType, codec.Info.IsOpaque ? SKAlphaType.Opaque : SKAlphaType.Premul));
        if (codec.GetPixels(bitmap.Info, bitmap.GetPixels()) != SKCodecResult.Success) return null;
        // Without this, the picture would copy the pixels.
        bitmap.SetImmutable();
        return new(SKImage.FromBitmap(bitmap));
    }

    public TilePicture Hold()
    {
        Interlocked.Increment(ref _holders);
        return this;
    }

    public void Release()
    {
        if (Interlocked.Decrement(ref _holders) == 0) Image.Dispose();
    }
}
