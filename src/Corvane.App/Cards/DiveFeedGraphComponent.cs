using Avalonia;
using Avalonia.Controls;
using Avalonia.Layout;
using Avalonia.Media;
using Avalonia.VisualTree;
using Corvane.App.Widgets;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cards;
using SkiaSharp;
using OxySize = OxyPlot.OxySize;

namespace Corvane.App.Cards;

/// <summary>The profile on a card. Its picture is drawn elsewhere, which is cancelled as soon as the card shows another dive.</summary>
public sealed class DiveFeedGraphComponent : Decorator
{
    public static readonly StyledProperty<DiveListTableData?> DiveProperty = AvaloniaProperty.Register<DiveFeedGraphComponent, DiveListTableData?>(nameof(Dive));

    private Action? _giveUp;
    private CardPicture? _picture;

    public DiveFeedGraphComponent()
    {
        Child = new TextBlock
        {
            Classes = { "quiet" },
            IsVisible = false,
            TextWrapping = TextWrapping.Wrap,
            TextAlignment = TextAlignment.Center,
            HorizontalAlignment = HorizontalAlignment.Center,
            VerticalAlignment = VerticalAlignment.Center,
        };
    }

    public DiveListTableData? Dive
    {
        get => GetValue(DiveProperty);
        set => SetValue(DiveProperty, value);
    }

    /// <summary>Whether the picture is there. A dive without a profile never has one.</summary>
    public bool HasPicture => _picture is not null;

    /// <summary>Whether the picture is still being drawn.</summary>
    public bool IsPending => _giveUp is not null;

    public override void Render(DrawingContext context)
    {
        if (_picture is not null) context.Custom(new Frame(new Rect(Bounds.Size), _picture.Hold()));
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        // While only the size changes, the former picture stays until the new one is there.
        if (change.Property == DiveProperty) Show(null);
        if (change.Property == DiveProperty || change.Property == BoundsProperty && change.GetOldValue<Rect>().Size != Bounds.Size) _ = Request();
    }

    protected override void OnAttachedToVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnAttachedToVisualTree(e);
        _ = Request();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        _giveUp?.Invoke();
        Show(null);
    }

    private async Task Request()
    {
        _giveUp?.Invoke();
        if (Dive is not { } dive || Bounds.Width < 1 || Bounds.Height < 1) return;
        if (this.FindAncestorOfType<DiveFeedWindowController>() is not { } feed || TopLevel.GetTopLevel(this) is not { } window) return;
        using var request = new CancellationTokenSource();
        Action giveUp = request.Cancel;
        _giveUp = giveUp;
        try
        {
            var scale = (this.TransformToVisual(window)?.M11 ?? 1) * window.RenderScaling;
            var picture = await feed.Pictures.RenderGraphToCardTask(dive, new OxySize(Bounds.Width, Bounds.Height), scale, onWait: () => Show(null, "file/log_book_in_use"), request.Token);
            if (request.IsCancellationRequested) picture?.Release();
            else Show(picture, picture is null ? "graph/no_profile" : null);
        }
        catch (OperationCanceledException)
        {
            // Another request has taken its place, if there is still something to show.
        }
        finally
        {
            if (_giveUp == giveUp) _giveUp = null;
        }
    }

    /// <param name="picture">None while the picture is being drawn, or if there is none.</param>
    /// <param name="term">Key of the text that says why there is no picture.</param>
    private void Show(CardPicture? picture, string? term = null)
    {
        _picture?.Release();
        _picture = picture;
        Child!.IsVisible = term is not null;
        if (term is not null) Child[!TextBlock.TextProperty] = Term.Binding(term);
        InvalidateVisual();
    }

    private sealed class Frame(Rect bounds, CardPicture picture) : PixelPicture(bounds)
    {
        public override void Dispose() => picture.Release();

        protected override void Draw(SKCanvas canvas, float scale) => canvas.DrawImage(picture.Pixels, 0, 0);
    }
}
