using Avalonia.Controls;
using Avalonia.LogicalTree;
using Avalonia.VisualTree;
using Corvane.App.Dialogs;

namespace Corvane.App.Keyboard;

/// <summary>
/// Remembers what the diver is entering, and where, before controls are moved to another place in the window. The controls take that
/// for the diver's leaving: they end the edit and close what is open.
/// </summary>
public sealed class InputBefore
{
    private readonly TopLevel _window;
    private readonly FocusBefore _focus;
    private readonly IReadOnlyList<Button> _pickers;
    private readonly IReadOnlyList<(TextBox Field, string? Text, int Cursor, int MarkStart, int MarkEnd)> _texts;

    /// <summary>What the diver is at: the control with the keyboard, the one that gets it back from a dialog, and the open pickers.</summary>
    private readonly IReadOnlyList<Control> _used;

    public InputBefore(TopLevel window)
    {
        (_window, _focus) = (window, new(window));
        // Open pickers are drawn in the window, so their fields are among these controls.
        List<Control> controls = [.. window.GetVisualDescendants().OfType<Control>()];
        _pickers = [.. controls.OfType<Button>().Where(button => button.Flyout?.IsOpen == true)];
        _texts = [.. controls.OfType<TextBox>().Select(field => (field, field.Text, field.CaretIndex, field.SelectionStart, field.SelectionEnd))];
        _used = [.. controls.OfType<DialogHost>().Select(dialogs => dialogs.FocusedBefore).Append(_focus.Focused).OfType<Control>(), .. _pickers];
    }

    /// <summary>Whether a picker that opens now was open before, and must go on as it was.</summary>
    public static bool IsReturning { get; private set; }

    public Control? Focused => _focus.Focused;

    /// <summary>Whether the diver is at something in this area, or in a picker that was opened there.</summary>
    public bool IsWithin(Control area) => _used.Any(area.IsLogicalAncestorOf);

    /// <summary>Opens the tabs and sections in which these controls now stand.</summary>
    public void Uncover()
    {
        foreach (var control in _used) control.Uncover();
    }

    /// <summary>To be called when the controls are in their new places, so that the diver can go on.</summary>
    public void Return()
    {
        _window.UpdateLayout();
        OpenPickers();
        _window.UpdateLayout();
        _focus.Return();
        foreach (var (field, text, cursor, markStart, markEnd) in _texts)
        {
            if (field.Text != text) field.SetCurrentValue(TextBox.TextProperty, text);
            field.CaretIndex = cursor;
            (field.SelectionStart, field.SelectionEnd) = (markStart, markEnd);
        }
    }

    private void OpenPickers()
    {
        IsReturning = true;
        try
        {
            foreach (var picker in _pickers)
            {
                // The keyboard returns there when the picker closes.
                picker.Focus();
                picker.Flyout!.ShowAt(picker);
            }
        }
        finally
        {
            IsReturning = false;
        }
    }
}
