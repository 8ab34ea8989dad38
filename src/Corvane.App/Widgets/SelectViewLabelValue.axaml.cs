/*
 * Fills the four parts of a row, two texts and two sides, from one SelectViewContent. Each new Row
 * runs through OnPropertyChanged, which hands the parts to two Show overloads, one for texts and
 * one for icons. The icon views and their buttons are built anew each time, while the text blocks
 * are reused and must be reset.
 */
using Avalonia;
using Avalonia.Automation;
using Avalonia.Controls;
using Avalonia.Controls.Documents;
using Avalonia.Media;

namespace Corvane.App.Widgets;

/// <summary>A row of icon, label, value and second icon. Whatever shows the row runs its <see cref="SelectViewContent.Action"/>.</summary>
public sealed partial class SelectViewLabelValue : UserControl
{
    public static readonly StyledProperty<SelectViewContent?> RowProperty =
        AvaloniaProperty.Register<SelectViewLabelValue, SelectViewContent?>(nameof(Row));

    public SelectViewLabelValue() => InitializeComponent();

    public SelectViewContent? Row
    {
        get => GetValue(RowProperty);
        set => SetValue(RowProperty, value);
    }

    protected override void OnPropertyChanged(AvaloniaPropertyChangedEventArgs change)
    {
        base.OnPropertyChanged(change);
        // A null row changes nothing on screen. Rows are records and compare by value, so setting
        // an equal one raises no change either.
        if (change.Property != RowProperty || Row is not { } row) return;
        Surface.Background = row.BackgroundColour;
        Show(Label, row.Label, row.TextColour);
        Show(Value, row.Value, row.ValueColour);
        // An action without a name of its own is announced by the row's label.
        Show(LeftSide, row.Icon, row.LeftIconColour, row.LeftAction, row.LeftActionName.Length > 0 ? row.LeftActionName : row.Label);
        Show(RightSide, row.SubIcon, row.RightIconColour, row.RightAction, row.RightActionName.Length > 0 ? row.RightActionName : row.Label);
    }

    private static void Show(TextBlock block, string text, IBrush? colour)
    {
        block[!RichText.TextProperty] = Term.Binding(text);
        block.IsVisible = text.Length > 0;
        // Clearing the local value gives the colour back to the styles; otherwise the block would
        // keep the colour of the row before.
        if (colour is null) block.ClearValue(TextBlock.ForegroundProperty);
        else block.Foreground = colour;
    }

    private static void Show(ContentControl side, object? icon, IBrush? colour, Action? action, string name)
    {
        var view = new IconView { Icon = icon };
        if (colour is not null) TextElement.SetForeground(view, colour);
        // Read after Icon is set, so that the side is hidden along with its view.
        side.IsVisible = view.IsVisible;
        side.Content = action is null ? view : ButtonAround(view, action, name);
    }

    /// <summary>
    /// An icon has no text to read out, so the name is bound both for screen readers and as the
    /// tool tip.
    /// </summary>
    private static Button ButtonAround(IconView icon, Action action, string name)
    {
        var button = new Button
        {
            Classes = { "quiet" },
            Content = icon,
            [!AutomationProperties.NameProperty] = Term.Binding(name),
            [!ToolTip.TipProperty] = Term.Binding(name),
        };
        button.Click += (_, _) => action();
        return button;
    }
}
