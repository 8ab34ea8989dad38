/*
 * Draws ascent samples as bars with separate fills above and below zero. The colours are looked up
 * by key in the style container, so all four keys must exist there. The axis is symmetric, and its
 * step and unit are set only when it is created.
 */
using OxyPlot;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws the ascent rate as bars, descents below zero.</summary>
public sealed class PlotSeriesAxisAscent : IPlotWithPlot
{
    private const int Steps = 5;

    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveNumber)
    {
        if (sampleDataObject is not GraphAscentData ascent) return;
        var colours = styleContainer.SeriesColourMap;
        var series = new LinearColourBarSeries
        {
            Title = GraphSeriesLocalizations.GetTranslationForSeries(seriesType),
            YAxisKey = DiveGraphPlotAxisUtils.GetAxisKey(seriesType),
            FillColor = colours["ascent_fill_pos"],
            FillColorDeep = colours["ascent_fill_pos_deep"],
            NegativeFillColor = colours["ascent_fill_neg"],
            NegativeFillColorDeep = colours["ascent_fill_neg_deep"],
            BarWidth = 100,
            MaximumY = ascent.MaxAscent,
        };
        // Comes after the fills are set, because hovering changes the colours and ResetColour
        // later has to undo that.
        series.SetOriginalColoursToCurrent();
        series.Points.AddRange(ascent.AscentSamples.ToDataPoints());
        AddSeries(series, seriesType, plotModel, styleContainer, GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer), diveNumber);
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not GraphAscentData ascent) return;
        // With a MaxAscent of 20 the axis covers -20 to 20, which keeps zero in the middle.
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, ascent.MaxAscent, -ascent.MaxAscent);
        if (created is null) return;
        // The span passed is the whole height, 2 * 20 = 40 in that case.
        PlotLinearAxisUtil.SetAxisStep(created, 2 * ascent.MaxAscent, Steps);
        // Freedives are labelled per second and other dives per minute; the dive that creates the
        // axis decides.
        created.Unit = SettingDefinitions.FriendlyLengthUnit(Settings.LengthUnit) + (ascent.IsFreedive ? "/s" : "/min");
    }
}
