using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

// Signing in and out, and what the account's other installations tell.
internal sealed partial class AutoSyncWatchDog
{
    private static readonly TimeSpan BetweenLooks = TimeSpan.FromMilliseconds(25);
    private static readonly TimeSpan BeforeLine = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan FirstPauseOfLine = TimeSpan.FromSeconds(5);
    private static readonly TimeSpan LongestPauseOfLine = TimeSpan.FromMinutes(5);

    /// <summary>The account has just come online, and it will soon be seen whether there is anything to sync.</summary>
    private bool _willCheck;

    /// <summary>The time in the account's status record when it was last read, in Unix seconds.</summary>
    private uint _statusRead;

    /// <summary>How long to wait before the line is opened again.</summary>
    private GrowingPause _pauseOfLine = new(FirstPauseOfLine, LongestPauseOfLine);

    /// <summary>Ends when the line of the last session is closed.</summary>
    private Task _listening = Task.CompletedTask;

    /// <summary>Reads the open account's status record. None when it could not be read.</summary>
    public async Task<ResponseDto<UserStatusModel>?> GetAppSyncStatus()
    {
        if (_online is not { Account: var account, Cancellation: var end }) return null;
        try
        {
            var answer = await _status.AppSyncGetStatus(account, end);
            if (_online?.Account == account && answer?.data?.LastModifiedDateTime is { } time) _statusRead = time.ToUnixTimeStamp();
            var count = answer?.data?.StoredOnlineDiveLogs ?? 0;
            // A record that is known still counts the dives that this installation has since deleted from the cloud.
            if (answer is not null && IsNews(answer.data, account) && account.Config.KnownRemoteDiveCount != count) account.Config.KnownRemoteDiveCount = count;
            return answer;
        }
        catch (Exception ex) when (ex is OperationCanceledException or IOException or UnauthorizedAccessException)
        {
            // The account has been closed, or its file takes nothing at the moment.
            return null;
        }
    }

    private void OnSessionChanged(AccountSession? session) => FollowAccount();

    /// <summary>Most of these tell of something else than a switch.</summary>
    private void ProfileControllerOnOnProfileSwitch(object? sender, ProfileSwitchEvent change)
    {
        FollowAccount();
        OnSettingChange();
    }

    private void ProfileLoggedInOnline(UserAccount account)
    {
        _lastObservedAutoSyncEnabledValue = Settings.IsAutoSyncEnabled;
        FollowAccount();
        CheckUnlessSoon();
    }

    private void FollowAccount()
    {
        var session = _profileController.Session is { Account.IsCloudLoggedInAndValid: true } open ? open : null;
        if (session == _online) return;
        GoOffline();
        if (session is null) return;
        _offline = CancellationTokenSource.CreateLinkedTokenSource(session.Cancellation);
        (_online, _autoSyncTimer.Enabled, _willCheck) = (session, true, true);
        _listening = Listen(session.Account, _listening, _offline.Token);
    }

    private void GoOffline()
    {
        if (_online is { Account: var account } && _syncController.GetUserContext(account.Config.AccountName) is { } run) _syncController.Stop(run);
        (_online, _autoSyncTimer.Enabled, _willCheck, _statusRead) = (null, false, false, 0);
        _autoSyncTimer.Stop();
        _offline.Cancel();
        _pause.Reset();
    }

    /// <summary>Keeps the line open on which the other installations are heard. After each time without one it asks what was missed.</summary>
    private async Task Listen(UserAccount account, Task former, CancellationToken offline)
    {
        var pause = _pauseOfLine = new(FirstPauseOfLine, LongestPauseOfLine);
        try
        {
            while (_localCache.IsLoading) await MachinePorts.MainLoop.Delay(BetweenLooks, offline);
            if (IsSyncOwed(account)) StartAfterSignIn();
            await MachinePorts.MainLoop.Delay(BeforeLine, offline);
            await former;
            for (var isFirst = true; ; isFirst = false)
            {
                var end = await Connect();
                if (isFirst || end is not null) await LoggedInAutoSyncStartAndDoCheck();
                // Some networks let through all but this line. One that lets nothing through is no reason to sync.
                else if (!_syncController.IsSyncing(account) && (await GetAppSyncStatus())?.data is { } status && IsNews(status, account)) StartAfterSignIn();
                var opened = MachinePorts.Clock.GetUtcNow();
                if (end is not null) await end;
                // One that breaks again and again is no better than none.
                if (MachinePorts.Clock.GetUtcNow() - opened > LongestPauseOfLine) pause.Reset();
                await pause.Wait(offline);
            }
        }
        catch (OperationCanceledException)
        {
            // The account is no longer online.
        }

        async Task<Task?> Connect()
        {
            try
            {
                return await _autoAppSync.Listen(account, offline);
            }
            catch (IOException ex)
            {
                LogManager.Trace($"Other installations are not heard: {ex.Message}", LogManager.LOGLEVEL.DEBUG);
                return null;
            }
        }
    }

    private void OnSubscriptionData(string json) => EventProcessor.instance.QueueEvent(() =>
    {
        if (_online is not { Account: var account }) return;
        // Who copies the folder of this installation to another machine has its id there, too. What that one writes has another time.
        var time = AutoAppSync.SubscriptionValueJsonExtractor.LastModifiedTime(json);
        if (AutoAppSync.SubscriptionValueJsonExtractor.DeviceId(json) == account.DeviceId && (time is null || account.HasSynced(time))) return;
        TriggerAutoSyncTimer();
        // How many dives the cloud has now need not be told again.
        _ = GetAppSyncStatus();
    });

    private void CheckUnlessSoon()
    {
        if (!_willCheck) _ = LoggedInAutoSyncStartAndDoCheck();
    }

    /// <summary>Syncs unless there is certainly nothing to do: nothing has changed here, and the cloud is as this installation knows it.</summary>
    private async Task LoggedInAutoSyncStartAndDoCheck()
    {
        if (_online is not { Account: var account } session) return;
        _willCheck = false;
        var isOwed = IsSyncOwed(account);
        if (isOwed) StartAfterSignIn();
        var status = (await GetAppSyncStatus())?.data;
        if (isOwed || session != _online) return;
        // The diver may have put a backup in the log book's place, which lacks what was synced since.
        if (status?.StoredOnlineDiveLogs > CountSyncableDives()) account.ForgetLastSync();
        if (IsNews(status, account)) StartAfterSignIn();
    }

    /// <summary>The cloud isn't as this installation knows it.</summary>
    private static bool IsNews(UserStatusModel? status, UserAccount account) => !account.HasSynced(status?.LastModifiedDateTime);

    private bool IsSyncOwed(UserAccount account)
        => account.Config.SyncChangeCount > 0 || (account.Config.UnfinishedSyncs > 0 && !_syncController.IsSyncing(account));

    private void StartAfterSignIn()
    {
        if (Settings.IsAutoSyncEnabled) _autoSyncTimer.StartAutoSyncTimer(_syncStartDelayOnLogin);
    }
}
