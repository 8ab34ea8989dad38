using Corvane.LogBook.Graph;
using OxyPlot;
using PdfSharp.Drawing;

namespace Corvane.LogBook.Printing;

/// <summary>The profile of one dive for paper. It is drawn as lines, which stay sharp at any zoom.</summary>
/// <param name="graphScale">How many units of the plot one point of the page has.</param>
internal sealed class PrintableDiveLogPlotModel(PlotModel plotModel, float graphScale)
{
    /// <summary>In points. A narrower profile has smaller letters, which leave room for the dive.</summary>
    private const double WidthWithWholeLetters = 320;

    private (XSize Size, byte[] Pdf)? _ahead;

    public PlotModel PlotModel => plotModel;

    public float GraphScale => graphScale;

    /// <summary>Draws the profile now, so that <see cref="Draw"/> has it ready for this size.</summary>
    public void DrawAhead(XSize size) => _ahead = (size, Draw(size));

    /// <summary>A PDF with one page that shows nothing but the profile.</summary>
    /// <param name="size">In points of the page that it will stand on.</param>
    public byte[] Draw(XSize size)
    {
        if (_ahead is { } ahead && ahead.Size == size) return ahead.Pdf;
        var scale = graphScale * Math.Max(1, WidthWithWholeLetters / size.Width);
        var (width, height) = ((int)(size.Width * scale), (int)(size.Height * scale));
        using var plot = StrokeRenderInstructionFactory.GenerateInstructionPackage(plotModel, width, height, isForPaper: true);
        return PdfDrawing.Draw([(new(width, height), plot.Paint)]);
    }
}
