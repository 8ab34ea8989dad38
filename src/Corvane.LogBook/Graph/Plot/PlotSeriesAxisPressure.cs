using OxyPlot;
using static Corvane.LogBook.Graph.DiveGraphPlotLineSeriesUtils;

namespace Corvane.LogBook.Graph;

/// <summary>Draws the pressure of every tank.</summary>
internal sealed class PlotSeriesAxisPressure : IPlotWithPlot
{
    private const double TitleDistance = 2.5 * PlotGraphConstants.AxisTitleDistance;

    public void AddSeriesToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel, GraphStyleContainer styleContainer, string diveName)
    {
        if (sampleDataObject is not GraphPressureData pressures) return;
        // Every dive adds a line for each tank, also for those without readings: so the number of lines tells that of the dives.
        var dive = GetNumberOfExistingSeriesWithType(seriesType, plotModel, styleContainer) / pressures.TankInfo.Count;
        foreach (var (subType, tank) in GraphSeriesCategoryResolver.PressureSeriesTankSubtypes.Zip(pressures.TankInfo))
            AddLine(PlotValidPointsAxis.CreateSeries(tank), seriesType, subType, plotModel, styleContainer, dive, diveName);
    }

    public void AddAxisToPlotModel(GraphSeriesType seriesType, GraphSeriesData sampleDataObject, PlotModel plotModel)
    {
        if (sampleDataObject is not GraphPressureData pressures) return;
        var created = DiveGraphPlotAxisUtils.WidenOrCreateAxis(seriesType, plotModel, pressures.MaxPressure, pressures.MinPressure);
        if (created is not null) created.AxisTitleDistance = TitleDistance;
    }
}
