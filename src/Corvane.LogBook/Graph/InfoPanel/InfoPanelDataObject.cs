using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>What a series or an annotation says about a moment of a dive. All texts may hold colour tags.</summary>
/// <param name="Source">The series or the annotation.</param>
internal sealed record InfoPanelDataObject(PlotElement Source, GraphSeriesType SeriesType, string Title, string Value)
{
    /// <summary>The series stands out under the pointer.</summary>
    public bool IsHoveredOver { get; init; }

    /// <summary>A further line below, such as the time to the surface below the next stop.</summary>
    public InfoPanelLine? Details { get; init; }
}
