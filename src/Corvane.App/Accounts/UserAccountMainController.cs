using Corvane.App.Shell;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;

namespace Corvane.App.Accounts;

/// <summary>Opens what the diver has to see when an account is opened, closed or found damaged, or needs a sign-in.</summary>
public sealed class UserAccountMainController : IDisposable
{
    private const string SyncFailed = "sync/could_not_sync";
    private const string SignInExpired = "sync/sign_in_expired";

    private readonly ProfileController _profileController;
    private readonly UserPanels _panels;
    private readonly BannerService _banner;
    private UserAccount? _lastOpen;

    /// <summary>Told of once: the diver may close the panel and go on.</summary>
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

    /// <summary>Shows how the open account's sync stands. A failure that nobody waits for interrupts nobody.</summary>
    public void Follow(SyncStatus sync, HeaderMenu header)
    {
        _panels.Sync = sync;
        header.AddAtEnd(new SyncStatusIcon(sync, _panels.OpenUserProfilePanel));
        sync.FailedUnasked += () =>
        {
            // Not when it failed because the sign-in has expired.
            if (sync.Context.InErrorState) _banner.Show(SyncFailed, () => _ = sync.ShowWhyFailed(), durationSeconds: 0);
        };
        sync.OnSyncStatus += status =>
        {
            if (!status.InErrorState) _banner.Hide(SyncFailed);
        };
    }

    /// <summary>The diver may be typing, and would go on in the field for the password if that came by itself.</summary>
    private void InviteToSignIn() => _banner.Show(SignInExpired, _panels.OpenSignIn, durationSeconds: 0);

    /// <summary>Without a network the diver goes on offline, and is not asked.</summary>
    private void InviteToSignIn(UserAccount account, LoginResponse response)
    {
        if (!response.IsLost && _profileController.Session?.Account == account && UserAccountFunctions.IsLoginUpdateNeeded(account.Config)) InviteToSignIn();
    }

    /// <summary>Pages that are open belong to the former account. One that is only opened again keeps them.</summary>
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
