using Corvane.App.DiveComputers;
using Corvane.App.DiveDetails;
using Corvane.App.Keyboard;
using Corvane.App.Shell;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.Store;

namespace Corvane.App.Start;

/// <summary>Joins the services with the desktop's screens, in the order in which these need each other.</summary>
public sealed class DesktopPlatformUiController(MainWindow window) : IDisposable
{
    /// <summary>Not made before the diver asks for it: the start has no time for it.</summary>
    private readonly Lazy<DiveComputerModule> _diveComputers = new(DiveComputerModule.Initialize);

    private readonly CancellationTokenSource _ended = new();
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
        window.Header.AddSidePanel("menu/connect", new DCPanels(_diveComputers, () => _ = files.BrowseForCvlogzpFiles()));
        window.Header.AddSidePanel("menu/settings", new DeferredFrame(() => FrameInstantiator.Load("FAB_Frame_Mobile_Root_Settings")));
        window.Header.AddMenu("menu/about", SetupAboutMenu());
        window.LogBook.Initialize(localCache, files, () => MakeLogBookParts(localCache, selectionState, files));
        _ = new AutoBannerWhatsNewCheck(new BannerService(window.PlaceOfBanner)).Run(_ended.Token);
        FileDrop.Accept(window, window.DropHint, files.ImportDropped);
    }

    /// <summary>Lets go of the dive computers, which takes three seconds at most and keeps nobody from quitting.</summary>
    public async Task CloseAsync()
    {
        try
        {
            if (_diveComputers.IsValueCreated) await _diveComputers.Value.DisposeAsync();
        }
        catch (Exception ex)
        {
            LogManager.Trace($"The dive computers were left as they were: {ex}", LogManager.LOGLEVEL.ERROR);
        }
    }

    public void Dispose()
    {
        _ended.Cancel();
        _ended.Dispose();
        _watchDog?.Dispose();
        _diveRows?.Dispose();
        _panels?.Dispose();
        _suggestions?.Dispose();
    }

    private LogBookParts MakeLogBookParts(ILocalCache localCache, SelectionState selectionState, DesktopFileMenuController files)
    {
        var parts = new LogBookParts();
        parts.Details.Connect(new DetailServices(localCache, selectionState, _suggestions!));
        _panels!.Join(parts.Details);
        _panels.Join(parts.Profile);
        parts.Table.Initialize(localCache, selectionState, _diveRows!);
        parts.Table.DeletionAsked += () => _ = files.DeleteDives();
        return parts;
    }

    private DeferredFrame SetupFileMenu(DesktopFileMenuController files, SelectionState selectionState) => new(() =>
    {
        if (FrameInstantiator.TryLoad<FileMenu>("FAB_Frame_Desktop_Overlay_FileMenu", out var frame, out var menu))
            menu.Initialize(files, selectionState, () => window.Header.CloseMenu());
        return frame;
    });

    private DeferredFrame SetupAboutMenu() => new(() =>
    {
        if (FrameInstantiator.TryLoad<AboutMenu>("FAB_Frame_Desktop_Overlay_About", out var frame, out var menu))
            menu.Initialize(() => window.Header.CloseMenu());
        return frame;
    });
}
