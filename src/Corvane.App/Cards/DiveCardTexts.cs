/*
 * Draws the lines of text of one dive card from cached text layouts. Render builds them when there
 * are none, and a change of dive, width, font size or brush drops them, so that the next drawing
 * makes them again. Nothing here measures the text, so the surrounding layout has to give the
 * control its size.
 */
using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Media;
using Avalonia.Media.TextFormatting;
using Avalonia.Utilities;
using Corvane.App.Theme;
using Corvane.App.Widgets;
using Corvane.LogBook.Cards;

namespace Corvane.App.Cards;

/// <summary>
/// The texts beside the profile of a card, one below the other. They are drawn: laid out as controls they would take most of
/// the time while cards scroll by.
/// </summary>
public sealed class DiveCardTexts : Control
{
    public static readonly StyledProperty<IBrush?> QuietForegroundProperty = AvaloniaProperty.Register<DiveCardTexts, IBrush?>(nameof(QuietForeground));
    public static readonly StyledProperty<IBrush?> UnitForegroundProperty = AvaloniaProperty.Register<DiveCardTexts, IBrush?>(nameof(UnitForeground));

    private const double LineSpacing = 2;

    private DiveCardViewModel? _dive;
    /// <summary>
    /// Null means that the layouts have to be built. They hold the width, font size and brushes of
    /// the time they were made, and are owned here, so they are disposed before they are dropped.
    /// </summary>
    private List<TextLayout>? _lines;

    static DiveCardTexts()
    {
        AffectsRender<DiveCardTexts>(QuietForegroundProperty, UnitForegroundProperty);
    }

    public IBrush? QuietForeground
    {
        get => GetValue(QuietForegroundProperty);
        set => SetValue(QuietForegroundProperty, value);
    }

    public IBrush? UnitForeground
    {
        get => GetValue(UnitForegroundProperty);
        set => SetValue(UnitForegroundProperty, value);
    }

    public override void Render(DrawingContext context)
    {
        var top = 0d;
        foreach (var line in _lines ??= MakeLines())
        {
            line.Draw(context, new Point(0, top));
            top += line.Height + LineSpacing;
        }
    }

    protected override void OnDataContextChanged(EventArgs e)
    {
        base.OnDataContextChanged(e);
        // A data context that is null or of another type leaves the former dive in place, and the
        // same dive again keeps its layouts.
        if (DataContext is not DiveCardViewModel dive || dive == _dive) return;
        _dive = dive;
        MakeAnew();
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        // Only the width decides where a line is trimmed. Growing from 200 by 60 to 200 by 80
        // keeps the layouts.
        var isNewLook = change.Property == BoundsProperty
            ? change.GetOldValue<Rect>().Width != Bounds.Width
            : change.Property == TextElement.FontSizeProperty || change.Property == TextElement.ForegroundProperty
                || change.Property == QuietForegroundProperty || change.Property == UnitForegroundProperty;
        if (isNewLook) MakeAnew();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        // Frees the layouts while the card is out of the tree. The dive is kept, so the texts can
        // be built again when it returns.
        MakeAnew();
    }

    private void MakeAnew()
    {
        foreach (var line in _lines ?? []) line.Dispose();
        _lines = null;
        InvalidateVisual();
    }

    private List<TextLayout> MakeLines()
    {
        if (_dive is not { } dive) return [];
        var plain = TextElement.GetForeground(this);
        // These three lines are there for each dive, while an empty place or buddy adds no line
        // and leaves no gap.
        List<TextLayout> lines = [Line(dive.Title, plain, FontWeight.SemiBold), Line(dive.ShortDateTime, QuietForeground), Figures(dive.DepthAndLength, plain)];
        if (dive.Location.Length > 0) lines.Add(Line(dive.Location, plain));
        if (dive.Buddy.Length > 0) lines.Add(Line(dive.Buddy, QuietForeground));
        return lines;
    }

    private TextLayout Figures(string displayText, IBrush? foreground)
    {
        var runs = RichText.SpaceUnits(DisplayText.Read(displayText));
        var units = new List<ValueSpan<TextRunProperties>>();
        var look = new GenericTextRunProperties(Typeface(FontWeight.Normal), TextElement.GetFontSize(this), foregroundBrush: UnitForeground, fontFeatures: Typography.EvenDigits);
        // Counts the characters before each run, as a span is placed by its offset in the joined
        // text. For runs of 4, 1 and 2 characters with the last a unit, its span starts at 5 and
        // is 2 long.
        var start = 0;
        foreach (var run in runs)
        {
            if (RichText.IsUnit(run)) units.Add(new ValueSpan<TextRunProperties>(start, run.Text.Length, look));
            start += run.Text.Length;
        }

        return Line(string.Concat(runs.Select(run => run.Text)), foreground, spans: units);
    }

    /// <summary>
    /// A line break becomes a space, or the text behind it would be lost to the limit of one line.
    /// Text wider than the control ends in an ellipsis.
    /// </summary>
    private TextLayout Line(string text, IBrush? foreground, FontWeight weight = FontWeight.Normal, List<ValueSpan<TextRunProperties>>? spans = null)
        => new(
            text.ReplaceLineEndings(" "), Typeface(weight), TextElement.GetFontSize(this), foreground,
            textTrimming: TextTrimming.CharacterEllipsis, maxWidth: Bounds.Width, maxLines: 1, fontFeatures: Typography.EvenDigits, textStyleOverrides: spans);

    private Typeface Typeface(FontWeight weight) => new(TextElement.GetFontFamily(this), weight: weight);
}
