namespace Corvane.LogBook.Usage;

/// <summary>Finds out which panel of the phone's dive details is in view while the diver scrolls.</summary>
/// <param name="track">Is told each panel that comes into view.</param>
public sealed class MobileDiveDetailsAnalytics(Action<TrackableWindows> track)
{
    private const double AtTop = 0.98;
    private const double NearTop = 0.95;
    private const double LeastMove = 0.06;

    private double _lastAnalyticsScrollOffsetAssessed = -1;
    private TrackableWindows _lastWindowReported;

    /// <param name="value">Where the scroll bar stands: 1 at the top, 0 at the end.</param>
    /// <param name="offset">How far the content has been moved up.</param>
    /// <param name="panels">From top to bottom.</param>
    public void Follow(double value, double viewportHeight, double offset, IReadOnlyList<MobileDiveDetailsPanel> panels)
    {
        if (value < AtTop && Math.Abs(value - _lastAnalyticsScrollOffsetAssessed) < LeastMove) return;
        var middle = (viewportHeight / 2) + offset;
        var inFocus = value > AtTop && panels is [{ IsShown: true, IsExpanded: true } first, ..]
            ? first
            : panels.FirstOrDefault(panel => panel.IsShown && (value >= NearTop || (middle > panel.Top && middle <= panel.Top + panel.Height)));
        if (inFocus is not { IsExpanded: true } || inFocus.Window == _lastWindowReported) return;
        track(inFocus.Window);
        (_lastAnalyticsScrollOffsetAssessed, _lastWindowReported) = (value, inFocus.Window);
    }
}
