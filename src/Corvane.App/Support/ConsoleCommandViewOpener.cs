using Corvane.App.Start;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Start;
using Corvane.LogBook.Support;

namespace Corvane.App.Support;

/// <summary>Opens the support tools, for whoever may use them. They are made when they are first opened.</summary>
/// <param name="diveComputers">None until the log book is on screen.</param>
/// <param name="olderConnector">None until the log book is on screen.</param>
public sealed class ConsoleCommandViewOpener(
    MainWindow window, LogBookStart logBook, SessionLogger sessionLogger, Func<DiveComputerModule?> diveComputers, Func<PCConnector?> olderConnector)
{
    private CVConsoleFunctions? _functions;

    /// <summary>Whether the buttons that open the support tools are shown.</summary>
    public bool IsVisible => logBook.DeveloperMenu.IsVisible;

    /// <summary>
    /// Opens the tools over the present page. That stays open, since it may be the one that the support team looks into.
    /// </summary>
    public void Open()
    {
        if (!window.FrameController!.TryGetOrLoad<ConsoleCommandViewController>("FAB_Frame_Root_Mobile_SupportCommands", out var frame, out var page)) return;
        _functions ??= logBook.MakeSupportTools(sessionLogger, diveComputers, olderConnector, new SupportWindow(window));
        page.Init(_functions);
        frame.Open();
    }
}
