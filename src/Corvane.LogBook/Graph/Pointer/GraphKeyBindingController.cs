/*
 * Sets up the graph's input bindings in the constructor. ControllerBase brings none of its own,
 * unlike OxyPlot's PlotController, so a gesture not bound here does nothing through this
 * controller.
 */
using OxyPlot;
using static OxyPlot.PlotCommands;

namespace Corvane.LogBook.Graph;

/// <summary>What keys, buttons and the pointer do to the graph.</summary>
public sealed class GraphKeyBindingController : ControllerBase, IPlotController
{
    public GraphKeyBindingController()
    {
        // OxyPlot's pan commands name the way the content moves, so the Right key needs PanLeft to
        // bring later times into view. The other arrows are reversed for the same reason.
        Bind(OxyKey.Right, PanLeft, PanLeftFine);
        Bind(OxyKey.Left, PanRight, PanRightFine);
        Bind(OxyKey.Down, PanUp, PanUpFine);
        Bind(OxyKey.Up, PanDown, PanDownFine);
        Bind(OxyKey.Add, ZoomIn, ZoomInFine);
        Bind(OxyKey.PageUp, ZoomIn, ZoomInFine);
        Bind(OxyKey.Subtract, ZoomOut, ZoomOutFine);
        Bind(OxyKey.PageDown, ZoomOut, ZoomOutFine);
        this.BindKeyDown(OxyKey.A, Reset);
        this.BindKeyDown(OxyKey.Home, Reset);

        // The left button drags out a stretch, so the middle one moves the dive along.
        this.BindMouseDown(OxyMouseButton.Middle, PanAt);
        this.BindMouseDown(OxyMouseButton.Middle, OxyModifierKeys.None, clickCount: 2, ResetAt);
        this.BindMouseDown(OxyMouseButton.Left, OxyModifierKeys.Shift, ResetAt);
        this.BindMouseDown(OxyMouseButton.Left, OxyModifierKeys.Control | OxyModifierKeys.Alt, clickCount: 2, ResetAt);
        this.BindMouseDown(OxyMouseButton.Right, OxyModifierKeys.Control, clickCount: 2, ResetAt);
        // Bound to entering, not to a button, so reading starts without a click. Each entry gets a
        // new manipulator for that view.
        this.BindMouseEnter(new DelegatePlotCommand<OxyMouseEventArgs>(
            (view, controller, e) => controller.AddHoverManipulator(view, new PerpetualTrackerManipulator(view), e)));
    }

    /// <summary>
    /// Binds the key twice: alone for the normal step, with Control for the fine one.
    /// </summary>
    private void Bind(OxyKey key, IViewCommand<OxyKeyEventArgs> command, IViewCommand<OxyKeyEventArgs> withControl)
    {
        this.BindKeyDown(key, command);
        this.BindKeyDown(key, OxyModifierKeys.Control, withControl);
    }
}
