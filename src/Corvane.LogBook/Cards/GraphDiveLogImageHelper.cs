using Corvane.LogBook.Browsing;
using Corvane.LogBook.Graph;
using Corvane.LogBook.Store;
using OxyPlot;

namespace Corvane.LogBook.Cards;

/// <summary>Draws the profiles on the cards, and keeps those that were shown last. Lives on the main thread.</summary>
public sealed class GraphDiveLogImageHelper(ILocalCache localCache)
{
    private readonly RenderGraphTextureCache _pictures = new();

    /// <summary>
    /// Ends with a picture, which the caller holds, or with none when the dive has no profile that could be drawn. One that
    /// was shown lately is there at once.
    /// </summary>
    /// <param name="row">The dive.</param>
    /// <param name="size">In units of the window.</param>
    /// <param name="scale">Pixels of the screen to a unit.</param>
    /// <param name="onWait">Called when it has to wait for another program that holds the log book.</param>
    /// <param name="cancellation">Cancelled when the card shows another dive.</param>
    public async Task<CardPicture?> RenderGraphToCardTask(DiveListTableData row, OxySize size, double scale, Action onWait, CancellationToken cancellation)
    {
        var key = new RenderGraphTextureCache.Key(row, size, scale);
        if (_pictures.GetRenderTexture(key) is { } known) return known;
        try
        {
            var plot = await PatientRead.Run(() => GetPlot(row), onWait, cancellation);
            if (plot is null) return null;
            var picture = new CardPicture(await StrokeGraphInstructionRendererComponent.Render("card", row.Id, plot, size, scale, cancellation));
            _pictures.CacheRenderTexture(key, picture);
            return picture;
        }
        catch (Exception ex) when (ex is not OperationCanceledException)
        {
            LogManager.Trace($"The profile of dive {row.Id} cannot be drawn: {ex}", LogManager.LOGLEVEL.ERROR);
            return null;
        }
    }

    private PlotModel? GetPlot(DiveListTableData row)
    {
        var samples = localCache.GetDisplayableDiveLogRecords(row.Id);
        return samples.Count == 0 ? null : OffscreenPlotModelWithDataGenerator.GetPlotModelWithData(row.Dive, samples, GraphStyles.CardSeries, GraphStyles.Card);
    }
}
