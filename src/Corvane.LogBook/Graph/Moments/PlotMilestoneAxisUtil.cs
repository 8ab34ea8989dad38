/*
 * Adds finished milestone lines to a plot, then requests one axis for the Milestones type, even
 * when the list is empty.
 */
using OxyPlot;
using OxyPlot.Annotations;

namespace Corvane.LogBook.Graph;

internal static class PlotMilestoneAxisUtil
{
    public static void AddMilestoneDataToPlotModel(PlotModel plotModel, IReadOnlyList<LineAnnotation> milestoneData)
    {
        foreach (var milestone in milestoneData) plotModel.Annotations.Add(milestone);
        DiveGraphPlotLineAnnotationCreator.AddLinearAnnotationAxis(GraphSeriesType.Milestones, "Milestone", plotModel);
    }
}
