using System.Net.WebSockets;
using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>Knows how the open account's sync stands, and tells whenever that changes. Lives on the main thread, and so do its events.</summary>
public sealed class SyncStatus : IDisposable
{
    private readonly SyncThreadController _flow;
    private readonly IAppSyncSubscriber _realtime;
    private readonly AppSyncServiceSync _records;
    private readonly ProfileController _profileController;

    private UserAccount? _account;

    /// <summary>What the cloud holds, and what this installation knew when it heard of that.</summary>
    private (DateTime Cloud, DateTime Here) _latestChange;

    private bool _isFailureTold;
    private SyncFailure? _failure;
    private Task _alert = Task.CompletedTask;

    internal SyncStatus(SyncThreadController flow, IAppSyncSubscriber realtime, AppSyncServiceSync records, ProfileController profileController)
    {
        (_flow, _realtime, _records, _profileController) = (flow, realtime, records, profileController);
        profileController.SessionChanged += OnSessionChanged;
        ProfileController.OnProfileSwitch += ProfileControllerOnOnProfileSwitch;
        InternetVerifier.OnAvailabilityChange += OnAvailabilityChange;
        flow.OnSyncFlowStart += SyncFlowStart;
        flow.OnSyncFlowSuccess += SyncFlowSuccess;
        flow.OnSyncFlowError += SyncFlowError;
        flow.OnCloudAndDataServiceProgress += Report;
        UserSyncPersistentState.OnSyncChangeCountChange += SyncChangeCountChange;
        records.onUserStatusUpdate += OnUserStatusUpdate;
        realtime.onData += OnSubscriptionData;
        realtime.onWebSocketStateChange += OnWebSocketStateChange;
        FollowAccount();
    }

    public event Action<SyncStatusContext>? OnSyncStatus;

    /// <summary>How far the running sync is.</summary>
    public event Action<ProgressEvent>? OnProgress;

    /// <summary>See <see cref="LineLabel"/>.</summary>
    public event Action? LineChanged;

    /// <summary>A sync that nobody has asked for has failed. Comes once until one succeeds.</summary>
    public event Action? FailedUnasked;

    public SyncStatusContext Context { get; private set; } = new(SyncOnlineStatus.None, SyncStatusState.None, InErrorState: false);

    /// <summary>Whether changes on the account's other installations are heard at once. A term.</summary>
    public string LineLabel => _realtime.SocketState switch
    {
        WebSocketState.Open => "common/ok",
        WebSocketState.Connecting => "dc_bt/connecting",
        WebSocketState.CloseSent or WebSocketState.CloseReceived => "common/closing",
        _ => "common/closed",
    };

    /// <summary>When the open account was synced last, or when and how that failed.</summary>
    public string Description => _account is not { IsCloudAccount: true } account ? ""
        : _failure is { } failure ? ProfileUiHelper.FormatSyncFailedString(account.LastSynced ?? DateTime.MinValue, failure.Code)
        : ProfileUiHelper.FormattedSettingsUserVisibleLastTimeSynced(account);

    private bool IsSyncing => _account is not null && _profileController.IsAccountSyncing(_account);

    /// <summary>Syncs the open account because the diver says so.</summary>
    public void SyncNow() => _ = _profileController.SyncNow();

    /// <summary>Says why the last sync failed, in one alert.</summary>
    public async Task ShowWhyFailed()
    {
        if (_failure is not { } failure || !_alert.IsCompleted) return;
        await (_alert = SyncDialogues.ShowSyncError(failure));
    }

    public void Dispose()
    {
        _profileController.SessionChanged -= OnSessionChanged;
        ProfileController.OnProfileSwitch -= ProfileControllerOnOnProfileSwitch;
        InternetVerifier.OnAvailabilityChange -= OnAvailabilityChange;
        _flow.OnSyncFlowStart -= SyncFlowStart;
        _flow.OnSyncFlowSuccess -= SyncFlowSuccess;
        _flow.OnSyncFlowError -= SyncFlowError;
        _flow.OnCloudAndDataServiceProgress -= Report;
        UserSyncPersistentState.OnSyncChangeCountChange -= SyncChangeCountChange;
        _records.onUserStatusUpdate -= OnUserStatusUpdate;
        _realtime.onData -= OnSubscriptionData;
        _realtime.onWebSocketStateChange -= OnWebSocketStateChange;
    }

