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
    private BannerService? _banner;
    private UserAccount? _lastOpen;

    /// <summary>Told of once: the diver may close the panel and go on.</summary>
    private UserAccount? _damaged;

    public UserAccountMainController(ProfileController profileController, UserPanels panels)
    {
        (_profileController, _panels) = (profileController, panels);
        profileController.OnNoAccountOpen += panels.OpenLandingPanel;
        profileController.SessionChanged += FollowAccount;
        profileController.OnLoginOnlineFail += OpenUserOnExpiredCredentials;
        profileController.OnSignInExpired += InviteToSignIn;
        ProfileController.OnProfileSwitch += ShowDamage;
    }

    public void Dispose()
    {
        _profileController.OnNoAccountOpen -= _panels.OpenLandingPanel;
        _profileController.SessionChanged -= FollowAccount;
        _profileController.OnLoginOnlineFail -= OpenUserOnExpiredCredentials;
        _profileController.OnSignInExpired -= InviteToSignIn;
        ProfileController.OnProfileSwitch -= ShowDamage;
    }

    /// <summary>Shows how the open account's sync stands. A failure that nobody waits for interrupts nobody.</summary>
    public void Follow(SyncStatus sync, HeaderMenu header, BannerService banner)
    {
        (_panels.Sync, _banner) = (sync, banner);
        header.AddAtEnd(new SyncStatusIcon(sync, _panels.OpenUserProfilePanel));
        sync.FailedUnasked += () =>
        {
            // Not when it failed because the sign-in has expired.
            if (sync.Context.InErrorState) banner.Show(SyncFailed, () => _ = sync.ShowWhyFailed(), durationSeconds: 0);
        };
        sync.OnSyncStatus += status =>
        {
            if (!status.InErrorState) banner.Hide(SyncFailed);
            if (_profileController.Session is { Account.Config: var config } && !UserAccountFunctions.IsLoginUpdateNeeded(config)) banner.Hide(SignInExpired);
        };
    }

    /// <summary>The diver may be typing, and would go on in the field for the password if that came by itself.</summary>
    private void InviteToSignIn() => _banner?.Show(SignInExpired, _panels.OpenUserProfilePanel, durationSeconds: 0);

    /// <summary>Pages that are open belong to the former account. One that is only opened again keeps them.</summary>
    private void FollowAccount(AccountSession? session)
    {
        if (session is null)
        {
            _banner?.Hide(SyncFailed);
            _banner?.Hide(SignInExpired);
            return;
        }

        _panels.CloseLandingPanel();
        if (_lastOpen is not null && _lastOpen != session.Account) _panels.CloseStack();
        _lastOpen = session.Account;
    }

    private void ShowDamage(object? sender, ProfileSwitchEvent change)
    {
        var account = change.NewProfileModel;
        if (!UserAccountFunctions.DoesCorruptFileExists(account))
        {
            _damaged = null;
            return;
        }

        if (_damaged == account || _profileController.Session?.Account != account) return;
        _damaged = account;
        _panels.OpenUserProfilePanel();
    }

    /// <summary>Without a network the diver goes on offline, and is not asked.</summary>
    private void OpenUserOnExpiredCredentials(UserAccount account, LoginResponse response)
    {
        if (response.IsLost) return;
        if (_profileController.Session?.Account == account && UserAccountFunctions.IsLoginUpdateNeeded(account.Config)) _panels.OpenUserProfilePanel();
    }
}
