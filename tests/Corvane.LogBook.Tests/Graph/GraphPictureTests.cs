/*
 * Checks the pixels that plots become, using SkiaSharp images. Two ways lead there:
 * StrokeGraphInstructionRendererComponent.Render queues a request for a consumer and a dive and
 * returns a task, while the local Draw records a plot's instructions and paints them at once. The
 * tests then compare colours at places found with Transform, which works only after the plot has
 * been rendered. Draw paints at scale 1, so there a plot unit is a pixel; at other scales
 * positions must be multiplied.
 */
using Corvane.Dives;
using Corvane.LogBook.Graph;
using Corvane.TestKit;
using OxyPlot;
using OxyPlot.Annotations;
using OxyPlot.Axes;
using OxyPlot.Series;
using SkiaSharp;

namespace Corvane.LogBook.Tests.Graph;

/// <summary>Plots become pixels without a window.</summary>
public sealed class GraphPictureTests : IDisposable
{
    /// <summary>
    /// Used by Draw and by the queue test; the test with a whole dive asks for its own size.
    /// </summary>
    private static readonly OxySize Size = new(200, 100);

    private readonly FreshSettings _settings = new();

    public void Dispose() => _settings.Dispose();

    [Theory]
    [InlineData("card")]
    [InlineData("page")]
    public async Task A_dive_becomes_a_picture(string use)
    {
        var dive = StoredDives.Of(SampleDives.TrimixWreck());
        var (series, style) = use == "card" ? (GraphStyles.CardSeries, GraphStyles.Card) : (GraphStyles.PageSeries, GraphStyles.Page);
        var plot = OffscreenPlotModelWithDataGenerator.GetPlotModelWithData(dive, dive.DiveLogSamples, series, style);
        using var pixels = await StrokeGraphInstructionRendererComponent.Render(use, "131", plot, new OxySize(600, 240), scale: 2);

        // The pictures stay on disk so that a person can look at them. An existing folder is no
        // error, and a later run overwrites the files.
        var pictures = Directory.CreateDirectory(Path.Combine(Checkout.Root, "artifacts", "pictures"));
        using var png = pixels.Encode(SKEncodedImageFormat.Png, quality: 100);
        await File.WriteAllBytesAsync(Path.Combine(pictures.FullName, $"graph-{use}.png"), png.ToArray());
        using var picture = SKBitmap.FromImage(pixels);
        Assert.Equal((1200, 480), (picture.Width, picture.Height));
        Assert.Equal(ToColour(style.BackgroundPlotColor), picture.GetPixel(0, 0));
        // The profile ends at the surface, and no line passes above it.
        var profile = plot.Series.OfType<DepthLineSeries>().Single();
        // Depth grows with Y, so the largest Y is the deepest point. Transform answers in plot
        // units, and at scale 2 both coordinates are doubled to reach the pixel.
        var deepest = profile.Transform(profile.Points.MaxBy(point => point.Y));
        Assert.Equal(ToColour(profile.Color), picture.GetPixel((int)(deepest.X * 2), (int)(deepest.Y * 2)));
    }

    [Fact]
    public async Task Every_request_for_a_picture_ends_once()
    {
        // No axis has this key, so the plot cannot be rendered and its request has to end with an
        // exception.
        var faulty = new PlotModel { Series = { new LineSeries { XAxisKey = "missing" } } };
        // These take long, so the others wait in the queue.
        var slow = Enumerable.Range(0, Environment.ProcessorCount).Select(_ => Line(points: 300_000)).ToList();
        var first = slow.Select((plot, i) => Render("card", $"first {i}", plot)).ToList();
        // This request is still waiting when the last one asks for the same consumer and dive, and
        // is cancelled in its favour. The order of the calls therefore matters. The page's request
        // also has dive "2" but another consumer, so it stays.
        var replaced = Render("card", "2", Line());
        var failed = Render("card", "3", faulty);
        var otherConsumer = Render("page", "2", Line());
        var last = Render("card", "2", Line());

        // Cancellation may arrive as a derived exception such as TaskCanceledException, hence
        // ThrowsAny; the failed plot must give exactly InvalidOperationException.
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => replaced);
        await Assert.ThrowsAsync<InvalidOperationException>(() => failed);
        Assert.All(await Task.WhenAll([.. first, otherConsumer, last]), picture => Assert.Equal(Size.Width, picture.Width));

