using Corvane.Dives;
using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>
/// Decides when the open account is synced without being asked: after changes here, after those that another installation tells
/// of, and again after a sync that came to nothing. Lives on the main thread.
/// </summary>
internal sealed partial class AutoSyncWatchDog : IDisposable
{
    private static readonly TimeSpan FirstPause = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan LongestPause = TimeSpan.FromMinutes(10);

    private readonly ProfileController _profileController;
    private readonly SyncController _syncController;
    private readonly SyncThreadController _syncThreadController;
    private readonly ILocalCache _localCache;
    private readonly AppSyncServiceSync _status;
    private readonly AutoAppSync _autoAppSync;
    private readonly AutoSyncTimer _autoSyncTimer;
    private readonly AutoSyncWatchDogOrreryEvents _diveSites;
    private readonly GrowingPause _pause = new(FirstPause, LongestPause);
    private readonly float _syncStartDelayOnLogin;

    /// <summary>The session for which this works: its account is signed in and wants to be online. None otherwise.</summary>
    private AccountSession? _online;

    /// <summary>Ends what was begun for <see cref="_online"/>.</summary>
    private CancellationTokenSource _offline = new();

    /// <summary>Ends the wait for the next try after a sync that came to nothing.</summary>
    private CancellationTokenSource? _retry;

    private bool _lastObservedAutoSyncEnabledValue;
    private int _lastObservedDelayIndex = Settings.AutoSyncLocalChangeDelayIndex;

    /// <param name="syncStartDelayOnLogin">In milliseconds: there is more to do when an account has just signed in.</param>
    public AutoSyncWatchDog(
        ProfileController profileController, SyncController syncController, SyncThreadController syncThreadController, ILocalCache localCache,
        IStatusCloud cloud, AppSyncServiceSync status, float syncStartDelayOnLogin = 3_000)
    {
        (_profileController, _syncController, _syncThreadController, _localCache) = (profileController, syncController, syncThreadController, localCache);
        (_status, _syncStartDelayOnLogin) = (status, syncStartDelayOnLogin);
        _autoSyncTimer = new(AutoSyncTimeElapsedCallback, () => SettingsSelectionDisplayInformation.AutoSyncLocalChangeDelayData.TimeMsFromIndex(Settings.AutoSyncLocalChangeDelayIndex));
        _autoAppSync = new(cloud);
        Subscriber.onData += OnSubscriptionData;
        localCache.Invalidated += OnInvalidatedDiveList;
        profileController.SessionChanged += OnSessionChanged;
        ProfileController.OnProfileSwitch += ProfileControllerOnOnProfileSwitch;
        profileController.OnProfileLoggedInOnline += ProfileLoggedInOnline;
        syncThreadController.OnSyncFlowStart += OnSyncFlowStart;
        syncThreadController.OnSyncFlowSuccess += OnSyncFlowSuccessUpdate;
        syncThreadController.OnSyncFlowError += OnSyncFlowError;
        Settings.SettingsChanged += OnSettingChange;
        _diveSites = new(() => profileController.Session?.Account, TriggerAutoSyncTimer);
        // The account may have been opened before.
        FollowAccount();
    }

    /// <summary>The realtime line, for whoever shows how it is.</summary>
    public IAppSyncSubscriber Subscriber => _autoAppSync.Subscriber;

    public void Dispose()
    {
        _localCache.Invalidated -= OnInvalidatedDiveList;
        _profileController.SessionChanged -= OnSessionChanged;
        ProfileController.OnProfileSwitch -= ProfileControllerOnOnProfileSwitch;
        _profileController.OnProfileLoggedInOnline -= ProfileLoggedInOnline;
        _syncThreadController.OnSyncFlowStart -= OnSyncFlowStart;
        _syncThreadController.OnSyncFlowSuccess -= OnSyncFlowSuccessUpdate;
        _syncThreadController.OnSyncFlowError -= OnSyncFlowError;
        Settings.SettingsChanged -= OnSettingChange;
        _diveSites.Dispose();
        GoOffline();
        _autoAppSync.Dispose();
    }

    /// <summary>Whatever comes within the delay is synced together.</summary>
    public void TriggerAutoSyncTimer()
    {
        if (Settings.IsAutoSyncEnabled) _autoSyncTimer.StartAutoSyncTimer();
    }

    /// <summary>Where the system stops applications that nobody sees, such as on a phone, the line is closed before and opened anew afterwards.</summary>
    public void OnPause(bool isPaused)
    {
        if (OperatingSystem.IsAndroid() || OperatingSystem.IsIOS()) MobilePauseProcessSocketControl(isPaused);
    }

    internal void MobilePauseProcessSocketControl(bool isPaused)
    {
        if (isPaused) GoOffline();
        else FollowAccount();
    }

    private void OnInvalidatedDiveList(object? sender, InvalidateEvent change)
    {
        if (change.Origin == DiveOrigin.Cloud || change.InvalidateAll) return;
        if (_profileController.Session?.Account is not { IsCloudAccount: true } account) return;
        UserSyncPersistentState.IncrementSyncChangeCount(account);
        TriggerAutoSyncTimer();
    }

