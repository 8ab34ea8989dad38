/*
 * Draws readings that may be interrupted, as one line per dive. CreateSeries does the conversion
 * and is also used for tank pressures and for ranges of many dives, so a change there reaches
 * those graphs too. The axis is created or widened separately from the data's own limits.
 */
using OxyPlot;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws a curve with gaps.</summary>
internal sealed class PlotValidPointsAxis : IPlotWithPlot
{
    /// <summary>A line of the readings, with the texts in its gaps.</summary>
    public static AiLineSeries CreateSeries(GraphValidPointsData readings)
    {
        var series = new AiLineSeries
        {
            ValidDataPointSets = readings.ValidDataPointSets.ConvertAll(run => run.ToDataPoints()),
            AiMessagePoints = readings.AiMessagePoints,
        };
        // Points gets the full list of samples, in addition to the separate runs set above.
        series.Points.AddRange(readings.SamplePoints.ToDataPoints());
        return series;
    }

    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not GraphValidPointsData readings) return;
        // One line per dive, so the count of existing lines is this dive's index.
        var dive = GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer);
        AddLine(CreateSeries(readings), seriesType, GraphSeriesSubtype.None, plotModel, styleContainer, dive, diveName);
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not GraphValidPointsData readings) return;
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, readings.MaxValue, readings.MinValue);
        // The stored preference is applied only when the axis is created; a further dive leaves
        // its visibility alone.
        if (created is not null && seriesType == GraphSeriesType.GF99) created.IsAxisVisible = GraphPreferences.GetGraphTogglePreference(seriesType);
    }
}
