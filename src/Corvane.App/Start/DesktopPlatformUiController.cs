using Avalonia;
using Avalonia.Controls;
using Avalonia.Input;
using Corvane.App.Accounts;
using Corvane.App.DiveComputers;
using Corvane.App.DiveDetails;
using Corvane.App.DiverSettings;
using Corvane.App.Keyboard;
using Corvane.App.LegacyComputers;
using Corvane.App.Map;
using Corvane.App.Phone;
using Corvane.App.Printing;
using Corvane.App.Shell;
using Corvane.App.Statistics;
using Corvane.App.Support;
using Corvane.App.Widgets;
using Corvane.DeviceProtocol;
using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Browsing;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Details;
using Corvane.LogBook.DiveComputers;
using Corvane.LogBook.DiveSites;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Exchange;
using Corvane.LogBook.LegacyComputers;
using Corvane.LogBook.Partner;
using Corvane.LogBook.Printing;
using Corvane.LogBook.Start;
using Corvane.LogBook.Statistics;
using Corvane.LogBook.Store;

namespace Corvane.App.Start;

/// <summary>Joins the services with the desktop's screens, in the order in which these need each other.</summary>
public sealed class DesktopPlatformUiController(MainWindow window) : IDisposable
{
    private static readonly TimeSpan UntilStartIsOver = TimeSpan.FromSeconds(5);

    private readonly CancellationTokenSource _ended = new();
    private readonly BannerService _banner = new(window.PlaceOfBanner);
    private Suggestions? _suggestions;
    private DiveDisplayPanelController? _panels;
    private DiveListRows? _diveRows;
    private UpsertDiveLogIntegrator? _points;
    private ApplicationWatchDog? _watchDog;
    private DiveComputerModule? _diveComputers;
    private CommandManager? _olderDiveComputers;
    private PCConnector? _olderConnector;
    private UserAccountMainController? _accounts;
    private LayoutSwitch? _layout;
    private MobileDeviceRotationManager? _rotation;

    /// <summary>What the dive computers and the application said to each other, for support.</summary>
    public SessionLogger SessionLogger { get; } = new();

    public void Initialize(
        ProfileController profileController,
        ILocalCache localCache,
        DiveSiteRepository diveSites,
        KnownDiveComputers knownDiveComputers,
        SelectionState selectionState,
        LogBookStart logBook)
    {
        _suggestions = new Suggestions(localCache);
        _panels = new DiveDisplayPanelController(localCache, selectionState);
        var names = new DiveNames { Computer = knownDiveComputers.GetName };
        _diveRows = new DiveListRows(localCache, selectionState, names);
        knownDiveComputers.NamesChanged += _diveRows.RefreshList;
        diveSites.DiveSitesUpdated += _diveRows.FollowDiveSites;
        diveSites.DiveSitesUpdated += _panels.FollowDiveSites;
        diveSites.DiveSitesUpdated += () => _ = selectionState.FindDiveSitesAgain();
        // An older log book is updated before its dives come. Those of the former account are not seen meanwhile.
        profileController.SessionChanged += session =>
        {
            if (session is null) return;
            _diveRows.RefreshList();
            window.LogBook.AwaitDives();
        };
        selectionState.SetFilterActions(async text => [.. (await diveSites.GetLocationsWithName(text, "en")).Select(site => site.UniqueId)], knownDiveComputers.GetTexts);
        selectionState.IsTyping = () => window.DialogHost.IsOverText || window.FocusManager?.GetFocusedElement() is TextBox;
        _ = new PanelNavigationController(window);
        _ = new SelectableNavigationController(window.LogBook);
        _watchDog = new ApplicationWatchDog(window, window.ScaledContent, () => window.LeastSize);

        var files = new DesktopFileMenuController(profileController, localCache, diveSites, selectionState);
        new DiveLogPdfExporter(DesktopDialogPdfTemplateSelect.Show).Join(files);
        var partner = AveloController.Init(profileController, localCache, selectionState, logBook.CloudDeployment, logBook.DeepLinks);
        window.Header.AddMenu("menu/file", SetupFileMenu(files, selectionState, partner));
        var layout = window.Header.AddMenu("menu/layout", SetupLayoutMenu());
        var diveComputers = new Lazy<IMenuView>(() => SetupDiveComputers(profileController, localCache, knownDiveComputers, files));
        var diveComputerPanels = new DeferredMenuView(diveComputers);
        window.Header.AddSidePanel("menu/connect", diveComputerPanels);
        localCache.OnLoadingProgressFinished += _ => files.ImportCVLegacyDesktop();
        localCache.OnLoadingProgressFinished += report => _ = MakeWhenShown(diveComputers);
        var handedOver = new AndroidDiveLogImporter(profileController);
        PlatformIntegration.ImportDives = cache => _ = ApplicationDialogues.Guard(() => handedOver.ImportDives(cache));
        PlatformIntegration.InitializeAutoDiveImporter(localCache);
        var statistics = window.Header.AddSwitch("menu/statistics");
        foreach (var button in new[] { layout, statistics }) button[!InputElement.IsEnabledProperty] = window.LogBook.PlaceOfParts[!Visual.IsVisibleProperty];
        var settings = SetupSettings(localCache);
        window.Header.AddSidePanel("menu/settings", settings);
        var updates = new CloudUpdateManager(logBook.CloudDeployment);
        var supportTools = new ConsoleCommandViewOpener(window, logBook, SessionLogger, () => _diveComputers, () => _olderConnector);
        window.Header.AddMenu("menu/about", SetupAboutMenu(updates, supportTools));
        var accounts = new UserPanels(profileController, localCache, window.FrameController!, window.Header, files, partner);
        SetupAccounts(profileController, accounts);
        var location = SetupLocation(profileController, localCache, diveSites, selectionState);
        var figures = new DiveLogStatisticsController(new CategoryFactory(names), localCache, selectionState, _diveRows);
        _layout = new LayoutSwitch(window, statistics, accounts.AccountManager, () => new MobilePlatformUiController(
            window, profileController, accounts, diveComputerPanels, settings, SetupAboutPage(updates, supportTools), supportTools, _panels,
            () => new StatisticsPanel(figures) { HasBlocksOnly = true }, files, partner));
        window.LogBook.Initialize(localCache, profileController, files, () => window.Header.OpenMenuView(diveComputerPanels), _layout.OpenAccounts, () =>
        {
            var parts = MakeLogBookParts(localCache, selectionState, files, location);
            parts.PanelLayout.Follow(profileController);
            _ = new StatisticsSwitch(statistics, parts, _panels, figures);
            return _layout.Place(parts);
        });
        _ = CheckForUpdate(updates);
        _ = new AutoBannerWhatsNewCheck(_banner).Run(_ended.Token);
        FileDrop.Accept(window, window.DropHint, () => profileController.Session is not null, files.ImportDropped);
    }

