using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Presenters;
using Avalonia.Media;

namespace Corvane.App.Widgets;

/// <summary>Has every text in the window run as its first letter does, while the window itself stays as it is.</summary>
internal static class WrittenDirection
{
    public static void Follow()
    {
        TextPresenter.TextProperty.Changed.AddClassHandler<TextPresenter>((field, _) => Set(field, field.Text));
        TextBlock.TextProperty.Changed.AddClassHandler<TextBlock>((block, _) => Set(block, ReadingDirection.MayRunFromRight(block.Text) && !BeginsWithFigure(block.Text!) ? block.Text : null));
    }

    /// <summary>Dates and times stay as they are, though some languages write "AM" in letters that run from the right.</summary>
    private static bool BeginsWithFigure(string text) => char.IsDigit(text.FirstOrDefault(char.IsLetterOrDigit));

    private static void Set(Control control, string? text)
    {
        if (ReadingDirection.IsFromRight(text)) control.FlowDirection = FlowDirection.RightToLeft;
        else if (control.IsSet(Visual.FlowDirectionProperty)) control.ClearValue(Visual.FlowDirectionProperty);
    }
}
