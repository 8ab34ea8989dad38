using Corvane.LogBook.Browsing;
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
        _watchDog = new ApplicationWatchDog(window, window.ScaledContent);
    }

    public void Dispose()
    {
        _panels?.Dispose();
        _watchDog?.Dispose();
    }
}
