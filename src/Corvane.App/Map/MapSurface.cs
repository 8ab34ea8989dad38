using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;
using Avalonia.Threading;
using Corvane.Dives;
using Corvane.LogBook.Map;

namespace Corvane.App.Map;

/// <summary>Draws the map, and handles mouse, fingers and keyboard on it.</summary>
internal sealed class MapSurface : Control
{
    /// <summary>How far a press may travel and still be a tap. One that travels further moves the map.</summary>
    private const double DragThreshold = 15;
    private const double KeyStep = 96;
    private const double WheelStep = 0.25;

    private static readonly PersistentMapTileCache Cache = new();

    private readonly CVMapGestures _gestures;
    private readonly List<(IPointer Pointer, Point Point)> _touches = [];
    private Point? _press;
    private bool _isFrameAsked;
    private bool _wasIncomplete;

    public MapSurface()
    {
        (ClipToBounds, Focusable) = (true, true);
        (_gestures, Markers) = (new(View), new(View));
        View.Changed += InvalidateVisual;
        // Drawing ends the downloads that have left the view. This event comes then, but nothing may ask for another picture while one
        // is drawn.
        Tiles.Changed += () => Dispatcher.UIThread.Post(InvalidateVisual);
    }

    public event Action<MapSpot>? SpotTapped;

    /// <summary>The diver moves or zooms the map by hand.</summary>
    public event Action? Dragged;

    /// <summary>Comes with the new value of <see cref="CVMapTileController.IsIncomplete"/>.</summary>
    public event Action<bool>? IsIncompleteChanged;

    public CVMapController View { get; } = new();

    public CVMapTileController Tiles { get; } = new(Cache);

    public MapMarkers Markers { get; }

    public MapWaypoint? Highlighted
    {
        get;
        set
        {
            field = value;
            InvalidateVisual();
        }
    }

    /// <summary>Whether the diver can move and zoom the map. Otherwise it can only be tapped.</summary>
    public bool IsMovable { get; set; } = true;

    public override void Render(DrawingContext context)
    {
        if (Bounds.Width < 1 || Bounds.Height < 1) return;
        var tiles = Tiles.DisplayTiles(View.GetTiles());
        context.Custom(new MapPicture(new Rect(Bounds.Size), tiles, [.. Markers.InView], Highlighted));
        if (Tiles.IsIncomplete == _wasIncomplete) return;
        _wasIncomplete = !_wasIncomplete;
        // Posted, since no control may change while the window is being drawn.
        Dispatcher.UIThread.Post(() => IsIncompleteChanged.Raise(_wasIncomplete));
    }

    /// <summary>A map that is out of sight keeps no tiles in memory and loads none.</summary>
    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Tiles.RemoveAllTiles();
    }

    protected override void OnSizeChanged(SizeChangedEventArgs e)
    {
        base.OnSizeChanged(e);
        View.SetSize(e.NewSize.Width, e.NewSize.Height);
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e.Handled || !IsMovable) return;
        e.Handled = true;
        switch (e.Key)
        {
            case Key.Left: View.PanTheMap(KeyStep, 0); break;
            case Key.Right: View.PanTheMap(-KeyStep, 0); break;
            case Key.Up: View.PanTheMap(0, KeyStep); break;
            case Key.Down: View.PanTheMap(0, -KeyStep); break;
            case Key.Add or Key.OemPlus or Key.PageUp: View.ZoomTheMap(zoomIn: true); break;
            case Key.Subtract or Key.OemMinus or Key.PageDown: View.ZoomTheMap(zoomIn: false); break;
            default: e.Handled = false; return;
        }

        Dragged.Raise();
    }

    protected override void OnPointerWheelChanged(PointerWheelEventArgs e)
    {
        base.OnPointerWheelChanged(e);
        if (!IsMovable || e.Delta.Y == 0) return;
        e.Handled = true;
        View.ScaleTheMap(1 + e.Delta.Y * WheelStep, At(e.GetPosition(this)));
        Dragged.Raise();
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        base.OnPointerPressed(e);
        _press = _touches.Count == 0 ? e.GetPosition(this) : null;
        if (!IsMovable) return;
        Focus();
        // A list around the map would take the touch for itself, to scroll.
        e.PreventGestureRecognition();
        if (e.Properties.IsLeftButtonPressed) _touches.Add((e.Pointer, e.GetPosition(this)));
        if (_touches.Count > 1) Dragged.Raise();
        ProcessTouches();
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        base.OnPointerMoved(e);
        MoveTouch(e);
    }

    protected override void OnPointerReleased(PointerReleasedEventArgs e)
    {
        base.OnPointerReleased(e);
        MoveTouch(e);
        ProcessMoves();
        if (_press is null) return;
        _press = null;
        var point = e.GetPosition(this);
        SpotTapped.Raise(new MapSpot(point, View.PositionToLocation(At(point)), Markers.Find(At(point))));
    }

    /// <summary>Comes after every press, also when it ends outside the window or is taken over by another control.</summary>
    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        base.OnPointerCaptureLost(e);
        _press = null;
        ProcessMoves();
        if (_touches.RemoveAll(touch => touch.Pointer == e.Pointer) > 0) ProcessTouches();
    }

    private static (double X, double Y) At(Point point) => (point.X, point.Y);

    private void MoveTouch(PointerEventArgs e)
    {
        var point = e.GetPosition(this);
        if (_press is { } press && Point.Distance(press, point) > DragThreshold)
        {
            _press = null;
            if (_touches.Count > 0) Dragged.Raise();
        }

        var touch = _touches.FindIndex(touch => touch.Pointer == e.Pointer);
        if (touch < 0 || _touches[touch].Point == point) return;
        _touches[touch] = (e.Pointer, point);
        if (_isFrameAsked) return;
        _isFrameAsked = true;
        TopLevel.GetTopLevel(this)?.RequestAnimationFrame(_ => ProcessMoves());
    }

    /// <summary>Moves the map once per frame, however often the fingers have moved.</summary>
    private void ProcessMoves()
    {
        if (!_isFrameAsked) return;
        _isFrameAsked = false;
        ProcessTouches();
    }

    private void ProcessTouches() => _gestures.Process([.. _touches.Select(touch => At(touch.Point))]);
}
