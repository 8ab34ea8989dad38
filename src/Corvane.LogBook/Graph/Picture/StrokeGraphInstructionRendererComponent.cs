using OxyPlot;
using SkiaSharp;

namespace Corvane.LogBook.Graph;

/// <summary>Draws plots as pixels without a window, one on each processor. The others wait.</summary>
internal static class StrokeGraphInstructionRendererComponent
{
    private static readonly SemaphoreSlim Turn = new(Environment.ProcessorCount);
    private static readonly Dictionary<(string Consumer, string DiveId), CancellationTokenSource> Waiting = [];

    /// <summary>
    /// Ends with the picture or with what went wrong. When the same consumer asks for the same dive again before its
    /// turn has come, the older request is cancelled.
    /// </summary>
    /// <param name="consumer">Who asks, such as the cards or a printed page.</param>
    /// <param name="diveId">The dive on the plot.</param>
    /// <param name="plotModel">From now on it belongs to the renderer.</param>
    /// <param name="size">In the plot's own units.</param>
    /// <param name="scale">Pixels to a unit.</param>
    /// <param name="cancellation">Cancels the request while it waits for its turn.</param>
    public static async Task<SKImage> Render(
        string consumer, string diveId, PlotModel plotModel, OxySize size, double scale = 1, CancellationToken cancellation = default)
    {
        using var replaced = CancellationTokenSource.CreateLinkedTokenSource(cancellation);
        lock (Waiting)
        {
            if (Waiting.TryGetValue((consumer, diveId), out var older)) older.Cancel();
            Waiting[(consumer, diveId)] = replaced;
        }

        try
        {
            await Turn.WaitAsync(replaced.Token).ConfigureAwait(false);
        }
        finally
        {
            lock (Waiting)
            {
                if (Waiting.GetValueOrDefault((consumer, diveId)) == replaced) Waiting.Remove((consumer, diveId));
            }
        }

        try
        {
            return await Task.Run(() => Draw(plotModel, size, scale)).ConfigureAwait(false);
        }
        finally
        {
            Turn.Release();
        }
    }

    private static SKImage Draw(PlotModel plotModel, OxySize size, double scale)
    {
        using var plot = StrokeRenderInstructionFactory.GenerateInstructionPackage(plotModel, size.Width, size.Height);
        return plot.Paint(scale);
    }
}
