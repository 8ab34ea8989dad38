using OxyPlot;

namespace Corvane.LogBook.Graph;

/// <summary>
/// Follows the pointer over the graph: it reads the values at a moment, or drags out a stretch of the dive and reads
/// those at both ends, with the figures of all that lies between.
/// </summary>
public sealed class GraphUserSelectedDataDisplayController
{
    private const double NarrowestStretch = 10;
    private const double ReachOfHandle = 8;

    private TrackerHitResult? _current, _anchor, _moving;
    private bool _isDragging;

    /// <summary>Something else is to be shown.</summary>
    public event Action? Changed;

    public GraphInteractionType InteractionType
    {
        get;
        set
        {
            field = value;
            ResetZoomFeature();
        }
    }

    /// <summary>The moment under the pointer, unless a stretch is shown.</summary>
    public GraphInfoPanel? Hover { get; private set; }

    /// <summary>Both ends of the stretch.</summary>
    public (GraphInfoPanel Left, GraphInfoPanel Right)? Selection { get; private set; }

    /// <summary>The times of both ends, once the diver has let go of them.</summary>
    public (double Anchor, double Moving)? Stretch => _isDragging || Selection is null ? null : (_anchor!.DataPoint.X, _moving!.DataPoint.X);

    private static InfoPanelHoverTextPreference Texts => (InfoPanelHoverTextPreference)GraphPreferences.GetInfoPanelTextPreference();

    public void ShowAndUpdateInfoPanel(TrackerHitResult hit)
    {
        _current = hit;
        if (_isDragging) UpdateSelection(hit);
        else if (Selection is null) Hover = new(hit, InteractionType == GraphInteractionType.Hover ? Read(hit) : []);
        Changed.Raise();
    }

    public void HideHoverInfoPanel()
    {
        _current = null;
        if (Hover is null) return;
        Hover = null;
        Changed.Raise();
    }

    /// <summary>Whether an end of the stretch can be taken hold of here.</summary>
    public bool IsOnHandle(ScreenPoint point) => !_isDragging && Selection is { } ends
        && Math.Min(Math.Abs(point.X - ends.Left.Pointer.X), Math.Abs(point.X - ends.Right.Pointer.X)) <= ReachOfHandle;

    /// <summary>Begins a stretch, or takes hold of the nearer end of the one that is shown.</summary>
    public void BeginUserSelection(ScreenPoint point)
    {
        if (InteractionType != GraphInteractionType.Selection) return;
        if (Selection is null)
        {
            _anchor = _current;
            _isDragging = true;
        }
        else if (IsOnHandle(point))
        {
            // The other end stays.
            if (Math.Abs(point.X - _anchor!.Position.X) < Math.Abs(point.X - _moving!.Position.X)) (_anchor, _moving) = (_moving, _anchor);
            _isDragging = true;
        }
    }

    public void Select(TrackerHitResult anchor, TrackerHitResult moving)
    {
        _anchor = anchor;
        UpdateSelection(moving);
        Changed.Raise();
    }

    /// <summary>What is too narrow to be meant goes again.</summary>
    public void EndSelectionUpdate()
    {
        if (!_isDragging) return;
        _isDragging = false;
        if (_anchor is null || _moving is null || Math.Abs(_moving.Position.X - _anchor.Position.X) < NarrowestStretch) ResetZoomFeature();
    }

    public void ResetZoomFeature()
    {
        (_anchor, _moving, _isDragging) = (null, null, false);
        (Hover, Selection) = (null, null);
        Changed.Raise();
    }

    private static List<InfoPanelLine> Read(TrackerHitResult hit)
        => Texts == InfoPanelHoverTextPreference.None ? [] : GraphTrackerHitDataManager.GetInterpretedDataForHitResult(hit, Texts == InfoPanelHoverTextPreference.HoverOnly);

    private void UpdateSelection(TrackerHitResult hit)
    {
        _anchor ??= hit;
        _moving = hit;
        Hover = null;
        var (isSilent, hoverOnly) = (Texts == InfoPanelHoverTextPreference.None, Texts == InfoPanelHoverTextPreference.HoverOnly);
        var anchor = new GraphInfoPanel(_anchor, isSilent ? [] : GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithMaxMin(_anchor, hit, hoverOnly));
        var moving = new GraphInfoPanel(hit, isSilent ? [] : GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithAverage(_anchor, hit, hoverOnly));
        Selection = anchor.Pointer.X < moving.Pointer.X ? (anchor, moving) : (moving, anchor);
    }
}
