using Corvane.App.DiveDetails;
using Corvane.App.Keyboard;
using Corvane.App.Shell;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;

namespace Corvane.App.Start;

/// <summary>Joins the services with the desktop's screens, in the order in which these need each other.</summary>
public sealed class DesktopPlatformUiController(MainWindow window) : IDisposable
{
    private Suggestions? _suggestions;
    private DiveDisplayPanelController? _panels;
    private DiveListRows? _diveRows;
    private ApplicationWatchDog? _watchDog;

    /// <summary>What the dive computers and the application said to each other, for support.</summary>
    public SessionLogger SessionLogger { get; } = new();

    public void Initialize(ProfileController profileController, ILocalCache localCache, SelectionState selectionState)
    {
        _suggestions = new Suggestions(localCache);
        _panels = new DiveDisplayPanelController(localCache, selectionState);
        _diveRows = new DiveListRows(localCache, selectionState);
        _ = new PanelNavigationController(window);
        _ = new SelectableNavigationController(window.LogBook);
        _watchDog = new ApplicationWatchDog(window, window.ScaledContent);

        var files = new DesktopFileMenuController(profileController, localCache, selectionState);
        window.Header.AddMenu("menu/file", SetupFileMenu(files, selectionState));
        window.LogBook.Initialize(localCache, files, () => MakeLogBookParts(localCache, selectionState));
        FileDrop.Accept(window, window.DropHint, files.ImportDropped);
    }

    public void Dispose()
    {
        _watchDog?.Dispose();
        _diveRows?.Dispose();
        _panels?.Dispose();
        _suggestions?.Dispose();
    }

    private LogBookParts MakeLogBookParts(ILocalCache localCache, SelectionState selectionState)
    {
        var parts = new LogBookParts();
        parts.Details.Connect(new DetailServices(localCache, _suggestions!));
        _panels!.Join(parts.Details);
        _panels.Join(parts.Profile);
        parts.Table.Initialize(localCache, selectionState, _diveRows!);
        return parts;
    }

    private DeferredFrame SetupFileMenu(DesktopFileMenuController files, SelectionState selectionState) => new(() =>
    {
        if (FrameInstantiator.TryLoad<FileMenu>("FAB_Frame_Desktop_Overlay_FileMenu", out var frame, out var menu))
            menu.Initialize(files, selectionState, () => window.Header.CloseMenu());
        return frame;
    });
}
