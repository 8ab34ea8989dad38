using Corvane.App.Shell;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;

namespace Corvane.App.Accounts;

/// <summary>Opens the right page, or shows a banner, when an account is opened, closed or found damaged, or needs a sign-in.</summary>
public sealed class UserAccountMainController : IDisposable
{
    private const string SyncFailed = "sync/could_not_sync";
    private const string SignInExpired = "sync/sign_in_expired";

    private readonly ProfileController _profileController;
    private readonly UserPanels _panels;
    private readonly BannerService _banner;
    private UserAccount? _lastOpen;

    /// <summary>The account whose damage has been shown. That happens only once, so that the diver can close the page and go on.</summary>
    private UserAccount? _damaged;

    public UserAccountMainController(ProfileController profileController, UserPanels panels, BannerService banner)
    {
        (_profileController, _panels, _banner) = (profileController, panels, banner);
        profileController.OnNoAccountOpen += panels.OpenLandingPanel;
        profileController.SessionChanged += FollowAccount;
        profileController.OnLoginOnlineFail += InviteToSignIn;
        profileController.OnSignInExpired += InviteToSignIn;
        ProfileController.OnProfileSwitch += FollowStatus;
    }

    public void Dispose()
    {
        _profileController.OnNoAccountOpen -= _panels.OpenLandingPanel;
        _profileController.SessionChanged -= FollowAccount;
        _profileController.OnLoginOnlineFail -= InviteToSignIn;
        _profileController.OnSignInExpired -= InviteToSignIn;
        ProfileController.OnProfileSwitch -= FollowStatus;
    }

    /// <summary>
    /// Shows the state of the sync in the header. When a sync fails that the diver hadn't asked for, only a banner tells of it.
    /// </summary>
    public void Follow(SyncStatus sync, HeaderMenu header)
    {
        _panels.Sync = sync;
        header.AddAtEnd(new SyncStatusIcon(sync, _panels.OpenUserProfilePanel));
        sync.FailedUnasked += () =>
        {
            // An expired sign-in doesn't count as an error: it has a banner of its own.
            if (sync.Context.InErrorState) _banner.Show(SyncFailed, () => _ = sync.ShowWhyFailed(), durationSeconds: 0);
        };
        sync.OnSyncStatus += status =>
        {
            if (!status.InErrorState) _banner.Hide(SyncFailed);
        };
    }

    /// <summary>Shows a banner. If the page opened by itself, a diver who is typing would go on in its field for the password.</summary>
    private void InviteToSignIn() => _banner.Show(SignInExpired, _panels.OpenSignIn, durationSeconds: 0);

    /// <summary>Invites to sign in after the server has refused. Without a network the diver just goes on offline.</summary>
    private void InviteToSignIn(UserAccount account, LoginResponse response)
    {
        if (!response.IsLost && _profileController.Session?.Account == account && UserAccountFunctions.IsLoginUpdateNeeded(account.Config)) InviteToSignIn();
    }

    /// <summary>Closes the pages of the former account. If the same account is only opened again, they stay.</summary>
    private void FollowAccount(AccountSession? session)
    {
        if (session is null)
        {
            _banner.Hide(SyncFailed);
            _banner.Hide(SignInExpired);
            return;
        }

        _panels.CloseLandingPanel();
        if (_lastOpen is not null && _lastOpen != session.Account) _panels.CloseStack();
        _lastOpen = session.Account;
    }

    private void FollowStatus(object? sender, ProfileSwitchEvent change)
    {
        if (_profileController.Session is { Account.Config: var config } && !UserAccountFunctions.IsLoginUpdateNeeded(config)) _banner.Hide(SignInExpired);
        ShowDamage(change.NewProfileModel);
    }

    private void ShowDamage(UserAccount account)
    {
        if (!UserAccountFunctions.DoesCorruptFileExists(account))
        {
            _damaged = null;
            return;
        }

        if (_damaged == account || _profileController.Session?.Account != account) return;
        _damaged = account;
        _panels.OpenUserProfilePanel();
    }
}
