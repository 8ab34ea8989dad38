using Corvane.App.Start;
using Corvane.LogBook.Start;
using Corvane.LogBook.Support;

namespace Corvane.App.Support;

/// <summary>The way to the support tools, for whoever may use them. They are made when they are first opened.</summary>
public sealed class ConsoleCommandViewOpener(MainWindow window, LogBookStart logBook)
{
    private CVConsoleFunctions? _functions;

    /// <summary>A button that leads here is shown.</summary>
    public bool IsVisible => logBook.DeveloperMenu.IsVisible;

    /// <summary>They lie over the page that is open, which goes on: it may be the one that support looks into.</summary>
    public void Open()
    {
        if (!window.FrameController!.TryGetOrLoad<ConsoleCommandViewController>("FAB_Frame_Root_Mobile_SupportCommands", out var frame, out var page)) return;
        _functions ??= logBook.MakeSupportTools(new SupportWindow(window));
        page.Init(_functions);
        frame.Open();
    }
}
