using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>The look of a graph: on the screen, on a dive's card or on a printed page.</summary>
public sealed record GraphStyleModel
{
    /// <summary>Whether the diver can show and hide series. Without a menu all are shown.</summary>
    public bool HasSeriesMenu { get; init; }

    public required IReadOnlyDictionary<string, OxyColor> SeriesColourMap { get; init; }
    public required OxyColor TextColour { get; init; }
    public required OxyColor BackgroundPlotColor { get; init; }

    /// <summary>A small graph has few numbers at its axes and no titles.</summary>
    public bool IsSmall { get; init; }

    public required double DefaultFontSize { get; init; }

    /// <summary>The least distance between two marks of the time axis.</summary>
    public required int TimeIntervalLength { get; init; }

    public required OxyThickness PlotMargins { get; init; }
}
