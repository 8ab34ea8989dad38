/*
 * Acts as an Avalonia control and as OxyPlot's view at once. Input is translated and passed to the
 * controller, the zoom code or Selection; while IsLocked, presses, keys and the wheel leave the
 * plot alone. Whatever changes the view calls InvalidatePlot, which marks the layout as old, and
 * then ForgetStretch, which drops the selection and reads the hovered moment again. LayOut draws
 * the plot on demand, from Render or earlier if a screen position is needed, so invalidating must
 * come before reading.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;
using Corvane.App.Widgets;
using Corvane.LogBook.Graph;
using OxyPlot;

namespace Corvane.App.Graph;

/// <summary>Shows a plot, and passes mouse, fingers and keys on to the plot's controller and to the selection.</summary>
public sealed class PlotRenderInterface : Control, IPlotView
{
    private static readonly Cursor ResizeCursor = new(StandardCursorType.SizeWestEast);

    private readonly GraphKeyBindingController _controller = new();
    private readonly TwoFingerGesture _fingers = new();
    /// <summary>
    /// The last place of the pointer inside the plot area, or null. It also tells that the
    /// controller was sent an enter and is still owed a leave.
    /// </summary>
    private ScreenPoint? _hovered;

    // Drawn since the last change, but not yet on the screen.
    private StrokeRenderInstructionPackage? _picture;
    /// <summary>
    /// Whether the model was drawn for the present view and size. It stays true after the picture
    /// has gone to the screen, so positions can be read without drawing again.
    /// </summary>
    private bool _isLaidOut;

    public PlotRenderInterface()
    {
        Focusable = true;
        ClipToBounds = true;
    }

    public GraphUserSelectedDataDisplayController Selection { get; } = new();

    /// <summary>The menus over the graph. While one is open, the graph takes no input.</summary>
    public CVUI_OverlayController? Menus { get; set; }

    public PlotModel? ActualModel { get; private set; }

    Model? IView.ActualModel => ActualModel;

    public IController ActualController => _controller;

    public OxyRect ClientArea => new(0, 0, Bounds.Width, Bounds.Height);

    /// <summary>
    /// A missing model counts as locked, so code behind this check may use ActualModel without a
    /// null test.
    /// </summary>
    private bool IsLocked => ActualModel is null || Menus?.HasOverlayOpen() == true;

    /// <param name="plotModel">None for an empty graph.</param>
    /// <param name="keepsStretch">Whether the dives are the same as before, so that the stretch selected by the diver stays.</param>
    public void SetPlotModel(PlotModel? plotModel, bool keepsStretch)
    {
        // Taken first, because ForgetStretch below resets the selection.
        var stretch = keepsStretch ? Selection.Stretch : null;
        ((IPlotModel?)ActualModel)?.AttachPlotView(null);
        // The old model has let go of this view by now. In the other order, a model given twice in
        // a row would end up detached.
        ActualModel = plotModel;
        ((IPlotModel?)plotModel)?.AttachPlotView(this);
        InvalidatePlot();
        ForgetStretch();
        ReadStretch(stretch);
    }

    /// <summary>The diver chose other series: both ends of the stretch tell what is shown now.</summary>
    public void ReadStretchAgain() => ReadStretch(Selection.Stretch);

    /// <summary>
    /// The parameter makes no difference here: either way the layout is marked as old and a repaint
    /// is requested.
    /// </summary>
    public void InvalidatePlot(bool updateData = true)
    {
        _isLaidOut = false;
        InvalidateVisual();
    }

    public void ShowTracker(TrackerHitResult trackerHitResult)
    {
        if (IsLocked) Selection.HideHoverInfoPanel();
        else Selection.ShowAndUpdateInfoPanel(trackerHitResult);
    }

    public void HideTracker() => Selection.HideHoverInfoPanel();

    /// <summary>
    /// Required by IPlotView; the cursor is chosen in OnPointerMoved instead.
    /// </summary>
    public void SetCursorType(CursorType cursorType)
    {
    }

    public void ShowZoomRectangle(OxyRect rectangle)
    {
    }

    public void HideZoomRectangle()
    {
    }

    public void SetClipboardText(string text)
    {
    }

    public override void Render(DrawingContext context)
    {
        // A picture that LayOut drew earlier for a hover is used now, so the plot isn't drawn
        // twice. Without one waiting, a repaint has to draw again, since the last picture was
        // given away.
        _isLaidOut &= _picture is not null;
        LayOut();
        if (_picture is null) return;
        context.Custom(new PlotPicture(new Rect(Bounds.Size), _picture));
        // PlotPicture owns the package now and disposes it. If it stayed here, LayOut would
        // dispose it a second time.
        _picture = null;
    }

    /// <summary>Answers whether the key does something to the graph.</summary>
    public bool HandleKeyDown(OxyKey key, KeyModifiers modifiers)
    {
        // False leaves the key event unhandled, so that it can travel on to other controls.
        if (IsLocked) return false;
        var isHandled = _controller.HandleKeyDown(this, new OxyKeyEventArgs { Key = key, ModifierKeys = ToOxy(modifiers) });
        ForgetStretch();
        return isHandled;
    }

    protected override void OnSizeChanged(SizeChangedEventArgs e)
    {
        base.OnSizeChanged(e);
        InvalidatePlot(false);
        // The marks of the stretch hold pixel positions, which no longer fit the new size.
        ForgetStretch();
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        (OxyKey Key, KeyModifiers Modifiers)? pressed = e.Key switch
        {
            Key.Home => (OxyKey.Home, e.KeyModifiers),
            Key.A => (OxyKey.A, e.KeyModifiers),
            Key.PageUp => (OxyKey.PageUp, e.KeyModifiers),
            Key.PageDown => (OxyKey.PageDown, e.KeyModifiers),
            // On many keyboards plus is typed with Shift.
            Key.Add or Key.OemPlus => (OxyKey.Add, e.KeyModifiers & ~KeyModifiers.Shift),
            Key.Subtract or Key.OemMinus => (OxyKey.Subtract, e.KeyModifiers),
            Key.Up => (OxyKey.Up, e.KeyModifiers),
            Key.Right => (OxyKey.Right, e.KeyModifiers),
            Key.Down => (OxyKey.Down, e.KeyModifiers),
            Key.Left => (OxyKey.Left, e.KeyModifiers),
            _ => null,
        };
        if (!e.Handled && pressed is var (key, modifiers)) e.Handled = HandleKeyDown(key, modifiers);
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        base.OnPointerPressed(e);
        Focus();
        if (IsLocked) return;
        var point = At(e);
        if (e.Pointer.Type == PointerType.Touch) _fingers.Touch(e.Pointer.Id, point);
        // A press that belongs to a two-finger gesture must not start a selection, so the hover
        // and the stretch are given up.
        if (_fingers.IsInProgress)
        {
            StopHovering(e);
            Selection.ResetZoomFeature();
            return;
        }

        // A finger sends no moves before it lands, so the press itself has to start the hover.
        Hover(e);
        if (!ActualModel!.PlotArea.Contains(point)) return;
        var button = e.Properties.PointerUpdateKind switch
        {
            PointerUpdateKind.LeftButtonPressed => OxyMouseButton.Left,
            PointerUpdateKind.MiddleButtonPressed => OxyMouseButton.Middle,
            PointerUpdateKind.RightButtonPressed => OxyMouseButton.Right,
            _ => OxyMouseButton.None,
        };
        // The controller has the first say. A press it handles may change the view, so the stretch
        // goes; only a left press it leaves alone begins a selection.
        var isHandled = _controller.HandleMouseDown(this, new() { Position = point, ModifierKeys = ToOxy(e.KeyModifiers), ChangedButton = button, ClickCount = e.ClickCount });
        if (isHandled) ForgetStretch();
        else if (button == OxyMouseButton.Left) Selection.BeginUserSelection(point, isFinger: e.Pointer.Type == PointerType.Touch);
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        base.OnPointerMoved(e);
        // A menu can open while the pointer is over the plot, so the hover is ended here, not just
        // skipped.
        if (IsLocked)
        {
            StopHovering(e);
            return;
        }

        var point = At(e);
        if (_fingers.Move(e.Pointer.Id, point, ActualModel!)) InvalidatePlot(false);
        // During a gesture the fingers move the plot, and hovering or selecting would get in the
        // way.
        if (_fingers.IsInProgress) return;
        // Dragging out of the graph removes the selected stretch.
        if (e.Pointer.Captured == this && !new Rect(Bounds.Size).Contains(e.GetPosition(this))) Selection.ResetZoomFeature();
        Hover(e);
        Cursor = Selection.IsOnHandle(point) ? ResizeCursor : null;
    }

    /// <summary>Comes after every press, also when it ends outside the window or is taken over by another control.</summary>
    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        base.OnPointerCaptureLost(e);
        _fingers.Lift(e.Pointer.Id);
        // Not held back by IsLocked, so that a press begun before a menu opened still ends. The
        // event brings no position, hence the empty arguments.
        _controller.HandleMouseUp(this, new());
        Selection.EndSelectionUpdate();
    }

    protected override void OnPointerExited(PointerEventArgs e)
    {
        base.OnPointerExited(e);
        StopHovering(e);
    }

    /// <summary>
    /// Zooms around the pointer's x by the factor of one step raised to the amount turned. With a
    /// factor of 1.21, half a step gives 1.1, and two halves make 1.21 again, so small turns add up
    /// to the same zoom as a large one.
    /// </summary>
    protected override void OnPointerWheelChanged(PointerWheelEventArgs e)
    {
        base.OnPointerWheelChanged(e);
        var point = At(e);
        if (IsLocked || e.Delta.Y == 0 || !ActualModel!.PlotArea.Contains(point)) return;
        // A touchpad turns the wheel by parts of a step.
        GraphPlotViewZoomController.ZoomAt(ActualModel, point.X, Math.Pow(GraphPlotViewZoomController.GetMouseWheelZoomChange(e.Delta.Y > 0), Math.Abs(e.Delta.Y)));
        InvalidatePlot(false);
        ForgetStretch();
        e.Handled = true;
    }

    private static OxyModifierKeys ToOxy(KeyModifiers modifiers)
        => (modifiers.HasFlag(KeyModifiers.Control) ? OxyModifierKeys.Control : 0)
            | (modifiers.HasFlag(KeyModifiers.Alt) ? OxyModifierKeys.Alt : 0)
            | (modifiers.HasFlag(KeyModifiers.Shift) ? OxyModifierKeys.Shift : 0)
            | (modifiers.HasFlag(KeyModifiers.Meta) ? OxyModifierKeys.Windows : 0);

    private ScreenPoint At(PointerEventArgs e) => new(e.GetPosition(this).X, e.GetPosition(this).Y);

    private OxyMouseEventArgs MouseArgs(PointerEventArgs e) => new() { Position = At(e), ModifierKeys = ToOxy(e.KeyModifiers) };

    /// <summary>
    /// Needs a model, so callers check IsLocked first.
    /// </summary>
    private void Hover(PointerEventArgs e)
    {
        if (ActualModel!.PlotArea.Contains(At(e)))
        {
            PlotSeriesHoverHighlightController.OnMouseMove(At(e), ActualModel);
            if (_hovered is null) _controller.HandleMouseEnter(this, MouseArgs(e));
            _hovered = At(e);
        }
        else
        {
            StopHovering(e);
        }

        // Sent outside the plot area as well, so that a drag begun inside goes on there.
        _controller.HandleMouseMove(this, MouseArgs(e));
        // The dive may have moved along with the pointer.
        if (!_isLaidOut) ReadAgain();
    }

    /// <summary>The diver sees another part of the dive, and the pointer, which may stand still, is over another moment.</summary>
    private void ForgetStretch()
    {
        Selection.ResetZoomFeature();
        ReadAgain();
    }

    /// <summary>
    /// The ends are kept as times, not pixels, which lets a stretch outlive a new plot. If either
    /// time has no result in the model, nothing is selected.
    /// </summary>
    private void ReadStretch((double Anchor, double Moving)? stretch)
    {
        if (ActualModel is null || stretch is not var (anchor, moving)) return;
        LayOut();
        if (PerpetualTrackerManipulator.GetResultAtTime(ActualModel, anchor) is { } from && PerpetualTrackerManipulator.GetResultAtTime(ActualModel, moving) is { } to)
            Selection.Select(from, to);
    }

    private void ReadAgain()
    {
        if (_hovered is not { } point || IsLocked) return;
        LayOut();
        PerpetualTrackerManipulator.Read(this, point);
    }

    /// <summary>Draws the plot, because only then the place of a moment on the screen is known.</summary>
    private void LayOut()
    {
        // Without a pixel of room, nothing is drawn and _isLaidOut stays false, so a later call
        // tries again.
        if (_isLaidOut || ActualModel is null || Bounds.Width < 1 || Bounds.Height < 1) return;
        // A picture still held here was never handed to Render's context, so it is freed here.
        _picture?.Dispose();
        _picture = null;
        try
        {
            _picture = StrokeRenderInstructionFactory.GenerateInstructionPackage(ActualModel, Bounds.Width, Bounds.Height);
        }
        catch (InvalidOperationException ex)
        {
            LogManager.Trace(ex.ToString(), LogManager.LOGLEVEL.ERROR);
        }

        // Set after a failure too, so that pointer moves don't repeat a failing draw. Render
        // clears it when there is no picture, which gives each repaint one new try.
        _isLaidOut = true;
    }

    private void StopHovering(PointerEventArgs e)
    {
        // Keeps the leave to one for each enter, however often this is called.
        if (_hovered is null) return;
        _hovered = null;
        _controller.HandleMouseLeave(this, MouseArgs(e));
        // A point infinitely far to the left is near no series, which ends the highlight.
        if (ActualModel is not null) PlotSeriesHoverHighlightController.OnMouseMove(new(double.NegativeInfinity, 0), ActualModel);
    }
}
