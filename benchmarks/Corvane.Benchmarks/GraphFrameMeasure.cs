/*
 * Times 20 frames of zooming and panning one dive graph, painted by the application's own Skia
 * drawing, with OxyPlot's Skia renderer as the floor. Both painters share one plot and one
 * off-screen surface, and Move takes them through the same steps, so only the drawing differs. The
 * plot is built once, after all series are switched on.
 */
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using OxyPlot.Series;
using OxyPlot.SkiaSharp;
using SkiaSharp;

namespace Corvane.Benchmarks;

/// <summary>
/// Steps of moving and zooming a dive of four hours with every series on, drawn by the processor on a Full HD screen,
/// against the same plot drawn by the plotting library's own painter.
/// </summary>
internal static class GraphFrameMeasure
{
    private const int Width = 1920;
    private const int Height = 1080;
    private const int Frames = 20;

    public static Measure Create()
    {
        var settings = new FreshSettings();
        AppDomain.CurrentDomain.ProcessExit += (_, _) => settings.Dispose();
        // Set before the dive is displayed, so that the plot is built with every series.
        foreach (var type in Enum.GetValues<GraphSeriesType>()) GraphPreferences.UpdateGraphTogglePreference(type, true);
        var dive = StoredDives.Of(LongDive.Swim());
        var graph = new DiveGraphDisplayController();
        graph.DisplayDives([dive], [dive.DiveLogSamples]);
        var plot = graph.PlotModel!;
        // The library's painter can't draw our dashes.
        foreach (var line in plot.Series.OfType<LineSeries>()) line.Dashes = null;

        var screen = SKSurface.Create(new SKImageInfo(Width, Height));
        var libraryPainter = new SkiaRenderContext { SkCanvas = screen.Canvas };
        return new(
            $"graph-frame: {Frames} frames",
            Work: () => Move(plot, () =>
            {
                using var picture = StrokeRenderInstructionFactory.GenerateInstructionPackage(plot, Width, Height);
                using var pixels = picture.Paint(scale: 1);
                screen.Canvas.DrawImage(pixels, 0, 0);
            }),
            Floor: () => Move(plot, () =>
            {
                // The renderer draws over what is there, so the last frame has to be wiped first.
                screen.Canvas.Clear(SKColors.Black);
                ((IPlotModel)plot).Update(false);
                ((IPlotModel)plot).Render(libraryPainter, new OxyRect(0, 0, Width, Height));
            }));
    }

    private static void Move(PlotModel plot, Action draw)
    {
        // Each run starts from the full view. Its 20 frames hold 5 zooms, about 1.76 times in all,
        // and 15 pans that add up to -105.
        plot.ResetAllAxes();
        for (var frame = 0; frame < Frames; frame++)
        {
            if (frame % 4 == 0) plot.ZoomAllAxes(1.12);
            else plot.PanAllAxes(-7, 0);
            draw();
        }

        // OxyPlot keeps an exception from updating or rendering instead of throwing it, so without
        // this a plot that failed to draw would pass as a fast one.
        if (plot.GetLastPlotException() is { } fault) throw new InvalidOperationException("The plot was not drawn.", fault);
    }
}
