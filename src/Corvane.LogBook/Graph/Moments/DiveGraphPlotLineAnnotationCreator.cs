using OxyPlot;
using OxyPlot.Annotations;
using OxyPlot.Axes;

namespace Corvane.LogBook.Graph;

/// <summary>Vertical lines that mark moments of a dive.</summary>
internal static class DiveGraphPlotLineAnnotationCreator
{
    /// <param name="timePoint">Seconds since the start of the dive.</param>
    /// <param name="message">Written along the line.</param>
    /// <param name="axisType">The kind of annotation, by whose axis the info panel names it.</param>
    /// <param name="seriesType">The series with which the line is shown and hidden.</param>
    /// <param name="colour">The line's colour.</param>
    /// <param name="diveName">The dive it belongs to.</param>
    public static MomentAnnotation CreateLineAnnotation(
        double timePoint, string message, GraphSeriesType axisType, GraphSeriesType seriesType, OxyColor colour, string diveName) => new()
        {
            Type = LineAnnotationType.Vertical,
            X = timePoint,
            XAxisKey = PlotGraphConstants.XAxisKeyTime,
            YAxisKey = DiveGraphPlotAxisUtils.GetAxisKey(axisType),
            Layer = AnnotationLayer.AboveSeries,
            LineStyle = LineStyle.Automatic,
            StrokeThickness = 2,
            Color = colour,
            Text = message,
            TextOrientation = AnnotationTextOrientation.Vertical,
            TextMargin = 100,
            Tag = seriesType,
            ToolTip = diveName,
        };

    /// <summary>Annotations need a value axis of their own; its title names them in the info panel.</summary>
    public static void AddLinearAnnotationAxis(GraphSeriesType axisType, string title, PlotModel plotModel)
    {
        if (DiveGraphPlotAxisUtils.GetExistingAxisForSeriesType(axisType, plotModel) is not null) return;
        plotModel.Axes.Add(new LinearAxis
        {
            Position = AxisPosition.Right,
            Title = title,
            Key = DiveGraphPlotAxisUtils.GetAxisKey(axisType),
            Minimum = 0,
            Maximum = 0,
            IsAxisVisible = false,
            IsZoomEnabled = false,
        });
    }
}
