using Corvane.App.Shell;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Start;

namespace Corvane.App.Accounts;

/// <summary>
/// Opens the pages about accounts, each over the one that asked for it: in the side panel, or in the middle of the window
/// while no account is open. A page that has done its work is closed before its callback runs.
/// </summary>
public sealed class UserPanels(LogBookRooms rooms, FrameController frames, HeaderMenu header)
{
    private const int PictureSize = 256;

    private Frame? _landing;

    /// <summary>The page about the open account.</summary>
    public DeferredFrame Home => field ??= new(MakeHome);

    /// <summary>The page with all accounts.</summary>
    public DeferredFrame AccountManager => field ??= new(() => Make<ManageAccountsController>(UIFrameNames.ManageAccounts, (frame, page) => page.Init(this, rooms.Profile.UserAccounts, frame)));

    public bool IsInLandingMode => _landing?.IsOpen() ?? false;

    /// <summary>The sync of the open account. None without a cloud, and before the window is on screen.</summary>
    public SyncStatus? Sync
    {
        get;
        set
        {
            field = value;
            if (value is not null) Home.Frame?.GetController<UserProfileView>()?.Follow(value);
        }
    }

    private IFramePlace? Place => IsInLandingMode ? _landing!.GetController<FullScreenBlocker>() : null;

    public void OpenUserProfilePanel() => header.OpenMenuView(Home);

    /// <summary>Opens the sign-in for an account that needs one. The page of the account does that whenever it is opened anew.</summary>
    public void OpenSignIn()
    {
        CloseStack();
        OpenUserProfilePanel();
    }

    /// <summary>Shows the first page about accounts over the whole window, until an account is opened.</summary>
    public void OpenLandingPanel()
    {
        header.CloseMenu();
        CloseStack();
        _landing ??= Make<FullScreenBlocker>(UIFrameNames.EmptyLandingBackground, (_, blocker) => blocker.Follow(frames));
        _landing?.Open();
        Open<UserLandingController>(UIFrameNames.LandingPrompt, (frame, page) => page.Init(this, rooms.Profile.UserAccounts, frame));
    }

    public void CloseLandingPanel()
    {
        if (!IsInLandingMode) return;
        CloseStack();
        _landing!.Close();
    }

    public void CloseStack() => frames.CloseEntireStack();

    /// <summary>Opens the log book of the account.</summary>
    public void Activate(UserAccount account) => _ = ApplicationDialogues.Guard(() => rooms.Profile.SetActiveAccount(account.Username));

    public void ShowSignInChoice(Action<UserAccount> onSignIn)
        => Open<SignInChoiceController>(UIFrameNames.SignInChoice, (frame, page) => page.Setup(this, rooms.Profile.UserAccounts, CloseThen(frame, onSignIn)));

    /// <param name="account">The account to sign in to. None lets the diver choose.</param>
    /// <param name="message">A text shown above the form.</param>
    public void ShowUserLogIn(UserAccount? account, Action<UserAccount>? onUserLoggedIn = null, string message = "")
        => Open<LoginAccountController>(
            UIFrameNames.LoginOnline,
            (frame, page) => page.Initialize(this, rooms.Profile, account, CloseThen(frame, onUserLoggedIn), message));

    public void ShowKnownAccountSignIn(Action<UserAccount> onUserSelected)
        => Open<SignInKnownAccountsController>(UIFrameNames.SignInUser, (frame, page) => page.Setup(rooms.Profile.UserAccounts, CloseThen(frame, onUserSelected)));

    /// <summary>Lets the diver create an account. One in the cloud is opened as soon as they have signed in to it.</summary>
    public void ShowCreateAccount(Action<UserAccount> onLocalAccountCreated) => Open<CreateAccountController>(
        UIFrameNames.RegisterUserProfile,
        (frame, page) => page.Initialize(rooms.Profile.UserAccounts, CloseThen<UserAccount>(frame, account =>
        {
            if (account.IsLocalAccount) onLocalAccountCreated(account);
            else ShowUserLogIn(account, Activate, LocalizeHelper.Format("profile/f_registration_success_0", account.Config.Email));
        })));

    public void ShowPasswordRecovery(string email, Action<string> onSuccess)
        => Open<RecoverPasswordController>(UIFrameNames.RecoverPassword, (frame, page) => page.Initialize(email, CloseThen(frame, onSuccess)));

    public void ShowAdvancedOptions()
        => Open<AdvancedOptionsPanel>(UIFrameNames.AdvancedOptions, (_, page) => page.Init(this, rooms.Profile.UserAccounts));

    /// <summary>Opens the page about an account, which need not be the open one.</summary>
    public void ShowAccount(UserAccount account)
    {
        if (account.Config.IsCorruptAccount) Open<UserProfileCorruptView>(UIFrameNames.UserStatusCorrupt, (frame, page) => page.Init(rooms.Profile, account, frame.Close));
        else Open<UserProfileView>(UIFrameNames.UserStatusPreview, (frame, page) => page.Init(this, rooms.Profile, rooms.LocalCache, frame, account));
    }

    /// <param name="onAccountDeleted">Closes the page below, which was about the deleted account.</param>
    public void ShowManageAccountPanel(UserAccount account, bool isPreview, Action onAccountDeleted)
        => Open<ManageUserAccountController>(UIFrameNames.UserStatusManage, (_, page) => page.Init(this, rooms, account, isPreview, onAccountDeleted));

    public void ShowPermissions(UserAccount account)
        => Open<UserProfilePermissionsPanel>(UIFrameNames.UserPermissions, (_, page) => page.Init(account));

    /// <summary>Lets the diver choose a picture for an account. The answer is a PNG, or none when the diver cancels.</summary>
    public Task<byte[]?> ShowImageCapture() => ImageCropperTextureView.Show(frames, PictureSize, PictureSize);

    /// <summary>Closes the page and passes its result on. If the diver has left the page before, the result is ignored.</summary>
    private static Action<T> CloseThen<T>(Frame frame, Action<T>? then) => result =>
    {
        if (!frame.IsOpen()) return;
        frame.Close();
        then?.Invoke(result);
    };

    private Frame? MakeHome() => Make<UserProfileView>(UIFrameNames.UserStatusHome, (frame, page) => page.Init(this, rooms.Profile, rooms.LocalCache, frame));

    private void Open<T>(string name, Action<Frame, T> setUp) where T : class => Make(name, setUp)?.Open();

    private Frame? Make<T>(string name, Action<Frame, T> setUp) where T : class
    {
        if (FrameInstantiator.TryLoad<T>(name, out var frame, out var page, Place)) setUp(frame, page);
        return frame;
    }
}
