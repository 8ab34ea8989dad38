using SkiaSharp;

namespace Corvane.LogBook.Cards;

/// <summary>The pixels of a dive's profile. They are freed when nobody holds them any more: not the cache, no card, no frame of the window.</summary>
public sealed class CardPicture(SKImage pixels)
{
    private int _holders = 1;

    public SKImage Pixels => pixels;

    /// <summary>To be called while somebody else holds the picture; <see cref="Release"/> ends it.</summary>
    public CardPicture Hold()
    {
        Interlocked.Increment(ref _holders);
        return this;
    }

    public void Release()
    {
        if (Interlocked.Decrement(ref _holders) == 0) pixels.Dispose();
    }
}
