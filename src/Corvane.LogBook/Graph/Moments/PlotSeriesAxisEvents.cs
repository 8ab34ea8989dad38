/*
 * Turns each entry of a series' event data into a vertical annotation, and requests the axis for
 * that series type in a separate call. The two methods share no state, so a caller has to pass
 * both the same series type and plot.
 */
using OxyPlot;
using static Corvane.LogBook.Graph.DiveGraphPlotLineAnnotationCreator;

namespace Corvane.LogBook.Graph;

/// <summary>Draws events, gas switches and pump states as vertical lines.</summary>
internal sealed class PlotSeriesAxisEvents : IPlotWithPlot
{
    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        // Data of another kind, or null, adds no lines.
        if (sampleDataObject is not GraphEventData events) return;
        foreach (var moment in events.EventDataObjectList)
        {
            // Only Events looks at the tag, and without one its line is light gray. Other types
            // ignore it, and the style's map must hold their key or the lookup throws.
            var colour = (seriesType, moment.TagInfoEvent) switch
            {
                (GraphSeriesType.Events, { } tag) => PlotTagEventColours.TagTypeToColour(tag.TagType),
                (GraphSeriesType.Events, null) => OxyColors.LightGray,
                _ => styleContainer.SeriesColourMap[GraphSeriesDictionaries.GraphColourKeys[seriesType]],
            };
            plotModel.Annotations.Add(CreateLineAnnotation(moment.TimePoint, moment.Message, seriesType, seriesType, colour, diveName));
        }
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel) => AddLinearAnnotationAxis(
        seriesType, seriesType == GraphSeriesType.AveloPumpingStatus ? "Avelo" : GraphSeriesLocalizations.GetTranslationForSeries(seriesType), plotModel);
}
