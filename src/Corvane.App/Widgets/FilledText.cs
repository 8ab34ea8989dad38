using Avalonia.Controls;
using Corvane.LogBook.Details;

namespace Corvane.App.Widgets;

/// <summary>Fills in a text that has changed without the diver, who may be in the middle of the field.</summary>
internal static class FilledText
{
    /// <summary>The cursor and what is marked stay where they were in the text, as far as that is still there.</summary>
    public static void Fill(this TextBox field, string text)
    {
        var former = field.Text ?? "";
        if (former == text) return;
        var (from, to) = (field.SelectionStart, field.SelectionEnd);
        var (start, end) = TextChange.Follow(former, text, Math.Min(from, to), Math.Max(from, to));
        // A mark that is left to be cut to the length of the new text stays visible later, when the field no longer has it.
        field.SelectionStart = field.SelectionEnd = 0;
        field.SetCurrentValue(TextBox.TextProperty, text);
        (field.SelectionStart, field.SelectionEnd) = from <= to ? (start, end) : (end, start);
    }

    /// <summary>Leaves what the diver has typed and not saved yet, and lets undo lead to what is stored now.</summary>
    public static void Fill(this TextBox field, string stored, string typed)
    {
        var (from, to) = (field.SelectionStart, field.SelectionEnd);
        field.Fill(stored);
        if (typed == stored) return;
        field.SelectAll();
        field.SelectedText = typed;
        (field.SelectionStart, field.SelectionEnd) = (from, to);
    }
}
