using Avalonia.Controls;
using Corvane.App.Accounts;
using Corvane.App.DiveComputers;
using Corvane.App.DiverSettings;
using Corvane.App.LegacyComputers;
using Corvane.App.Phone;
using Corvane.App.Shell;
using Corvane.App.Support;
using Corvane.App.Widgets;
using static Corvane.Foundation.TrackableWindows;

namespace Corvane.App.Frames;

/// <summary>The application's screens by the names under which they are opened.</summary>
public sealed class FrameTemplates(IFramePlace window) : IFrameTemplates
{
    private static readonly Dictionary<string, FrameTemplate> ByName = new(StringComparer.Ordinal)
    {
        ["FAB_Frame_Desktop_Overlay_About"] = new(() => new AboutMenu()) { DestroyOnClose = true },
        ["FAB_Frame_Desktop_Overlay_FileMenu"] = new(() => new FileMenu()) { DestroyOnClose = true },
        ["FAB_Frame_Desktop_Overlay_Layout"] = new(() => new DiveLogLayoutMenu()) { DestroyOnClose = true },
        ["FAB_Frame_Desktop_BTLegacy"] = SidePage(() => new ImportDesktopWindowUI(), ConnectPanel),
        ["FAB_Frame_Desktop_BTLegacy_StartUpImage"] = SidePage(() => new StartUpImageWindow(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_AddComputer"] = SidePage(() => new DiveComputerAddWizard(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_BTLegacy"] = SidePage(() => new ImportWindowUI(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_DCFirmwareUpdate"] = SidePage(() => new FirmwareUpdatePanel(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_DCList"] = SidePage(() => new DiveComputerScreenViewController(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_DCMore"] = SidePage(() => new DCMorePanel(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_DCPanel"] = SidePage(() => new DiveComputerPanelView(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_DCQueue"] = SidePage(() => new DiveComputerUpcomingQueueDisplay(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_DC_ManifestList"] = SidePage(() => new DiveLogManifestPanel(), ConnectPanel),
        ["FAB_Frame_Mobile_Root_About"] = SidePage(() => new AboutMenu { Classes = { "page" } }, More),
        ["FAB_Frame_Mobile_Root_DiveDetails"] = new(() => new MobileDiveDetailsWindow()) { Window = DiveDetailsTop },
        ["FAB_Frame_Mobile_Root_GraphMobileLandscape"] = new(() => new GraphMobileLandscape()) { Layer = FrameLayer.Fullscreen, DestroyOnClose = true, Window = GraphPanel },
        ["FAB_Frame_Mobile_Root_More"] = SidePage(() => new MoreWindowController(), More),
        ["FAB_Frame_Mobile_Root_Settings"] = SidePage(() => new SettingsUI(), TrackableWindows.Settings),
        ["FAB_Frame_Root_Mobile_SupportCommands"] = SidePage(() => new ConsoleCommandViewController(), NotSpecified),
        [UIFrameNames.EmptyLandingBackground] = new(() => new FullScreenBlocker()) { Layer = FrameLayer.Fullscreen, EscapeClosesFrame = false },
        [UIFrameNames.LandingPrompt] = SidePage(() => new UserLandingController(), SignIn),
        [UIFrameNames.SignInChoice] = SidePage(() => new SignInChoiceController(), SignIn),
        [UIFrameNames.SignInUser] = SidePage(() => new SignInKnownAccountsController(), KnownAccounts),
        [UIFrameNames.LoginOnline] = SidePage(() => new LoginAccountController(), SignIn),
        [UIFrameNames.RegisterUserProfile] = SidePage(() => new CreateAccountController(), CreateAccount),
        [UIFrameNames.RecoverPassword] = SidePage(() => new RecoverPasswordController(), SignIn),
        [UIFrameNames.ManageAccounts] = SidePage(() => new ManageAccountsController(), ManageAccounts),
        [UIFrameNames.UserStatusHome] = SidePage(() => new UserProfileView(), Profile),
        [UIFrameNames.UserStatusPreview] = SidePage(() => new UserProfileView(), Profile),
        [UIFrameNames.UserStatusCorrupt] = SidePage(() => new UserProfileCorruptView(), Profile),
        [UIFrameNames.UserStatusManage] = SidePage(() => new ManageUserAccountController(), Profile),
        [UIFrameNames.UserPermissions] = SidePage(() => new UserProfilePermissionsPanel(), Profile),
        [UIFrameNames.AdvancedOptions] = SidePage(() => new AdvancedOptionsPanel(), Profile),
        ["FAB_Frame_Mobile_ImageCropper"] = new(() => new ImageCropperTextureView()) { Layer = FrameLayer.Fullscreen, DestroyOnClose = true },
    };

    public Frame? Make(string name, IFramePlace? place)
    {
        if (!ByName.TryGetValue(name, out var template)) return null;
        var view = new FrameView(template, name);
        (place ?? window).Add(view);
        return view.Frame;
    }

    /// <summary>A page of the side panel. The panel itself has the button to go back, and handles Escape.</summary>
    private static FrameTemplate SidePage(Func<Control> make, TrackableWindows window) => new(make)
    {
        Layer = FrameLayer.SidePanel,
        IsStackable = true,
        EscapeClosesFrame = false,
        DestroyOnClose = true,
        Window = window,
    };
}
