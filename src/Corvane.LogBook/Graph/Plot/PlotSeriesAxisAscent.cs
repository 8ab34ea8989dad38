/*
 * Draws ascent samples as coloured bars on an axis that runs equally far above and below zero. The
 * first dive creates the axis and stores its unit there. Later dives compare their own unit with
 * it through ScaleOf, and both their bars and their limits are converted before use.
 */
using OxyPlot;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws the ascent rate as bars, descents below zero.</summary>
internal sealed class PlotSeriesAxisAscent : IPlotWithPlot
{
    private const int Steps = 5;
    private const float SecondsPerMinute = 60;

    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not GraphAscentData ascent) return;
        var (colours, scale) = (styleContainer.SeriesColourMap, ScaleOf(ascent, plotModel));
        var series = new LinearColourBarSeries
        {
            Title = GraphSeriesLocalizations.GetTranslationForSeries(seriesType),
            YAxisKey = DiveGraphPlotAxisUtils.GetAxisKey(seriesType),
            FillColor = colours["ascent_fill_pos"],
            FillColorDeep = colours["ascent_fill_pos_deep"],
            NegativeFillColor = colours["ascent_fill_neg"],
            NegativeFillColorDeep = colours["ascent_fill_neg_deep"],
            BarWidth = 100,
            MaximumY = ascent.MaxAscent * scale,
        };
        // Has to follow the initializer, as the fills set there are to count as the original
        // colours.
        series.SetOriginalColoursToCurrent();
        series.Points.AddRange(ascent.AscentSamples.ConvertAll(sample => new DataPoint(sample.X, sample.Y * scale)));
        AddSeries(series, seriesType, plotModel, styleContainer, GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer), diveName);
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not GraphAscentData ascent) return;
        var fastest = ascent.MaxAscent * ScaleOf(ascent, plotModel);
        // The scaled limit is used on both sides, so zero stays in the middle.
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, fastest, -fastest);
        if (created is null) return;
        // A new axis means ScaleOf found none and returned 1, so MaxAscent needs no conversion
        // here.
        PlotLinearAxisUtil.SetAxisStep(created, 2 * ascent.MaxAscent, Steps);
        // ScaleOf reads this text for later dives, so both must build it with UnitOf.
        created.Unit = UnitOf(ascent);
    }

    private static string UnitOf(GraphAscentData ascent) => SettingDefinitions.FriendlyLengthUnit(Settings.LengthUnit) + (ascent.IsFreedive ? "/s" : "/min");

    /// <summary>All dives share the unit of the first, whether that was a freedive or not.</summary>
    private static float ScaleOf(GraphAscentData ascent, PlotModel plotModel)
    {
        if (DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(GraphSeriesType.Ascent, plotModel) is not { } axis || axis.Unit == UnitOf(ascent)) return 1;
        // Reached only when the units differ: a freedive's 0.5 per second becomes 30 per minute,
        // and another dive's 30 per minute becomes 0.5 per second.
        return ascent.IsFreedive ? SecondsPerMinute : 1 / SecondsPerMinute;
    }
}
