namespace Corvane.LogBook.Map;

/// <summary>What fingers do to the map: one moves it, two zoom it. A mouse with its button down is a finger, too.</summary>
public sealed class CVMapGestures(CVMapController map)
{
    /// <summary>The square of the pixels that a finger may move and still only touch the map.</summary>
    private const double SwipeTolerance = 25;

    /// <summary>By how much the distance of two fingers has to change before they zoom.</summary>
    private const double ScaleTolerance = 1.1;

    private Gesture _gesture;
    private int _formerCount;
    private (double X, double Y) _start;
    private (double X, double Y) _former;
    private double _startDistance;
    private double _formerDistance;

    private enum Gesture
    {
        None,

        /// <summary>One of two fingers was lifted: what the other does now means nothing.</summary>
        Pending,
        Pan,
        Scale,
    }

    /// <summary>Called once a frame while fingers move, and whenever one comes or goes.</summary>
    /// <param name="touches">Where the fingers are, in the order in which they came.</param>
    public void Process(IReadOnlyList<(double X, double Y)> touches)
    {
        if (touches.Count != _formerCount)
        {
            _gesture = _formerCount > 1 && touches.Count < _formerCount ? Gesture.Pending : Gesture.None;
            _formerCount = touches.Count;
            if (touches.Count > 0) _start = touches[0];
            if (touches.Count > 1) _startDistance = Distance(touches);
            return;
        }

        if (_gesture == Gesture.None && touches.Count == 1) HandlePan(touches[0]);
        else if (_gesture == Gesture.None && touches.Count > 1) HandleScale(Distance(touches));
        if (_gesture == Gesture.Pan) ProcessPan(touches[0]);
        else if (_gesture == Gesture.Scale) ProcessScale(touches);
    }

    private static double Distance(IReadOnlyList<(double X, double Y)> touches) => double.Hypot(touches[0].X - touches[1].X, touches[0].Y - touches[1].Y);

    private void HandlePan((double X, double Y) touch)
    {
        var (right, down) = (touch.X - _start.X, touch.Y - _start.Y);
        if (right * right + down * down > SwipeTolerance) (_gesture, _former) = (Gesture.Pan, _start);
    }

    private void HandleScale(double distance)
    {
        var ratio = distance / _startDistance;
        if (double.IsFinite(ratio) && ratio is > ScaleTolerance or < 1 / ScaleTolerance) (_gesture, _formerDistance) = (Gesture.Scale, distance);
    }

    private void ProcessPan((double X, double Y) touch)
    {
        map.PanTheMap(touch.X - _former.X, touch.Y - _former.Y);
        _former = touch;
    }

    private void ProcessScale(IReadOnlyList<(double X, double Y)> touches)
    {
        var distance = Distance(touches);
        // There is no ratio to a distance of 0, so fingers that meet don't zoom.
        if (distance == 0) return;
        var ratio = _formerDistance == 0 ? 1 : distance / _formerDistance;
        _formerDistance = distance;
        // Small moves count for more, so that a level is not a matter of many pinches.
        var middle = ((touches[0].X + touches[1].X) / 2, (touches[0].Y + touches[1].Y) / 2);
        if (ratio != 1) map.ScaleTheMap(ratio < 1 ? ratio * 0.9 : ratio * 1.1, middle);
    }
}
