using Corvane.LogBook.Browsing;
using OxyPlot;

namespace Corvane.LogBook.Cards;

/// <summary>
/// The profiles that were shown last. They are kept for the row of a dive, which is made anew whenever the dive, a setting,
/// the language or the account changes: a picture from before is not found any more.
/// </summary>
internal sealed class RenderGraphTextureCache(int maxCapacity = RenderGraphTextureCache.DEFAULT_MAX_CAPACITY)
{
    public const int DEFAULT_MAX_CAPACITY = 20;

    private readonly Dictionary<Key, Item> _items = [];
    private long _accesses;

    /// <summary>The caller has to release the picture.</summary>
    public CardPicture? GetRenderTexture(Key key)
    {
        if (!_items.TryGetValue(key, out var item)) return null;
        item.LastAccess = ++_accesses;
        return item.Picture.Hold();
    }

    public void CacheRenderTexture(Key key, CardPicture picture)
    {
        if (_items.Count > maxCapacity) Remove(_items.MinBy(item => item.Value.LastAccess).Key);
        Remove(key);
        _items[key] = new Item(picture.Hold()) { LastAccess = ++_accesses };
    }

    private void Remove(Key key)
    {
        if (_items.Remove(key, out var item)) item.Picture.Release();
    }

    /// <param name="Scale">Pixels of the screen to a unit, text size included.</param>
    public readonly record struct Key(DiveListTableData Row, OxySize Size, double Scale);

    private sealed class Item(CardPicture picture)
    {
        public CardPicture Picture => picture;

        public long LastAccess { get; set; }
    }
}
