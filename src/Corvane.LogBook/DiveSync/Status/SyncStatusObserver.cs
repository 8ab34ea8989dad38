using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>The open account's sync in one word, for whoever doesn't need all of <see cref="SyncStatusContext"/>.</summary>
internal sealed class SyncStatusObserver : IDisposable
{
    private readonly SyncThreadController _flow;
    private readonly ProfileController _profileController;
    private DateTime _knownLastModifiedServerTime;
    private DateTime _knownLastLocalTimeServerTimeAtTimeOfReceived;
    private UserAccount? _currentProfile;
    private int _changeCount;
    private bool _isSyncing;

    public SyncStatusObserver(SyncThreadController flow, ProfileController profileController)
    {
        (_flow, _profileController) = (flow, profileController);
        profileController.SessionChanged += Follow;
        flow.OnSyncFlowStart += Start;
        flow.OnSyncFlowSuccess += Succeed;
        flow.OnSyncFlowError += Fail;
        UserSyncPersistentState.OnSyncChangeCountChange += Count;
        Follow(profileController.Session);
    }

    /// <summary>Comes only when it is another one.</summary>
    public event Action<SyncStatus>? syncStatusChange;

    public enum SyncStatus
    {
        None,
        IsOfflineAccount,
        LoggedInOffline,
        LoggedInOnline,
        Syncing,
        LocalPendingChanges,
        RemotePendingChanges,
    }

    public SyncStatus Status { get; private set; }

    public void Dispose()
    {
        _profileController.SessionChanged -= Follow;
        _flow.OnSyncFlowStart -= Start;
        _flow.OnSyncFlowSuccess -= Succeed;
        _flow.OnSyncFlowError -= Fail;
        UserSyncPersistentState.OnSyncChangeCountChange -= Count;
    }

    public void UpdateLastKnownServerTime(DateTime time)
    {
        (_knownLastModifiedServerTime, _knownLastLocalTimeServerTimeAtTimeOfReceived) = (time, _currentProfile?.SyncLastKnownModifiedDateTimeAssumeUtc ?? DateTime.MinValue);
        CalculateSyncStatus();
    }

    public void CalculateSyncStatus()
    {
        var isOnline = _currentProfile is { IsCloudAccount: true, IsWorkingOnline: true };
        var status = _isSyncing ? SyncStatus.Syncing
            : isOnline && _changeCount > 0 ? SyncStatus.LocalPendingChanges
            : isOnline && _knownLastModifiedServerTime > _knownLastLocalTimeServerTimeAtTimeOfReceived ? SyncStatus.RemotePendingChanges
            : isOnline ? SyncStatus.LoggedInOnline
            : _currentProfile is null ? SyncStatus.None
            : _currentProfile.IsCloudAccount ? SyncStatus.LoggedInOffline
            : SyncStatus.IsOfflineAccount;
        if (status == Status) return;
        Status = status;
        syncStatusChange.Raise(status);
    }

    private void Follow(AccountSession? session)
    {
        (_isSyncing, _currentProfile) = (false, session?.Account);
        _changeCount = _currentProfile is { IsCloudAccount: true } account ? account.Config.SyncChangeCount : 0;
        CalculateSyncStatus();
    }

    private void Start(SyncProcessContext context)
    {
        (_changeCount, _isSyncing) = (0, true);
        CalculateSyncStatus();
    }

    private void Succeed(SyncProcessContext context)
    {
        _isSyncing = false;
        _knownLastModifiedServerTime = _knownLastLocalTimeServerTimeAtTimeOfReceived = context.GetLatestModifiedDateTime();
        CalculateSyncStatus();
    }

    private void Fail(SyncProcessContext context)
    {
        _isSyncing = false;
        CalculateSyncStatus();
    }

    private void Count(UserAccount account, int count)
    {
        if (account != _currentProfile) return;
        _changeCount = count;
        if (count > 0) CalculateSyncStatus();
    }
}
