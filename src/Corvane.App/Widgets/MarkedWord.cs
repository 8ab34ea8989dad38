using Avalonia.Controls;
using Avalonia.Input;

namespace Corvane.App.Widgets;

/// <summary>
/// After a double click at the end of a text the toolkit has the cursor behind the word. From there the End key leads to its beginning,
/// where what the diver types next would land. With the cursor before the word it leads to the end.
/// </summary>
internal static class MarkedWord
{
    public static void Follow() => InputElement.DoubleTappedEvent.AddClassHandler<TextBox>((field, _) =>
    {
        var (start, end) = (field.SelectionStart, field.SelectionEnd);
        field.CaretIndex = start;
        (field.SelectionStart, field.SelectionEnd) = (start, end);
    });
}
