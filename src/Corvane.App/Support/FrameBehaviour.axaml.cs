/*
 * Shows the size, the last frame and a description of a controller's stack, and renews them
 * whenever a frame opens or closes. It listens only while it has a controller and is in a window.
 * The property's setter and the attach and detach methods keep to this through Subscribe and
 * Unsubscribe.
 */
using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Support;

/// <summary>Shows the support team which frames lie on the navigation stack.</summary>
public partial class FrameBehaviour : UserControl
{
    public FrameBehaviour() => InitializeComponent();

    public FrameController? FrameController
    {
        get;
        set
        {
            // This must come before the field changes, since it takes the handlers off the former
            // controller.
            Unsubscribe();
            field = value;
            Subscribe();
        }
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        Subscribe();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        Unsubscribe();
    }

    private void Subscribe()
    {
        // SupportWindow sets the controller before the control is in a window. Subscribing then is
        // left to OnAttachedToVisualTree, so the handlers are not added twice.
        if (FrameController is null || TopLevel.GetTopLevel(this) is null) return;
        FrameController.OnFrameOpened += ShowStack;
        FrameController.OnFrameClosed += ShowStack;
        ShowStack();
    }

    private void Unsubscribe()
    {
        if (FrameController is null) return;
        FrameController.OnFrameOpened -= ShowStack;
        FrameController.OnFrameClosed -= ShowStack;
    }

    private void ShowStack(Frame? changed = null)
    {
        var stack = FrameController!.StackController;
        Stack.Text = $"{stack.StackCount}\n{stack.LastStackFrame?.Name}\n{stack.StackInfoString()}";
    }
}
