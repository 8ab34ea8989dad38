using Avalonia.Controls;
using Corvane.App.Accounts;
using Corvane.App.DiveComputers;
using Corvane.App.DiverSettings;
using Corvane.App.Shell;
using Corvane.App.Widgets;

namespace Corvane.App.Frames;

/// <summary>The application's screens by the names under which they are opened.</summary>
public static class FrameTemplates
{
    private static readonly Dictionary<string, FrameTemplate> ByName = new(StringComparer.Ordinal)
    {
        ["FAB_FrameBehaviour"] = new(() => new FrameBehaviour()) { Layer = FrameLayer.Popups },
        ["FAB_Frame_Desktop_Overlay_About"] = new(() => new AboutMenu()) { DestroyOnClose = true },
        ["FAB_Frame_Desktop_Overlay_FileMenu"] = new(() => new FileMenu()) { DestroyOnClose = true },
        ["FAB_Frame_Desktop_Overlay_Layout"] = new(() => new DiveLogLayoutMenu()) { DestroyOnClose = true },
        ["FAB_Frame_Mobile_Root_AddComputer"] = SidePage(() => new DiveComputerAddWizard()),
        ["FAB_Frame_Mobile_Root_DCFirmwareUpdate"] = SidePage(() => new FirmwareUpdatePanel()),
        ["FAB_Frame_Mobile_Root_DCList"] = SidePage(() => new DiveComputerScreenViewController()),
        ["FAB_Frame_Mobile_Root_DCMore"] = SidePage(() => new DCMorePanel()),
        ["FAB_Frame_Mobile_Root_DCPanel"] = SidePage(() => new DiveComputerPanelView()),
        ["FAB_Frame_Mobile_Root_DCQueue"] = SidePage(() => new DiveComputerUpcomingQueueDisplay()),
        ["FAB_Frame_Mobile_Root_DC_ManifestList"] = SidePage(() => new DiveLogManifestPanel()),
        ["FAB_Frame_Mobile_Root_Settings"] = SidePage(() => new SettingsUI()),
        [UIFrameNames.EmptyLandingBackground] = new(() => new FullScreenBlocker()) { Layer = FrameLayer.Fullscreen, EscapeClosesFrame = false },
        [UIFrameNames.LandingPrompt] = SidePage(() => new UserLandingController()),
        [UIFrameNames.SignInChoice] = SidePage(() => new SignInChoiceController()),
        [UIFrameNames.SignInUser] = SidePage(() => new SignInKnownAccountsController()),
        [UIFrameNames.LoginOnline] = SidePage(() => new LoginAccountController()),
        [UIFrameNames.RegisterUserProfile] = SidePage(() => new CreateAccountController()),
        [UIFrameNames.RecoverPassword] = SidePage(() => new RecoverPasswordController()),
        [UIFrameNames.ManageAccounts] = SidePage(() => new ManageAccountsController()),
        [UIFrameNames.UserStatusHome] = SidePage(() => new UserProfileView()),
        [UIFrameNames.UserStatusPreview] = SidePage(() => new UserProfileView()),
        [UIFrameNames.UserStatusCorrupt] = SidePage(() => new UserProfileCorruptView()),
        [UIFrameNames.UserStatusManage] = SidePage(() => new ManageUserAccountController()),
        [UIFrameNames.UserPermissions] = SidePage(() => new UserProfilePermissionsPanel()),
        [UIFrameNames.AdvancedOptions] = SidePage(() => new AdvancedOptionsPanel()),
        ["FAB_Frame_Mobile_ImageCropper"] = new(() => new ImageCropperTextureView()) { Layer = FrameLayer.Fullscreen, DestroyOnClose = true },
    };

    /// <summary>Lets frames be loaded by name, into <paramref name="window"/> where no other place is given.</summary>
    public static void Install(IFramePlace window) => FrameInstantiator.Templates = (name, place) =>
    {
        if (!ByName.TryGetValue(name, out var template)) return null;
        var view = new FrameView(template, name);
        (place ?? window).Add(view);
        return view.Frame;
    };

    /// <summary>A page of the side panel, which has the way back and looks after Escape itself.</summary>
    private static FrameTemplate SidePage(Func<Control> make) => new(make)
    {
        Layer = FrameLayer.SidePanel,
        IsStackable = true,
        EscapeClosesFrame = false,
        DestroyOnClose = true,
    };
}
