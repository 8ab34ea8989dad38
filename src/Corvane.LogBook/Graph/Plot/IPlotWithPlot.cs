using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Puts a dive's data of one series type into a plot model.</summary>
public interface IPlotWithPlot
{
    void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName);

    /// <summary>Creates the axis of the series or widens it to what this dive needs.</summary>
    void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel);
}
