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
    private const double ReachOfHandleWithFinger = 24;

    private TrackerHitResult? _current, _anchor, _moving;
    private bool _isDragging;

    /// <summary>Raised when the graph has to show another moment or stretch.</summary>
    public event Action? Changed;

    /// <summary>What a finger does; a mouse always reads and drags.</summary>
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

    /// <summary>Both ends of the stretch that is shown, if any.</summary>
    public (GraphInfoPanel Left, GraphInfoPanel Right)? Selection { get; private set; }

    /// <summary>The times of both ends, once the diver has let go of them.</summary>
    public (double Anchor, double Moving)? Stretch => _isDragging || Selection is null ? null : (_anchor!.DataPoint.X, _moving!.DataPoint.X);

    private static InfoPanelHoverTextPreference Texts => (InfoPanelHoverTextPreference)GraphPreferences.GetInfoPanelTextPreference();

    public void ShowAndUpdateInfoPanel(TrackerHitResult hit)
    {
        _current = hit;
        if (_isDragging)
        {
            var anchor = _anchor ??= hit;
            // A click may move the mouse a little: only a longer way is a drag.
            if (Selection is not null || !IsTooNarrow(hit)) UpdateSelection(anchor, hit);
        }

        if (Selection is null) Hover = new(hit, Read(hit));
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
    public bool IsOnHandle(ScreenPoint point, bool isFinger = false) => !_isDragging && Selection is { } ends
        && Math.Min(Math.Abs(point.X - ends.Left.Pointer.X), Math.Abs(point.X - ends.Right.Pointer.X)) <= (isFinger ? ReachOfHandleWithFinger : ReachOfHandle);

    /// <summary>Takes hold of the nearer end of the stretch that is shown, or begins another one.</summary>
    public void BeginUserSelection(ScreenPoint point, bool isFinger = false)
    {
        if (isFinger && InteractionType != GraphInteractionType.Selection) return;
        if (!IsOnHandle(point, isFinger)) ShowMomentAgain();
        // The end that is held moves, so the other one becomes the anchor.
        else if (Math.Abs(point.X - _anchor!.Position.X) < Math.Abs(point.X - _moving!.Position.X)) (_anchor, _moving) = (_moving, _anchor);
        _anchor ??= _current;
        _isDragging = true;
    }

    public void Select(TrackerHitResult anchor, TrackerHitResult moving)
    {
        UpdateSelection(anchor, moving);
        Changed.Raise();
    }

    /// <summary>The diver lets go. A stretch that is too narrow was a click and goes away.</summary>
    public void EndSelectionUpdate()
    {
        if (!_isDragging) return;
        _isDragging = false;
        if (IsTooNarrow(_moving)) ShowMomentAgain();
    }

    public void ResetZoomFeature()
    {
        (_anchor, _moving, _isDragging) = (null, null, false);
        (Hover, Selection) = (null, null);
        Changed.Raise();
    }

    private static List<InfoPanelLine> Read(TrackerHitResult hit)
        => Texts == InfoPanelHoverTextPreference.None ? [] : GraphTrackerHitDataManager.GetInterpretedDataForHitResult(hit, Texts == InfoPanelHoverTextPreference.HoverOnly);

    private bool IsTooNarrow(TrackerHitResult? hit) => _anchor is null || hit is null || Math.Abs(hit.Position.X - _anchor.Position.X) < NarrowestStretch;

    /// <summary>Shows the moment under the pointer in place of a stretch.</summary>
    private void ShowMomentAgain()
    {
        ResetZoomFeature();
        if (_current is not null) ShowAndUpdateInfoPanel(_current);
    }

    private void UpdateSelection(TrackerHitResult anchor, TrackerHitResult moving)
    {
        (_anchor, _moving, Hover) = (anchor, moving, null);
        var (isSilent, hoverOnly) = (Texts == InfoPanelHoverTextPreference.None, Texts == InfoPanelHoverTextPreference.HoverOnly);
        var first = new GraphInfoPanel(anchor, isSilent ? [] : GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithMaxMin(anchor, moving, hoverOnly));
        var second = new GraphInfoPanel(moving, isSilent ? [] : GraphTrackerHitDataManager.GetInterpretedDataBetweenResultsWithAverage(anchor, moving, hoverOnly));
        Selection = first.Pointer.X < second.Pointer.X ? (first, second) : (second, first);
    }
}
