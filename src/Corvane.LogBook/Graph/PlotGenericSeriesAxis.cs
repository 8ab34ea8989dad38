/*
 * Draws a plain curve as one line per dive, with the number format chosen by series type. The
 * number of lines already present serves as the dive's index. The axis is created for the first
 * dive and widened for later ones.
 */
using OxyPlot;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws one curve.</summary>
public sealed class PlotGenericSeriesAxis : IPlotWithPlot
{
    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveNumber)
    {
        if (sampleDataObject is not LineGraphGenericSeriesData curve) return;
        // A value of 1.26 reads 1.26 for CO2, 1 for Cns and 1.3 for the others.
        var series = new FormattedLineSeries
        {
            NumberFormatString = seriesType switch
            {
                GraphSeriesType.CO2 => "0.00",
                GraphSeriesType.Cns => "0",
                _ => "0.0",
            },
        };
        series.Points.AddRange(curve.SamplePoints.ToDataPoints());
        AddLine(
            series, seriesType, GraphSeriesSubtype.None, plotModel, styleContainer, GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer), diveNumber);
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not LineGraphGenericSeriesData curve) return;
        // MaxValue is a point, so its Y is taken, while MinValue is already a number.
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, curve.MaxValue.Y, curve.MinValue);
        // Depth needs its special set-up once, on the new axis.
        if (created is not null && seriesType == GraphSeriesType.Depth) DiveGraphPlotAxisUtils.SetAxisAsDepth(created);
    }
}
