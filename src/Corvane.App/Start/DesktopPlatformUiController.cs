using Avalonia;
using Avalonia.Controls;
using Avalonia.Controls.Primitives;
using Avalonia.Input;
using Corvane.App.Accounts;
using Corvane.App.Keyboard;
using Corvane.App.Phone;
using Corvane.App.Printing;
using Corvane.App.Shell;
using Corvane.App.Statistics;
using Corvane.App.Widgets;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Printing;
using Corvane.LogBook.Start;

namespace Corvane.App.Start;

/// <summary>Connects the log book with the window: gives the header its buttons, and each screen what it shows.</summary>
public sealed class DesktopPlatformUiController(MainWindow window) : IDisposable
{
    private static readonly TimeSpan UntilStartIsOver = TimeSpan.FromSeconds(5);

    private readonly CancellationTokenSource _ended = new();
    private readonly BannerService _banner = new(window.PlaceOfBanner);
    private ApplicationWatchDog? _watchDog;
    private UserAccountMainController? _accounts;
    private LayoutSwitch? _layout;
    private MobileDeviceRotationManager? _rotation;

    public void Initialize(LogBookStart logBook)
    {
        var rooms = logBook.Rooms!;
        rooms.Browsing.Selection.IsTyping = () => window.DialogHost.IsOverText || window.FocusManager?.GetFocusedElement() is TextBox;
        _ = new PanelNavigationController(window);
        _ = new SelectableNavigationController(window.LogBook);
        _watchDog = new ApplicationWatchDog(window, window.ScaledContent, () => window.LeastSize);
        new DiveLogPdfExporter(DesktopDialogPdfTemplateSelect.Show).Join(rooms.Files);
        FileDrop.Accept(window, window.DropHint, () => rooms.Profile.Session is not null, rooms.Files.ImportDropped);
        if (window.IsAlwaysPhone) FollowOrientation();

        var pages = new Pages(window, logBook);
        var statistics = FillHeader(pages, rooms);
        _accounts = new UserAccountMainController(rooms.Profile, pages.Accounts, _banner);
        _layout = new LayoutSwitch(window, statistics, pages.Accounts.AccountManager, () => new MobilePlatformUiController(window, rooms, pages));
        window.LogBook.Initialize(rooms, () => window.Header.OpenMenuView(pages.DiveComputers), _layout.OpenAccounts, () =>
        {
            var parts = new LogBookParts();
            parts.Join(rooms);
            _ = new StatisticsSwitch(statistics, parts, rooms.Browsing.Panels, rooms.Statistics);
            return _layout.Place(parts);
        });
        _ = CheckForUpdate(pages.Updates);
        _ = new AutoBannerWhatsNewCheck(_banner).Run(_ended.Token);
    }

    /// <summary>Shows how the sync stands. To be called after the window is on screen, which must not wait for the cloud.</summary>
    public void ShowSync(SyncStatus sync)
    {
        _accounts!.Follow(sync, window.Header);
        _layout!.ShowSync(sync);
        sync.OnSyncStatus += _ => window.LogBook.FollowSync();
    }

    public void Dispose()
    {
        _ended.Cancel();
        _ended.Dispose();
        _accounts?.Dispose();
        _watchDog?.Dispose();
        _rotation?.Dispose();
    }

    /// <summary>Adds the header's buttons, and answers the one that shows the statistics.</summary>
    private ToggleButton FillHeader(Pages pages, LogBookRooms rooms)
    {
        window.Header.AddMenu("menu/file", pages.File);
        var layout = window.Header.AddMenu("menu/layout", pages.Layout);
        window.Header.AddSidePanel("menu/connect", pages.DiveComputers);
        var statistics = window.Header.AddSwitch("menu/statistics");
        // Both need the panels of the log book, which are shown only when there are dives.
        foreach (var button in new[] { layout, statistics }) button[!InputElement.IsEnabledProperty] = window.LogBook.PlaceOfParts[!Visual.IsVisibleProperty];
        window.Header.AddSidePanel("menu/settings", pages.Settings);
        window.Header.AddMenu("menu/about", pages.About);
        window.Header.AddSidePanelAtEnd("menu/accounts", pages.Accounts.AccountManager);
        window.Header.AddSidePanelAtEnd("profile/account", pages.Accounts.Home, new OpenAccountPicture(rooms.Profile));
        return statistics;
    }

    private void FollowOrientation()
    {
        _rotation = new MobileDeviceRotationManager();
        _rotation.AddOrientationListener(orientation => window.Turn(MobileDeviceRotationManager.IsValuePortrait(orientation)));
    }

    private async Task CheckForUpdate(CloudUpdateManager updates)
    {
        await MachinePorts.MainLoop.Delay(UntilStartIsOver, _ended.Token);
        await updates.InitCheck();
    }
}
