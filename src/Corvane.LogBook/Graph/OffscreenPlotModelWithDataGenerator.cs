using Corvane.Dives;
using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>The plot of one dive for a card or a printed page.</summary>
internal static class OffscreenPlotModelWithDataGenerator
{
    public static PlotModel GetPlotModelWithData(DiveLog diveLog, IReadOnlyList<DiveLogSample> records, GraphSeriesType seriesEnabled, GraphStyleModel style)
    {
        var plotModel = PlotModelFabricator.InitializeNewPlotModel(style);
        var data = DiveLogToGraphConverter.GetSingleDiveGraphDataFromBitFlags(diveLog, records, seriesEnabled);
        PlotModelDataHandler.SetPlotModelData(data, plotModel, new GraphStyleContainer(style), style, diveName: "");
        // Here no pointer can bring out a text that found no place, so all moments count as pointed at.
        foreach (var moment in plotModel.Annotations.OfType<MomentAnnotation>()) moment.IsHovered = true;
        if (!style.IsSmall) return plotModel;
        foreach (var axis in plotModel.Axes) (axis.Title, axis.Unit, axis.MajorStep) = (null, null, axis.MajorStep * 2);
        return plotModel;
    }
}