    /// <summary>To be called when the window is on screen, which waits for no sync.</summary>
    public void ShowSync(SyncStatus sync)
    {
        _accounts!.Follow(sync, window.Header);
        _layout!.ShowSync(sync);
        sync.OnSyncStatus += _ => window.LogBook.FollowSync();
    }

    /// <summary>Asks first when a dive computer would be left with half of its firmware.</summary>
    /// <param name="unanswered">Cancelled when nobody answers any more.</param>
    public async Task<bool> MayClose(CancellationToken unanswered)
        => (_diveComputers is not { IsSendingFinalAction: true } && _olderDiveComputers is not { IsSendingFinalAction: true }) || await DiveComputerDialogues.ConfirmQuit(unanswered);

    /// <summary>Lets go of the dive computers, which takes three seconds at most and keeps nobody from quitting.</summary>
    public async Task CloseAsync()
    {
        try
        {
            // Through the other's connector.
            if (_olderDiveComputers is not null) await _olderDiveComputers.DisposeAsync();
            if (_diveComputers is not null) await _diveComputers.DisposeAsync();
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
        _accounts?.Dispose();
        _watchDog?.Dispose();
        _rotation?.Dispose();
        _points?.Dispose();
        _diveRows?.Dispose();
        _panels?.Dispose();
        _suggestions?.Dispose();
    }

    /// <summary>The start has no time for it: the diver sees the log book first.</summary>
    private static async Task MakeWhenShown(Lazy<IMenuView> view)
    {
        if (view.IsValueCreated) return;
        await MachinePorts.MainLoop.EndOfFrame();
        _ = view.Value;
    }

    private async Task CheckForUpdate(CloudUpdateManager updates)
    {
        await MachinePorts.MainLoop.Delay(UntilStartIsOver, _ended.Token);
        await updates.InitCheck();
    }

    private DCPanels SetupDiveComputers(
        ProfileController profileController, ILocalCache localCache, KnownDiveComputers knownDiveComputers, DesktopFileMenuController files)
    {
        _diveComputers = DiveComputerModule.Initialize(localCache, profileController, knownDiveComputers, SessionLogger.Log);
        CVDiveComputerImageHelper.Library = new ProductPictures(_diveComputers.Pictures).Get;
        var panels = new DCPanels(_diveComputers, window.FrameController!, () => _ = files.BrowseForFiles())
        {
            OnOpenViewsForDC = () => window.Header.CloseMenu(),
            Older = SetupOlderDiveComputers(profileController, localCache, _diveComputers),
        };
        _diveComputers.FollowWindow(panels);
        _ = new DCNotifier(new DiveComputerNotices(window.Toasts), _diveComputers.Agents, _diveComputers.Connections, _diveComputers.Computers, panels.OpenPage);
        Main.ApplicationFocusChanged += _diveComputers.OnFocusChanged;
        files.LogBookImported += () => _ = _diveComputers.TakeInImported();
        return panels;
    }

    private LegacyPanels SetupOlderDiveComputers(ProfileController profileController, ILocalCache localCache, DiveComputerModule diveComputers)
    {
        _olderDiveComputers = new CommandManager(localCache, profileController);
        var services = new LegacyWindowServices(_olderDiveComputers, profileController, diveComputers.GetDiveLogs, DiveChoice.Show);
        var link = new MobileConnector(new DeviceProtocol.Mobile.LegacyTransport(diveComputers.OlderLink!), diveComputers.OlderLink!);
        _olderConnector = new PCConnector { FindKnown = () => _olderDiveComputers.PairedDiveComputers.List().Select(computer => computer.BluetoothID) };
        _olderConnector.LineLogged += diveComputers.Logs!.Save;
        return new(services, () => window.HasPhoneLayout, _olderConnector, link);
    }

    private void SetupAccounts(ProfileController profileController, UserPanels panels)
    {
        window.Header.AddSidePanelAtEnd("menu/accounts", panels.AccountManager);
        window.Header.AddSidePanelAtEnd("profile/account", panels.Home, new OpenAccountPicture(profileController));
        _accounts = new UserAccountMainController(profileController, panels, _banner);
    }

    private LocationServices SetupLocation(ProfileController profileController, ILocalCache localCache, DiveSiteRepository diveSites, SelectionState selectionState)
    {
        _points = new UpsertDiveLogIntegrator(localCache, diveSites, selectionState);
        profileController.SessionChanged += _points.UpdateSession;
        return new(localCache, diveSites, _points, new LocationDataSearch(diveSites));
    }

    private LogBookParts MakeLogBookParts(ILocalCache localCache, SelectionState selectionState, DesktopFileMenuController files, LocationServices location)
    {
        var parts = new LogBookParts();
        parts.Details.Connect(new DetailServices(localCache, selectionState, _suggestions!, location));
        parts.Details.Location.Swapper = new DesktopDynamicPanelLocationSwapper(parts.PlaceOfDetails, () => new DiveLogLocationPanelController(location));
        _panels!.Join(parts.Details);
        _panels.Join(parts.Profile);
        parts.Table.Initialize(localCache, selectionState, _diveRows!);
        parts.Table.DeletionAsked += () => _ = files.DeleteDives();
        return parts;
    }

    private DeferredFrame SetupFileMenu(DesktopFileMenuController files, SelectionState selectionState, AveloController? partner) => new(() =>
    {
        if (FrameInstantiator.TryLoad<FileMenu>("FAB_Frame_Desktop_Overlay_FileMenu", out var frame, out var menu))
            menu.Initialize(files, selectionState, partner, () => window.Header.CloseMenu());
        return frame;
    });

    private DeferredFrame SetupLayoutMenu() => new(() =>
    {
        if (window.LogBook.PlaceOfParts.Child is LogBookParts parts && FrameInstantiator.TryLoad<DiveLogLayoutMenu>("FAB_Frame_Desktop_Overlay_Layout", out var frame, out var menu))
        {
            menu.Initialize(parts.PanelLayout, () => window.Header.CloseMenu());
            return frame;
        }

        return null;
    });

    private DeferredFrame SetupSettings(ILocalCache localCache)
    {
        if (window.IsAlwaysPhone)
        {
            _rotation = new MobileDeviceRotationManager();
            _rotation.AddOrientationListener(orientation => window.Turn(MobileDeviceRotationManager.IsValuePortrait(orientation)));
        }

        return new(() =>
        {
            if (FrameInstantiator.TryLoad<SettingsUI>("FAB_Frame_Mobile_Root_Settings", out var frame, out var page))
            {
                page.Orientation.IsVisible = window.IsAlwaysPhone;
                page.HasPartnerDives = () => localCache.GetDiveLogList().Any(DiveLogModeUtils.IsAveloDive);
            }

            return frame;
        });
    }

    private DeferredFrame SetupAboutMenu(CloudUpdateManager updates, ConsoleCommandViewOpener supportTools)
        => SetupAbout("FAB_Frame_Desktop_Overlay_About", updates, supportTools, () => window.Header.CloseMenu());

    /// <summary>On the phone, which has no header for the menu.</summary>
    private static DeferredFrame SetupAboutPage(CloudUpdateManager updates, ConsoleCommandViewOpener supportTools)
        => SetupAbout("FAB_Frame_Mobile_Root_About", updates, supportTools, () => { });

    private static DeferredFrame SetupAbout(string frameName, CloudUpdateManager updates, ConsoleCommandViewOpener supportTools, Action close) => new(() =>
    {
        if (FrameInstantiator.TryLoad<AboutMenu>(frameName, out var frame, out var menu))
        {
            menu.Initialize(updates, close);
            if (supportTools.IsVisible) menu.Offer(supportTools);
        }

        return frame;
    });
}
