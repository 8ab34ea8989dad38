using OxyPlot;
using OxyPlot.Annotations;
using static Corvane.LogBook.Graph.GraphSeriesCategoryResolver;

namespace Corvane.LogBook.Graph;

/// <summary>
/// Takes the annotations of hidden series out of a model and puts the same ones back. Milestones go with the depth or
/// the tanks that they belong to. The markers between dives in a row, which belong to no dive, stay.
/// </summary>
internal sealed class GraphAnnotationToggleController
{
    private readonly Dictionary<GraphSeriesType, List<Annotation>> _hidden = [];

    /// <summary>Takes the annotations of all series that the diver has hidden out of a new model.</summary>
    public void SetDefaultAnnotations(PlotModel plotModel)
    {
        _hidden.Clear();
        foreach (var type in StandardAnnotationSeries.Concat(MilestoneAnnotationSeries))
            if (!GraphPreferences.GetGraphTogglePreference(type)) ToggleAnnotationType(plotModel, type, toggleIsActive: false);
    }

    public void ToggleAnnotationType(PlotModel plotModel, GraphSeriesType seriesType, bool toggleIsActive)
    {
        if (toggleIsActive)
        {
            if (!_hidden.Remove(seriesType, out var annotations)) return;
            foreach (var annotation in annotations) plotModel.Annotations.Add(annotation);
        }
        else if (!_hidden.ContainsKey(seriesType))
        {
            _hidden[seriesType] = [.. plotModel.Annotations.Where(annotation => annotation.Tag is GraphSeriesType type && type == seriesType && annotation.ToolTip is not "")];
            foreach (var annotation in _hidden[seriesType]) plotModel.Annotations.Remove(annotation);
        }
    }
}
