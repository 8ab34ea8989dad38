using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Looks of the grid lines by their style type.</summary>
internal static class GraphGridLineStyleData
{
    private static readonly DataObjectStore Store = new DataObjectStore().Import("GraphGridlineStyles");

    /// <summary>No visible lines for an unknown type.</summary>
    public static DiveLogGridLineModel Get(int styleType) => Store.Get<DiveLogGridLineModel>(styleType) ?? new();
}

internal sealed record DiveLogGridLineModel
{
    public LineStyle MajorGridLineStyle { get; init; } = LineStyle.None;
    public LineStyle MinorGridLineStyle { get; init; } = LineStyle.None;
    public double MajorGridLineThickness { get; init; }
    public double MinorGridLineThickness { get; init; }

    /// <summary>As #AARRGGBB.</summary>
    public string MajorGridLineColour { get; init; } = "#00000000";

    public string MinorGridLineColour { get; init; } = "#00000000";
}
