using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Corvane.LogBook.Details;

namespace Corvane.App.DiveDetails;

/// <summary>
/// Gives the keys that undo and redo to the <see cref="EditableText"/> behind a field. The field's own undo forgets everything when the
/// application fills in a text.
/// </summary>
internal static class TextUndo
{
    public static void Connect(TextBox field, EditableText text)
    {
        field.IsUndoEnabled = false;
        field.AddHandler(InputElement.KeyDownEvent, (_, e) =>
        {
            var keys = Application.Current!.PlatformSettings!.HotkeyConfiguration;
            if (keys.Undo.Exists(key => key.Matches(e))) Go(text.Undo);
            else if (keys.Redo.Exists(key => key.Matches(e))) Go(text.Redo);
            else return;
            e.Handled = true;
        }, RoutingStrategies.Tunnel);

        void Go(Action go)
        {
            var former = field.Text ?? "";
            go();
            if (field.Text != former) field.CaretIndex = TextChange.Between(former, field.Text ?? "").End;
        }
    }
}
