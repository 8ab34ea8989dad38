using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Frames;

namespace Corvane.App.Start;

public partial class MainWindow : Window, IFramePlace
{
    public MainWindow()
    {
        InitializeComponent();
        Header.OverlayClosePanel = OverlayClosePanel;
    }

    public FrameController? FrameController
    {
        get;
        set
        {
            field = value;
            if (value is null) return;
            SidePanel.Follow(value);
            Header.Follow(value);
        }
    }

    /// <summary>Frames lie below the header, unless their layer is one that covers the whole window.</summary>
    public void Add(IFrameDisplay display)
    {
        IFramePlace place = (FrameLayer)((FrameView)display).ZIndex switch
        {
            FrameLayer.SidePanel => SidePanel,
            >= FrameLayer.Fullscreen => FullscreenFrames,
            _ => Frames,
        };
        place.Add(display);
    }

    /// <summary>As large as asked for, where the screen has the room.</summary>
    public void SetSize(double width, double height)
    {
        var room = Screens.Primary is { } screen ? screen.WorkingArea.Size.ToSize(screen.Scaling) : new Size(width, height);
        (Width, Height) = (Math.Min(width, room.Width), Math.Min(height, room.Height));
    }

    public void BringToFront()
    {
        if (WindowState == WindowState.Minimized) WindowState = WindowState.Normal;
        Activate();
    }

    /// <summary>Escape reaches the window when no field or dialog had a use for it. It closes what was opened last.</summary>
    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        if (e is not { Key: Key.Escape, Handled: false }) return;
        e.Handled = Header.CloseMenu() || (FrameController?.Escape() ?? false) || SidePanel.GoBack();
    }
}
