/*
 * Draws a picture through one routine, DrawPicture, both on the screen and into the bitmap that
 * Capture returns, so the two agree. Pointer drags and arrow keys change Shift, while Zoom and
 * Angle are set from outside; a change of any of these properties redraws the control. Shift is
 * measured in frame widths rather than pixels, which lets the same value fit the frame on the
 * screen and the capture, whatever their sizes.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Media;
using Avalonia.Media.Imaging;

namespace Corvane.App.Widgets;

/// <summary>A picture that is moved, zoomed and turned behind a fixed frame; what the frame shows can be taken.</summary>
public sealed class CropArea : Control
{
    public static readonly StyledProperty<Bitmap?> PictureProperty = AvaloniaProperty.Register<CropArea, Bitmap?>(nameof(Picture));
    public static readonly StyledProperty<double> ZoomProperty = AvaloniaProperty.Register<CropArea, double>(nameof(Zoom), 1);
    public static readonly StyledProperty<double> AngleProperty = AvaloniaProperty.Register<CropArea, double>(nameof(Angle));

    /// <summary>How far the picture's middle is from the frame's middle, measured in widths of the frame.</summary>
    public static readonly StyledProperty<Vector> ShiftProperty = AvaloniaProperty.Register<CropArea, Vector>(nameof(Shift));

    private const double MarginAround = 24;
    private const double KeyStep = 0.02;
    private Point? _dragged;

    static CropArea()
    {
        AffectsRender<CropArea>(PictureProperty, ZoomProperty, AngleProperty, ShiftProperty);
        ClipToBoundsProperty.OverrideDefaultValue<CropArea>(true);
        FocusableProperty.OverrideDefaultValue<CropArea>(true);
    }

    public Bitmap? Picture
    {
        get => GetValue(PictureProperty);
        set => SetValue(PictureProperty, value);
    }

    public double Zoom
    {
        get => GetValue(ZoomProperty);
        set => SetValue(ZoomProperty, value);
    }

    /// <summary>In degrees, clockwise.</summary>
    public double Angle
    {
        get => GetValue(AngleProperty);
        set => SetValue(AngleProperty, value);
    }

    public Vector Shift
    {
        get => GetValue(ShiftProperty);
        set => SetValue(ShiftProperty, value);
    }

    /// <summary>In pixels.</summary>
    public PixelSize CaptureSize { get; set; } = new(320, 240);

    /// <summary>
    /// The largest rectangle with the proportions of CaptureSize that fits inside the margin,
    /// centred. In bounds of 448 x 528 the room is 400 x 480; for 320 x 240 the smaller ratio,
    /// 1.25, gives a frame of 400 x 300 at (24, 114).
    /// </summary>
    private Rect Frame
    {
        get
        {
            var room = new Rect(Bounds.Size).Deflate(MarginAround);
            var size = CaptureSize.ToSize(1);
            return room.CenterRect(new Rect(size * Math.Min(room.Width / size.Width, room.Height / size.Height)));
        }
    }

    public Bitmap Capture()
    {
        var taken = new RenderTargetBitmap(CaptureSize);
        using var context = taken.CreateDrawingContext();
        // Parts that the picture leaves bare, when it is shifted, turned or made small, come out
        // black as on the screen.
        context.FillRectangle(Brushes.Black, new Rect(taken.Size));
        DrawPicture(context, new Rect(taken.Size));
        return taken;
    }

    public override void Render(DrawingContext context)
    {
        context.FillRectangle(Brushes.Black, new Rect(Bounds.Size));
        var frame = Frame;
        DrawPicture(context, frame);
        var beside = new CombinedGeometry(GeometryCombineMode.Exclude, new RectangleGeometry(new Rect(Bounds.Size)), new RectangleGeometry(frame));
        context.DrawGeometry(new SolidColorBrush(Colors.Black, 0.6), null, beside);
        context.DrawRectangle(new Pen(Brushes.White), frame);
    }

    protected override void OnPointerPressed(PointerPressedEventArgs e)
    {
        base.OnPointerPressed(e);
        _dragged = e.GetPosition(this);
        // Moves keep arriving while the pointer is outside the control. Releasing the button ends
        // the capture too, so OnPointerCaptureLost is where each drag ends.
        e.Pointer.Capture(this);
    }

    protected override void OnPointerMoved(PointerEventArgs e)
    {
        base.OnPointerMoved(e);
        if (_dragged is not { } from) return;
        var to = e.GetPosition(this);
        // Both axes are divided by the width, as DrawPicture multiplies both by it: 40 across a
        // frame of 400 is 0.1, which becomes 32 in a capture 320 wide.
        Shift += (to - from) / Frame.Width;
        _dragged = to;
    }

    protected override void OnPointerCaptureLost(PointerCaptureLostEventArgs e)
    {
        base.OnPointerCaptureLost(e);
        _dragged = null;
    }

    protected override void OnKeyDown(KeyEventArgs e)
    {
        base.OnKeyDown(e);
        Vector? step = e.Key switch
        {
            Key.Left => new(-KeyStep, 0),
            Key.Right => new(KeyStep, 0),
            Key.Up => new(0, -KeyStep),
            Key.Down => new(0, KeyStep),
            _ => null,
        };
        if (step is null) return;
        Shift += step.Value;
        e.Handled = true;
    }

    /// <summary>At zoom 1 the picture just covers the frame.</summary>
    private void DrawPicture(DrawingContext context, Rect frame)
    {
        if (Picture is not { } picture) return;
        // The larger ratio covers the frame: a picture of 800 x 400 in a frame of 400 x 300 takes
        // 0.75, not 0.5, and overlaps by 100 on the left and right.
        var scale = Zoom * Math.Max(frame.Width / picture.Size.Width, frame.Height / picture.Size.Height);
        var middle = frame.Center + Shift * frame.Width;
        // The steps apply from first to last. The picture's middle goes to the origin first, so
        // that it is scaled and turned about it; the shift comes last, so a drag follows the
        // pointer at any angle.
        var placing = Matrix.CreateTranslation(-picture.Size.Width / 2, -picture.Size.Height / 2)
            * Matrix.CreateScale(scale, scale)
            * Matrix.CreateRotation(Matrix.ToRadians(Angle))
            * Matrix.CreateTranslation(middle.X, middle.Y);
        using (context.PushRenderOptions(new RenderOptions { BitmapInterpolationMode = BitmapInterpolationMode.HighQuality }))
        using (context.PushTransform(placing))
            context.DrawImage(picture, new Rect(picture.Size));
    }
}
