/*
 * Places itself by its Margin within the Panel that holds it, whose Children the close button
 * removes it from; a drag lasts while _grippedAt has a value.
 */
using Avalonia;
using Avalonia.Controls;

namespace Corvane.App.Support;

/// <summary>A small window within the window, which can be dragged out of the way.</summary>
public sealed partial class ToolWindow : Border
{
    private Point? _grippedAt;

    public ToolWindow()
    {
        InitializeComponent();
        Close.Click += (_, _) => ((Panel)Parent!).Children.Remove(this);
        Grip.PointerPressed += (_, e) => _grippedAt = e.GetPosition(this);
        Grip.PointerReleased += (_, _) => _grippedAt = null;
        Grip.PointerMoved += (_, e) =>
        {
            if (_grippedAt is not { } gripped) return;
            var place = e.GetPosition((Visual)Parent!) - gripped;
            var room = ((Visual)Parent!).Bounds.Size;
            // The inner Math.Max keeps the upper limit from falling below 0, where Math.Clamp
            // would throw: a window wider than its parent stays at 0.
            Margin = new(Math.Clamp(place.X, 0, Math.Max(0, room.Width - Bounds.Width)), Math.Clamp(place.Y, 0, Math.Max(0, room.Height - Bounds.Height)), 0, 0);
        };
    }

    protected override Type StyleKeyOverride => typeof(Border);

    public string Heading
    {
        set => Title.Text = value;
    }

    public Control Tool
    {
        set => Place.Child = value;
    }
}
