using Avalonia;
using Avalonia.Controls;
using Corvane.App.Widgets;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.DiveSync;
using Corvane.LogBook.Store;

namespace Corvane.App.Accounts;

/// <summary>The page about an account: either about the open one, whichever that is, or a preview of any account.</summary>
public sealed partial class UserProfileView : UserControl
{
    private UserPanels? _panels;
    private ProfileController? _profileController;
    private ILocalCache? _localCache;
    private Frame? _frame;
    private UserAccount? _preview;

    /// <summary>The sync of the open account. None in a preview, and without a cloud.</summary>
    private SyncStatus? _sync;

    /// <summary>The account is going online or offline, as the diver has chosen.</summary>
    private bool _isChoosing;

    /// <summary>
    /// The sign-in has been opened. It doesn't open by itself a second time, or the diver could not come back to this page.
    /// </summary>
    private bool _hasAskedToSignIn;

    public UserProfileView() => InitializeComponent();

    private UserAccount? Account => _preview ?? _profileController?.Session?.Account;

    /// <param name="preview">The account to preview. None for the page of the open account.</param>
    public void Init(UserPanels panels, ProfileController profileController, ILocalCache localCache, Frame frame, UserAccount? preview = null)
    {
        (_panels, _profileController, _localCache, _frame, _preview) = (panels, profileController, localCache, frame, preview);
        CorruptText.Tweet("profile/log_book_damaged", showAlertIcon: true);
        frame.OnShow += UpdateStateMode;
        frame.OnOpened += GoToLogInAsNeeded;
        Activate.Click += (_, _) => panels.Activate(Account!);
        Manage.Click += (_, _) => panels.ShowManageAccountPanel(Account!, preview is not null, frame.Close);
        SignIn.Click += (_, _) => Do(() => Choose(Account!.Config.AutoSync ? AccountStatus.CloudOnline : AccountStatus.CloudOnlineAutoSyncOff));
        SignOut.Click += (_, _) => Do(() => UserAccountFunctions.SignOutUser(profileController));
        Repair.Click += (_, _) => Do(() => UserAccountFunctions.RepairDatabase(profileController, Account!));
        ContactSupport.Click += (_, _) => UserAccountFunctions.ContactSupport(Account!);
        Status.Chosen += status => Do(() => Choose(status));
        Sync.Click += (_, _) => _sync!.SyncNow();
        WhyNotSynced.Click += (_, _) => _ = _sync!.ShowWhyFailed();
        ProfileController.OnProfileSwitch += FollowSwitch;
        InternetVerifier.OnAvailabilityChange += FollowNetwork;
        localCache.Invalidated += FollowDives;
        if (preview is null && panels.Sync is { } sync) Follow(sync);
    }

    /// <summary>Shows the state of the sync. The page may have been opened before there was a sync.</summary>
    public void Follow(SyncStatus sync)
    {
        _sync = sync;
        sync.OnSyncStatus += FollowSync;
        sync.OnProgress += ShowProgress;
        sync.LineChanged += UpdateStateMode;
        UpdateStateMode();
    }

    protected override void OnDetachedFromVisualTree(VisualTreeAttachmentEventArgs e)
    {
        base.OnDetachedFromVisualTree(e);
        ProfileController.OnProfileSwitch -= FollowSwitch;
        InternetVerifier.OnAvailabilityChange -= FollowNetwork;
        if (_localCache is not null) _localCache.Invalidated -= FollowDives;
        if (_sync is null) return;
        _sync.OnSyncStatus -= FollowSync;
        _sync.OnProgress -= ShowProgress;
        _sync.LineChanged -= UpdateStateMode;
    }

    private void FollowSwitch(object? sender, ProfileSwitchEvent change) => Follow();

    private void FollowNetwork(bool isThere) => Follow();

    /// <summary>
    /// Opens the sign-in only if the diver is on this page. One who is writing in the log book is invited by a button and a banner.
    /// </summary>
    private void Follow()
    {
        UpdateStateMode();
        if (IsKeyboardFocusWithin) GoToLogInAsNeeded();
    }

    private void FollowSync(SyncStatusContext status) => UpdateStateMode();

