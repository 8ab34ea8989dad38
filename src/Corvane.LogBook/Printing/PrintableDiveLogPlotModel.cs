using OxyPlot;

namespace Corvane.LogBook.Printing;

/// <summary>The profile of one dive for paper.</summary>
/// <param name="GraphScale">How many units of the plot one point of the page has.</param>
internal sealed record PrintableDiveLogPlotModel(PlotModel PlotModel, float GraphScale);