    private void OnSessionChanged(AccountSession? session) => FollowAccount();

    private void ProfileControllerOnOnProfileSwitch(object? sender, ProfileSwitchEvent change) => FollowAccount();

    private void OnAvailabilityChange(bool isThere) => FollowAccount();

    /// <summary>Forgets what was known of the last account when another one is open.</summary>
    private void FollowAccount()
    {
        var account = _profileController.Session?.Account;
        if (account != _account)
        {
            (_account, _latestChange) = (account, default);
            ExitErrorState();
        }

        CalculateSyncStatus();
    }

    private void ExitErrorState() => (_failure, _isFailureTold) = (null, false);

    private void SyncFlowStart(SyncProcessContext context)
    {
        if (!IsShown(context)) return;
        // The run fetches it. Of what is heard from now on it may not see all.
        _latestChange = default;
        CalculateSyncStatus();
    }

    private void SyncFlowSuccess(SyncProcessContext context)
    {
        if (!IsShown(context)) return;
        ExitErrorState();
        CalculateSyncStatus();
    }

    private void SyncFlowError(SyncProcessContext context)
    {
        if (!IsShown(context)) return;
        if (context.IsCancelled)
        {
            // Of an account that is being closed nobody needs to hear what it still had to sync.
            if (!context.Session.Cancellation.IsCancellationRequested) CalculateSyncStatus();
            return;
        }

        _failure = SyncFailure.Of(context.SyncV3Result);
        CalculateSyncStatus(hasFailed: true);
        if (context.IsAskedFor) _ = ShowWhyFailed();
        else if (!_isFailureTold) FailedUnasked.Raise();
        _isFailureTold = true;
    }

    private bool IsShown(SyncProcessContext context) => context.Session.Account == _account;

    private void Report(ProgressEvent progress)
    {
        if (IsSyncing) OnProgress.Raise(progress);
    }

    private void SyncChangeCountChange(UserAccount account, int count)
    {
        if (account == _account) CalculateSyncStatus();
    }

    /// <summary>Ignores answers about other accounts, for example one that was closed meanwhile.</summary>
    private void OnUserStatusUpdate(ResponseDto<UserStatusModel> answer) => EventProcessor.instance.QueueEvent(() =>
    {
        if (_account is null || answer.data is not { } status || status.id != _account.Config.IdentityId) return;
        NoteChange(status.LastModifiedDateTime ?? DateTime.MinValue);
        CalculateSyncStatus();
    });

    private void OnSubscriptionData(string json) => EventProcessor.instance.QueueEvent(() =>
    {
        if (_account is null || AutoAppSync.SubscriptionValueJsonExtractor.LastModifiedTime(json) is not { } time) return;
        NoteChange(time);
        CalculateSyncStatus();
    });

    private void NoteChange(DateTime time) => _latestChange = (time, _account!.SyncLastKnownModifiedDateTimeAssumeUtc);

    private void OnWebSocketStateChange(WebSocketState state) => EventProcessor.instance.QueueEvent(() => LineChanged.Raise());

    private void CalculateSyncStatus(bool hasFailed = false)
    {
        if (_account is null) return;
        var online = _account.GetStatus() switch
        {
            AccountStatus.LocalAccount => SyncOnlineStatus.OfflineAccount,
            AccountStatus.CloudOnline or AccountStatus.CloudOnlineAutoSyncOff => SyncOnlineStatus.LoggedInOnline,
            _ => SyncOnlineStatus.LoggedInOffline,
        };
        var isOnline = online == SyncOnlineStatus.LoggedInOnline;
        var state = hasFailed ? SyncStatusState.Error
            : IsSyncing ? SyncStatusState.Syncing
            : isOnline && _account.Config.SyncChangeCount > 0 ? SyncStatusState.LocalPendingChanges
            : isOnline && _latestChange.Cloud > _latestChange.Here && !_account.HasSynced(_latestChange.Cloud) ? SyncStatusState.RemotePendingChanges
            : SyncStatusState.None;
        Context = new(online, state, isOnline && _failure is not null);
        OnSyncStatus.Raise(Context);
    }
}
