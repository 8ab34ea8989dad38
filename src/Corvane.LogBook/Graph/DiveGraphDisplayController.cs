using Corvane.Dives;
using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Makes the plot of the dives on show, and keeps it in step with what the diver chooses.</summary>
public sealed class DiveGraphDisplayController
{
    private readonly GraphStyleContainer _styleContainer = new(GraphStyles.Screen);
    private readonly GraphAnnotationToggleController _annotations = new();
    private IReadOnlyList<string> _diveIds = [];
    private IReadOnlyList<GraphableDataContainer> _dives = [];

    /// <summary>
    /// Raised when there is a new plot, or none any more. The argument is true when it shows the same dives in the same way as the
    /// former plot.
    /// </summary>
    public event Action<bool>? PlotModelChanged;

    /// <summary>None while there is nothing to show.</summary>
    public PlotModel? PlotModel { get; private set; }

    /// <summary>All series, each with whether one of the dives has something to show for it; empty without dives.</summary>
    public IReadOnlyDictionary<GraphSeriesType, bool> ValidSeries { get; private set; } = new Dictionary<GraphSeriesType, bool>();

    public GraphDisplayType DisplayType => _styleContainer.GraphDisplayType;

    /// <param name="dives">All that are selected; how many of them are drawn depends on the way they are shown.</param>
    /// <param name="samples">The samples of each dive.</param>
    public void DisplayDives(IReadOnlyList<DiveLog> dives, IReadOnlyList<IReadOnlyList<DiveLogSample>> samples)
    {
        if (dives.Count != samples.Count)
        {
            HideDisplay();
            return;
        }

        var ids = dives.Select(DiveLogSerialNumberUtil.GetDiveID).ToList();
        var areSame = ids.SequenceEqual(_diveIds);
        _diveIds = ids;
        var validSeries = ValidSeriesMapRetriever.GetGraphValidityMap(dives);
        _dives = DiveLogToGraphConverter.ConvertDivesToGraphableData(dives, samples, validSeries);
        ValidSeries = validSeries.Keys.ToDictionary(type => type, type => _dives.Any(dive => dive.GraphableData.ContainsKey(type)));
        SetPlotModelWithData(keepsView: areSame);
    }

    public void HideDisplay() => DisplayDives([], []);

    public void UpdateGraphDisplayType(GraphDisplayType displayType)
    {
        _styleContainer.GraphDisplayType = displayType;
        // Dives in a row need no dashes to be told apart.
        _styleContainer.DistinguishMultigraphLines = displayType != GraphDisplayType.Sequential;
        SetPlotModelWithData(keepsView: false);
    }

    /// <summary>Makes the plot anew with the changed preferences.</summary>
    public void GraphPreferencesChanged() => SetPlotModelWithData(keepsView: true);

    /// <summary>Changes the plot that is shown, without making a new one.</summary>
    public void ToggleGraphSeriesTypeVisible(GraphSeriesType seriesType, bool isVisible)
    {
        GraphPreferences.UpdateGraphTogglePreference(seriesType, isVisible);
        if (PlotModel is null) return;
        _annotations.ToggleAnnotationType(PlotModel, seriesType, isVisible);
        PlotModelDataHandler.SetSeriesVisible(PlotModel, seriesType, isVisible);
        PlotModel.InvalidatePlot(false);
    }

    private void SetPlotModelWithData(bool keepsView)
    {
        var shown = DiveGraphDataConverter.GetModifiedDataForDisplayType([.. _dives.Take(MultiGraphUtil.GetMaximumGraphsForDisplayType(DisplayType))], DisplayType);
        var plotModel = PlotModelFabricator.InitializeNewPlotModel(GraphStyles.Screen);
        PlotModelDataHandler.SetPlotModelWithGraphableData(shown, plotModel, _styleContainer, GraphStyles.Screen);
        if (PlotSeriesAxisTime.GetExistingTimeAxis(plotModel) is { } timeAxis)
        {
            PlotMilestoneAxisUtil.AddMilestoneDataToPlotModel(plotModel, GraphMilestoneAssembler.AssembleMilestoneData(shown, _styleContainer));
            _annotations.SetDefaultAnnotations(plotModel);
            if (keepsView && PlotModel is not null && PlotSeriesAxisTime.GetExistingTimeAxis(PlotModel) is { } former && former.IsZoomedIn)
                timeAxis.Zoom(former.ActualMinimum, former.ActualMaximum);
            PlotModel = plotModel;
        }
        else
        {
            PlotModel = null;
        }

        PlotModelChanged.Raise(keepsView);
    }
}
