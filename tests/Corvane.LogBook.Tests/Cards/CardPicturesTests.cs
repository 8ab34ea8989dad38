/*
 * Checks when GraphDiveLogImageHelper draws a card's profile, reuses it, returns none or gives up,
 * and when the pixels are freed. The tests go through Row and Draw, with one sound dive and one
 * whose samples can't be read. A picture counts its holders: the cache is one and each caller of
 * Draw another, until it calls Release.
 */
using Corvane.Dives;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using Corvane.LogBook.Store;
using Corvane.TestKit;
using OxyPlot;

namespace Corvane.LogBook.Tests.Cards;

public sealed class CardPicturesTests : IDisposable
{
    private static readonly OxySize Size = new(200, 90);

    private readonly FreshSettings _settings = new();
    private readonly DiveLog _dive = Corvane.TestKit.StoredDives.Of(SampleDives.TrimixWreck());
    private readonly DiveLog _damaged = DivingLife.Of(2)[1];
    private readonly GraphDiveLogImageHelper _pictures;

    public CardPicturesTests()
    {
        // The samples are fetched only when needed, so the exception comes up during drawing,
        // where it must turn into a null picture instead of reaching the card.
        _damaged.DiveLogSamples = new DeferredSamples(() => throw new InvalidDataException());
        _pictures = new(new MemoryCache(_dive, _damaged));
    }

    public void Dispose() => _settings.Dispose();

    [Fact]
    public async Task A_profile_is_drawn_once_for_each_size_and_anew_when_its_row_is()
    {
        var row = Row(_dive);
        var picture = await Draw(row, Size, 1);
        Assert.Same(picture, await Draw(row, Size, 1));
        // The size is multiplied by the scale: 200 by 90 at 2 makes 400 by 180 pixels, a picture
        // apart from the one at scale 1.
        Assert.Equal((400, 180), (await Draw(row, Size, 2))!.Pixels switch { var pixels => (pixels.Width, pixels.Height) });
        // The dive is the same but the row is new, and the cache goes by the row; a changed dive
        // thus gets a new picture with its new row.
        Assert.NotSame(picture, await Draw(Row(_dive), Size, 1));
    }

    [Fact]
    public async Task A_dive_without_a_sound_profile_has_no_picture_and_one_that_scrolled_by_is_given_up()
    {
        Assert.Null(await Draw(Row(DivingLife.Of(1)[0]), Size, 1));
        Assert.Null(await Draw(Row(_damaged), Size, 1));
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => _pictures.RenderGraphToCardTask(Row(_dive), Size, 1, NoWait, new CancellationToken(canceled: true)));
    }

    [Fact]
    public async Task A_picture_is_freed_when_neither_the_cache_nor_a_card_holds_it()
    {
        var picture = (await Draw(Row(_dive), Size, 1))!;
        // Each round packs a new row and so adds an entry. One round more than the capacity pushes
        // the first picture out of the cache, which leaves this test as its only holder.
        for (var i = 0; i <= RenderGraphTextureCache.DEFAULT_MAX_CAPACITY; i++) (await Draw(Row(_dive), Size, 1))!.Release();
        Assert.NotEqual(0, picture.Pixels.Handle);
        picture.Release();
        Assert.Equal(0, picture.Pixels.Handle);
    }

    private static DiveListTableData Row(DiveLog dive) => DiveListUtil.PackageDiveLogAsTableRow(dive, new DiveNames());

    private Task<CardPicture?> Draw(DiveListTableData row, OxySize size, double scale) => _pictures.RenderGraphToCardTask(row, size, scale, NoWait, CancellationToken.None);

    private static void NoWait() => Assert.Fail("Nobody else holds the log book.");
}
