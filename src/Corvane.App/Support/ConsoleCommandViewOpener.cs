using Corvane.App.Start;
using Corvane.LogBook.Start;
using Corvane.LogBook.Support;

namespace Corvane.App.Support;

/// <summary>Opens the support tools, for whoever may use them. They are made when they are first opened.</summary>
public sealed class ConsoleCommandViewOpener(MainWindow window, LogBookRooms rooms)
{
    private CVConsoleFunctions? _functions;

    /// <summary>Whether the buttons that open the support tools are shown.</summary>
    public bool IsVisible => rooms.DeveloperMenu.IsVisible;

    /// <summary>
    /// Opens the tools over the present page. That stays open, since it may be the one that the support team looks into.
    /// </summary>
    public void Open()
    {
        if (!window.FrameController!.TryGetOrLoad<ConsoleCommandViewController>("FAB_Frame_Root_Mobile_SupportCommands", out var frame, out var page)) return;
        _functions ??= rooms.MakeSupportTools(new SupportWindow(window));
        page.Init(_functions);
        frame.Open();
    }
}
