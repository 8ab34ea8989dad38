using OxyPlot;
using OxyPlot.Series;

namespace Corvane.LogBook.Graph;

/// <summary>A moment on the graph and what is said about it; without lines only the moment is marked.</summary>
public sealed record GraphInfoPanel(TrackerHitResult Hit, IReadOnlyList<InfoPanelLine> Lines)
{
    public ScreenPoint Pointer => Hit.Position;

    /// <summary>The point of the dive's profile at that moment.</summary>
    public ScreenPoint OnProfile => ((XYAxisSeries)Hit.Series).Transform(Hit.DataPoint);
}
