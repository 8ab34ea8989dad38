using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>Two fingers on the graph: it follows the first one, and zooms by the distance between them.</summary>
public sealed class TwoFingerGesture
{
    // In the units of the screen. Smaller moves are added up until they are as large.
    private const double SmallestMove = 0.1;

    private readonly SortedDictionary<int, (ScreenPoint Before, ScreenPoint Now)> _fingers = [];

    public bool IsInProgress => _fingers.Count > 1;

    public void Touch(int finger, ScreenPoint point)
    {
        _fingers[finger] = (point, point);
        foreach (var (other, (_, now)) in _fingers.ToList()) _fingers[other] = (now, now);
    }

    public void Lift(int finger) => _fingers.Remove(finger);

    /// <summary>Tells whether the graph has changed.</summary>
    public bool Move(int finger, ScreenPoint point, PlotModel plotModel)
    {
        if (!_fingers.TryGetValue(finger, out var moved)) return false;
        _fingers[finger] = (moved.Before, point);
        if (!IsInProgress || (point - moved.Before).Length < SmallestMove) return false;

        var (first, second) = (_fingers.Values.First(), _fingers.Values.ElementAt(1));
        var distance = first.Before.DistanceTo(second.Before);
        if (distance > 0) GraphPlotViewZoomController.ZoomAt(plotModel, first.Now.X, Math.Clamp(first.Now.DistanceTo(second.Now) / distance, 0.5, 2));
        plotModel.PanAllAxes(first.Now.X - first.Before.X, 0);
        foreach (var (other, (_, now)) in _fingers.ToList()) _fingers[other] = (now, now);
        return true;
    }
}
