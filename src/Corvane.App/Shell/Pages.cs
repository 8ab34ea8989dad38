/*
 * Builds the views that the header and the phone's tabs open, and connects each with the log
 * book's services. The constructor makes what several pages share; the frame properties create
 * their DeferredFrame on first access and keep it. The function given to a frame loads it by name,
 * then hands its menu or page the commands and a way to close the header's menu.
 */
using Corvane.App.Accounts;
using Corvane.App.DiveComputers;
using Corvane.App.DiverSettings;
using Corvane.App.Start;
using Corvane.App.Support;
using Corvane.Dives;
using Corvane.LogBook.Cloud;
using Corvane.LogBook.Start;

namespace Corvane.App.Shell;

/// <summary>What the desktop's header and the phone's tabs open. Each page is made when it is first needed.</summary>
public sealed class Pages
{
    private readonly MainWindow _window;
    private readonly LogBookRooms _rooms;

    /// <summary>
    /// The log book's rooms and the window's FrameController must exist before this runs, as both
    /// are used here without a check.
    /// </summary>
    public Pages(MainWindow window, LogBookStart logBook)
    {
        (_window, _rooms) = (window, logBook.Rooms!);
        Updates = new(logBook.CloudDeployment);
        SupportTools = new(window, _rooms);
        Accounts = new(_rooms, window.FrameController!, window.Header);
        // The menu view and the early creation below share this Lazy, so whichever comes first
        // makes the panels and the other gets the same ones.
        var diveComputers = new Lazy<IMenuView>(() => DCPanels.Make(window, _rooms));
        DiveComputers = new DeferredMenuView(diveComputers);
        _rooms.LocalCache.OnLoadingProgressFinished += report => _ = MakeSoon(diveComputers);
    }

    public CloudUpdateManager Updates { get; }

    public ConsoleCommandViewOpener SupportTools { get; }

    public UserPanels Accounts { get; }

    public IMenuView DiveComputers { get; }

    public DeferredFrame File => field ??= new(() =>
    {
        if (FrameInstantiator.TryLoad<FileMenu>("FAB_Frame_Desktop_Overlay_FileMenu", out var frame, out var menu))
            menu.Initialize(_rooms.Files, _rooms.Browsing.Selection, _rooms.Partner, CloseMenu);
        return frame;
    });

    public DeferredFrame Layout => field ??= new(() =>
    {
        // The panels are made only once there are dives. Until then there is no PanelLayout to act
        // on, so no frame results.
        if (_window.LogBook.PlaceOfParts.Child is not LogBookParts parts) return null;
        if (FrameInstantiator.TryLoad<DiveLogLayoutMenu>("FAB_Frame_Desktop_Overlay_Layout", out var frame, out var menu)) menu.Initialize(parts.PanelLayout, CloseMenu);
        return frame;
    });

    public DeferredFrame Settings => field ??= new(() =>
    {
        if (FrameInstantiator.TryLoad<SettingsUI>("FAB_Frame_Mobile_Root_Settings", out var frame, out var page))
        {
            page.Orientation.IsVisible = _window.IsAlwaysPhone;
            // Counted at each call, not when the page is made, so dives loaded later are included.
            page.HasPartnerDives = () => _rooms.LocalCache.GetDiveLogList().Any(DiveLogModeUtils.IsAveloDive);
        }

        return frame;
    });

    public DeferredFrame About => field ??= MakeAbout("FAB_Frame_Desktop_Overlay_About", CloseMenu);

    /// <summary>The About menu as a page, since the phone's layout has no header from which it could hang.</summary>
    public DeferredFrame AboutOnPhone => field ??= MakeAbout("FAB_Frame_Mobile_Root_About", () => { });

    private void CloseMenu() => _window.Header.CloseMenu();

    private DeferredFrame MakeAbout(string frameName, Action close) => new(() =>
    {
        if (FrameInstantiator.TryLoad<AboutMenu>(frameName, out var frame, out var menu))
        {
            menu.Initialize(Updates, close);
            // Checked when the menu is made; a later change of IsVisible doesn't alter a menu that
            // already exists.
            if (SupportTools.IsVisible) menu.Offer(SupportTools);
        }

        return frame;
    });

    /// <summary>Makes the view of the dive computers once the log book is on screen. It then looks for known ones.</summary>
    private static async Task MakeSoon(Lazy<IMenuView> view)
    {
        // Loading can finish more than once, but the view is made once.
        if (view.IsValueCreated) return;
        await MachinePorts.MainLoop.EndOfFrame();
        // Reading Value is what makes the view. If the diver opened it during the wait, this
        // changes nothing.
        _ = view.Value;
    }
}
