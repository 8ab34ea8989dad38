using Corvane.App.Shell;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;

namespace Corvane.App.Start;

/// <summary>Joins the services with the desktop's screens, in the order in which these need each other.</summary>
public sealed class DesktopPlatformUiController(MainWindow window) : IDisposable
{
    private DiveDisplayPanelController? _panels;
    private ApplicationWatchDog? _watchDog;

    /// <summary>What the dive computers and the application said to each other, for support.</summary>
    public SessionLogger SessionLogger { get; } = new();

    public void Initialize(ILocalCache localCache, SelectionState selectionState)
    {
        _panels = new DiveDisplayPanelController(localCache, selectionState);
        _panels.Join(window.LogBook.Details);
        _watchDog = new ApplicationWatchDog(window, window.ScaledContent);

        var files = new DesktopFileMenuController(localCache, selectionState);
        window.Header.Add("menu/file", new DeferredFrame(() =>
        {
            if (FrameInstantiator.TryLoad<FileMenu>("FAB_Frame_Desktop_Overlay_FileMenu", out var frame, out var menu))
                menu.Initialize(files, selectionState, window.Header.CloseMenuViewsAndOverlay);
            return frame;
        }));
        window.LogBook.Initialize(localCache, selectionState, files);
        FileDrop.Accept(window, window.DropHint, files.ImportDropped);
    }

    public void Dispose()
    {
        _panels?.Dispose();
        _watchDog?.Dispose();
    }
}
