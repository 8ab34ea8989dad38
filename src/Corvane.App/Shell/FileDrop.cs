using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Platform.Storage;

namespace Corvane.App.Shell;

/// <summary>Imports files that are dropped anywhere on the window, while a log book is open and no dialog.</summary>
public static class FileDrop
{
    /// <param name="hint">Seen while files are held over the window.</param>
    public static void Accept(Window window, Control hint, Func<bool> isLogBookOpen, Func<IEnumerable<string>, Task> import)
    {
        DragDrop.SetAllowDrop(window, true);
        DragDrop.AddDragOverHandler(window, (_, e) =>
        {
            hint.IsVisible = isLogBookOpen() && !MachinePorts.Dialogs.IsShowing && FindPaths(e).Any();
            e.DragEffects &= hint.IsVisible ? DragDropEffects.Copy : DragDropEffects.None;
        });
        DragDrop.AddDragLeaveHandler(window, (_, _) => hint.IsVisible = false);
        DragDrop.AddDropHandler(window, (_, e) =>
        {
            if (!hint.IsVisible) return;
            hint.IsVisible = false;
            _ = import([.. FindPaths(e)]);
        });
    }

    /// <summary>Systems hand over web links as files, too, but without a path.</summary>
    private static IEnumerable<string> FindPaths(DragEventArgs e) => e.DataTransfer.TryGetFiles()?.Select(file => file.TryGetLocalPath()).OfType<string>() ?? [];
}