    private void ShowProgress(ProgressEvent progress) => SyncProgress.SetProgress(
        progress.denominator > 0 ? progress.numerator / progress.denominator : 0, SyncDisplayInformation.InterpretProgressTextToFlavourText(progress));

    private void FollowDives(object? sender, InvalidateEvent change)
    {
        if (Account is not { } account || !_frame!.IsVisible()) return;
        if (change.InvalidateAll || change.NewIds.Count > 0 || change.Ids.Any(id => _localCache!.GetDiveLog(id) is null)) _ = CountDives(account);
    }

    /// <summary>Opens the sign-in if the account needs it. This happens only once, later the diver has to ask for it.</summary>
    private void GoToLogInAsNeeded()
    {
        if (!SignIn.IsVisible || _hasAskedToSignIn || !_frame!.IsVisible() || !InternetVerifier.IsInternetAvailable) return;
        _hasAskedToSignIn = true;
        _panels!.ShowUserLogIn(Account, message: "profile/login_panel_session_expired");
    }

    private void UpdateStateMode()
    {
        // No account is open while accounts are being switched. A hidden page is brought up to date when it is shown.
        if (Account is not { } account || !_frame!.IsVisible()) return;
        NameStatus.SetUserProfile(account);
        var state = AccountPanelState.Of(account, _profileController!.Session?.Account == account, _preview is not null);
        CorruptText.IsVisible = state.IsDamaged || state.CanRepair;
        Activate.IsVisible = state.CanActivate;
        SignIn.IsVisible = state.CanSignIn;
        SignOut.IsVisible = state.CanSignOut;
        Repair.IsVisible = state.CanRepair;
        ContactSupport.IsVisible = state.CanContactSupport;
        Manage.IsVisible = state.CanManage;
        StatusRow.IsVisible = state.CanChooseStatus;
        Status.SetStatus(account.GetStatus());
        TotalOnlineDives.Value = !state.ShowsCloud ? "" : account.Config.KnownRemoteDiveCount is > 0 and var count ? $"{count}" : LocalizeHelper.Get("dive_details/not_available");
        LastSyncTime.Value = !state.ShowsCloud ? "" : DescribeLastSync(account);
        ShowSync(account, state);
        _ = CountDives(account);
    }

    private void ShowSync(UserAccount account, AccountPanelState state)
    {
        var isSyncing = _profileController!.IsAccountSyncing(account);
        SyncState.Value = _sync is null || !state.ShowsCloud ? "" : LocalizeHelper.Get(_sync.Context.Label);
        LineState.Value = _sync is null || !state.CanSync ? "" : LocalizeHelper.Get(_sync.LineLabel);
        Sync.IsVisible = _sync is not null && state.CanSync;
        Sync.IsEnabled = !isSyncing && !_isChoosing;
        WhyNotSynced.IsVisible = _sync is { Context.InErrorState: true } && state.ShowsCloud && !isSyncing;
        SignOut.IsEnabled = !isSyncing;
        if (isSyncing && !SyncProgress.IsVisible) SyncProgress.SetProgress(0, "dc_bt/initializing_sync_string");
        SyncProgress.IsVisible = _sync is not null && isSyncing;
    }

    private static string DescribeLastSync(UserAccount account) => account.LastSynced is { } time ? UnitFormatter.ToRelativeFriendlyTime(time) : LocalizeHelper.Get("sync/never_synced_text");

    /// <summary>Counts on another thread: the log book may be a large file, or one that another program holds.</summary>
    private async Task CountDives(UserAccount account)
    {
        var dives = await Task.Run(() => UserAccountFunctions.DescribeLocalDives(account));
        if (Account == account) TotalLocalDiveLogs.Value = dives;
    }

    private async Task Choose(AccountStatus status)
    {
        var account = Account!;
        (_hasAskedToSignIn, _isChoosing) = (true, true);
        try
        {
            if (!await _profileController!.ChooseStatus(account, status) && Account == account) _panels!.ShowUserLogIn(account);
        }
        finally
        {
            _isChoosing = false;
        }
    }

    private void Do(Func<Task> work) => _ = ApplicationDialogues.Guard(async () =>
    {
        await work();
        UpdateStateMode();
    });
}
