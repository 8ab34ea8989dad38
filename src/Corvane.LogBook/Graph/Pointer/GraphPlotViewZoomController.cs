using OxyPlot;

namespace Corvane.LogBook.Graph;

public static class GraphPlotViewZoomController
{
    private const double ZoomMouseSensitivity = 0.15;

    public static double GetMouseWheelZoomChange(bool zoomingIn) => zoomingIn ? 1 + ZoomMouseSensitivity : 1 - ZoomMouseSensitivity;

    /// <summary>Zooms in or out around the moment at <paramref name="x"/> on the screen. The value axes show their whole range again.</summary>
    public static void ZoomAt(PlotModel plotModel, double x, double zoomChange)
    {
        foreach (var axis in plotModel.Axes)
        {
            if (!axis.IsZoomEnabled) axis.Reset();
            else axis.ZoomAt(zoomChange, axis.InverseTransform(x));
        }
    }
}