    private void AutoSyncTimeElapsedCallback() => EventProcessor.instance.QueueEvent(StartSync);

    private void StartSync()
    {
        if (_online is not { Account: var account } || !Settings.IsAutoSyncEnabled) return;
        if (!InternetVerifier.IsInternetAvailable) _ = TryAgain();
        else if (_syncController.IsSyncing(account)) _autoSyncTimer.StartAutoSyncTimer();
        else _profileController.PerformSync(account);
    }

    /// <summary>Starts a sync after a pause, unless another begins before.</summary>
    private async Task TryAgain()
    {
        _retry?.Cancel();
        var retry = _retry = CancellationTokenSource.CreateLinkedTokenSource(_offline.Token);
        try
        {
            await _pause.Wait(retry.Token);
            StartSync();
        }
        catch (OperationCanceledException)
        {
            // A sync has begun, or the account is no longer online.
        }
    }

    private void OnSyncFlowStart(SyncProcessContext context)
    {
        Settings.RestrictScreenDim(context);
        if (context.Session == _online) context.SyncedStatus = _statusRead;
        _autoSyncTimer.Stop();
        _retry?.Cancel();
    }

    private void OnSyncFlowSuccessUpdate(SyncProcessContext context) => context.Telling = Complete(context);

    private async Task Complete(SyncProcessContext context)
    {
        Settings.AllowScreenDim(context);
        // The cloud is back, and so may be the line.
        if (context.FollowsUnfinishedRun) _pauseOfLine.End();
        var isDone = false;
        try
        {
            isDone = await TellOthers(context) && context.UnprocessedIds.Count == 0;
            if (isDone) await UserSyncPersistentState.Complete(context);
        }
        catch (OperationCanceledException)
        {
            // The account has been closed. Its next sync tells them.
        }
        catch (Exception ex) when (ex is IOException or UnauthorizedAccessException)
        {
            isDone = false;
            LogManager.Trace($"The account's file does not learn that its sync is done: {ex.Message}", LogManager.LOGLEVEL.ERROR);
        }

        if (isDone) _pause.Reset();
        else if (context.Session == _online) _ = TryAgain();
    }

    private void OnSyncFlowError(SyncProcessContext context)
    {
        Settings.AllowScreenDim(context);
        if (!context.IsCancelled && context.Session == _online) _ = TryAgain();
    }

    /// <summary>
    /// Writes the status record if there is news for the account's other installations, which then sync too. Without any they
    /// would wake each other for ever. False when it could not be written.
    /// </summary>
    private async Task<bool> TellOthers(SyncProcessContext context)
    {
        var account = context.Session.Account;
        var stored = CountSyncableDives();
        var hasSent = context.SyncV3Result.GetRemoteChanges().Count > 0 || context.SyncV3Result.RemoteChangeReport.LogDataChanged is { Count: > 0 };
        if (!hasSent && !context.FollowsUnfinishedRun && stored <= account.Config.KnownRemoteDiveCount) return true;
        if (await _status.AppSyncGetStatus(account, context.Session.Cancellation) is not { } found) return false;
        var former = found.data?.LastModifiedDateTime?.ToUnixTimeStamp() ?? 0;
        // Raw logs alone leave the known time as it is, and what this run has fetched has the time of its sender. Installations
        // that are asleep now find by another time alone that there is something new: later than any before, it is no other's.
        var known = account.SyncLastKnownModifiedDateTimeAssumeUtc;
        var time = Math.Max((known > context.LastKnownSyncTime ? known : context.SyncedAt).ToUnixTimeStamp(), former + 1);
        var hasSeenAll = former == context.SyncedStatus;
        // Noted before it is written, or the answer would pass for news. A sync that doesn't get that far is repeated anyway.
        if (hasSeenAll) await Task.Run(() => account.Config.LastSyncedStatus = time);
        if (await _status.AppSyncLastTimeUpdate(account, DateTime.UnixEpoch.AddSeconds(time), stored, context.Session.Cancellation) is null) return false;
        account.Config.KnownRemoteDiveCount = stored;
        if (context.Session == _online) _statusRead = time;
        // Another installation may have sent something since this run has listed the cloud, and its notice is gone now.
        if (!hasSeenAll) TriggerAutoSyncTimer();
        return true;
    }

    private int CountSyncableDives() => _localCache.GetDiveLogList(dive => LogDataUtil.IsLogSyncable(dive.DiveLogHeader.Mode)).Count;

    /// <summary>Choices of the diver take effect at once.</summary>
    private void OnSettingChange()
    {
        if (_lastObservedDelayIndex != Settings.AutoSyncLocalChangeDelayIndex)
        {
            _lastObservedDelayIndex = Settings.AutoSyncLocalChangeDelayIndex;
            if (_autoSyncTimer.IsPending) TriggerAutoSyncTimer();
        }

        if (_lastObservedAutoSyncEnabledValue == Settings.IsAutoSyncEnabled) return;
        _lastObservedAutoSyncEnabledValue = Settings.IsAutoSyncEnabled;
        if (_lastObservedAutoSyncEnabledValue)
        {
            CheckUnlessSoon();
            return;
        }

        _autoSyncTimer.Stop();
        _retry?.Cancel();
    }
}