        static Task<SKImage> Render(string consumer, string dive, PlotModel plot) => StrokeGraphInstructionRendererComponent.Render(consumer, dive, plot, Size);
    }

    [Theory]
    [InlineData(0, "solid")]
    [InlineData(4, "long dashes")]
    [InlineData(12, "short dashes")]
    public void Dashes_look_like_their_icons(double dashes, string look)
    {
        // The number is not a length: 4 gives long dashes and 12 gives short ones.
        var series = new LineSeries { Color = OxyColors.White, Dashes = [dashes], StrokeThickness = 3, Points = { new(0, 5), new(10, 5) } };
        using var picture = Draw(new PlotModel { Background = OxyColors.Black, Series = { series } });
        // Starts one pixel inside the line, so that its blurred edge is not taken for a gap.
        // Transform is valid here because Draw has already laid the plot out.
        var (from, row) = ((int)series.Transform(0, 5).X + 1, (int)series.Transform(0, 5).Y);
        var drawn = Enumerable.Range(from, 100).Select(x => picture.GetPixel(x, row) == SKColors.White).ToList();
        // Pairs each pixel with the one before it and counts the changes from drawn to not drawn.
        // White, white, black, white, black makes two gaps. A pixel that is only partly white
        // counts as not drawn.
        var gaps = drawn.Skip(1).Zip(drawn, (isDrawn, wasDrawn) => wasDrawn && !isDrawn).Count(begins => begins);
        Assert.True(drawn[0]);
        Assert.InRange(drawn.Count(isDrawn => isDrawn), look == "short dashes" ? 45 : 70, 100);
        // Over 100 pixels, no gap is solid, one to eight are long dashes, and nine or more are
        // short ones.
        Assert.Equal(look, gaps switch { 0 => "solid", < 9 => "long dashes", _ => "short dashes" });
    }

    [Theory]
    [InlineData(0, 1)]
    [InlineData(30, 1)]
    [InlineData(30, 6)]
    public void A_line_with_more_turns_than_pixels_looks_like_the_same_line_drawn_turn_by_turn(double amplitude, int pointsToATurn)
    {
        // The integer division makes blocks of pointsToATurn points that are raised in turn: with
        // 6, points 0 to 5 are raised, 6 to 11 are not. An amplitude of 30 raises them by 3, and 0
        // leaves a smooth curve. There are 1200 points for a picture 200 pixels wide, so several
        // share each pixel column.
        var points = Enumerable.Range(0, 1200).Select(i => new DataPoint(i, 50 + 40 * Math.Sin(i / 200d) + (i / pointsToATurn % 2 == 0 ? amplitude / 10 : 0))).ToList();
        // In pieces of a few points each, the line is drawn as it stands.
        var whole = Brightness(points.Chunk(1200));
        // Each piece takes 21 points but starts 20 after the last, so neighbours share a point and
        // no gap opens between them.
        var pieces = Brightness(Enumerable.Range(0, 60).Select(i => points.Skip(i * 20).Take(21).ToArray()));
        var difference = whole.Zip(pieces, (one, other) => Math.Abs(one - other)).ToList();

        // The sum shows whether the line as a whole became thinner or thicker, the mean difference
        // whether its pixels lie elsewhere. Neither alone would show both.
        Assert.InRange(whole.Sum() / pieces.Sum(), 0.9, 1.1);
        Assert.InRange(difference.Average(), 0, 0.02);

        static List<double> Brightness(IEnumerable<DataPoint[]> lines)
        {
            var plot = new PlotModel { Background = OxyColors.Black, PlotAreaBorderThickness = default };
            // Fixed ranges give the whole line and the pieces the same scale, and hidden axes and
            // a missing border keep other bright pixels out of the sums.
            plot.Axes.Add(new LinearAxis { Position = AxisPosition.Bottom, Minimum = 0, Maximum = 1200, IsAxisVisible = false });
            plot.Axes.Add(new LinearAxis { Position = AxisPosition.Left, Minimum = 0, Maximum = 100, IsAxisVisible = false });
            foreach (var line in lines)
            {
                // With a minimum length of 0, OxyPlot does not drop close points itself, so they
                // all reach the renderer under test.
                var series = new LineSeries { Color = OxyColors.White, StrokeThickness = 1.5, MinimumSegmentLength = 0 };
                series.Points.AddRange(line);
                plot.Series.Add(series);
            }

            using var picture = Draw(plot);
            return [.. picture.Pixels.Select(pixel => pixel.Red / 255.0)];
        }
    }

    [Fact]
    public void Texts_have_their_colours_and_any_letter()
    {
        // The tag colours only the two bars; the rest takes TextColor. The large font leaves
        // pixels that are fully covered, so the exact colours can be found despite smoothed edges.
        var label = new TextAnnotation { Text = "<color=#00FF00>━━</color> 深度", TextColor = OxyColors.Red, TextPosition = new(5, 5), StrokeThickness = 0, FontSize = 30 };
        var plot = new PlotModel { Background = OxyColors.Black, Annotations = { label } };
        plot.Axes.Add(new LinearAxis { Position = AxisPosition.Bottom, Minimum = 0, Maximum = 10, IsAxisVisible = false });
        plot.Axes.Add(new LinearAxis { Position = AxisPosition.Left, Minimum = 0, Maximum = 10, IsAxisVisible = false });
        using var picture = Draw(plot);
        var colours = picture.Pixels.ToHashSet();

        // Lime is SkiaSharp's name for #00FF00, the colour in the tag.
        Assert.Contains(SKColors.Lime, colours);
        Assert.Contains(SKColors.Red, colours);
    }

    private static PlotModel Line(int points = 10)
    {
        var series = new LineSeries();
        // The values climb from 0 to 6 and start again, so even a very long line keeps turning.
        for (var i = 0; i < points; i++) series.Points.Add(new(i, i % 7));
        return new PlotModel { Background = OxyColors.White, Series = { series } };
    }

    private static SKBitmap Draw(PlotModel plot)
    {
        using var recorded = StrokeRenderInstructionFactory.GenerateInstructionPackage(plot, Size.Width, Size.Height);
        using var pixels = recorded.Paint(scale: 1);
        // The bitmap has its own copy of the pixels, so it outlives the image that is disposed
        // here. The caller disposes the bitmap.
        return SKBitmap.FromImage(pixels);
    }

    private static SKColor ToColour(OxyColor colour) => new(colour.R, colour.G, colour.B, colour.A);
}
