using Corvane.LogBook.Accounts;
using Corvane.LogBook.Store;

namespace Corvane.LogBook.DiveSync;

/// <summary>Has at most one sync of an account run at a time. Lives on the main thread.</summary>
internal sealed class SyncController(SyncThreadController syncThreadController, ILocalCache localCache, ISyncDataService dataService, ISyncCloud cloud) : IAccountSync
{
    private readonly List<SyncProcessContext> _active = [];

    public int ActiveSyncContextCount => _active.Count;

    bool IAccountSync.Start(AccountSession session, Task logBookIsReady) => Sync(session, logBookIsReady) is not null;

    public async Task<bool> SyncNow(AccountSession session, Task logBookIsReady)
    {
        var context = GetUserContext(session.Account.Config.AccountName) ?? Sync(session, logBookIsReady)!;
        context.IsAskedFor = true;
        var isSuccess = await context.End.Task;
        // The account may be closed next.
        await context.Telling;
        return isSuccess;
    }

    public bool IsSyncing(UserAccount account) => GetUserContext(account.Config.AccountName) is not null;

    /// <summary>The run of this account, if there is one.</summary>
    public SyncProcessContext? GetUserContext(string userName) => _active.Find(context => context.UserName == userName);

    /// <summary>Answers the run that has begun; none when the account has one already.</summary>
    /// <param name="logBookIsReady">See <see cref="IAccountSync.Start"/>.</param>
    public SyncProcessContext? Sync(AccountSession session, Task logBookIsReady)
    {
        if (IsSyncing(session.Account))
        {
            LogManager.Trace($"SyncController.Sync: There is already an active process for {session.Account.Config.AccountName}", LogManager.LOGLEVEL.ERROR);
            return null;
        }

        var context = MakeContext(session);
        _active.Add(context);
        _ = syncThreadController.Start(context, logBookIsReady, () => _active.Remove(context));
        return context;
    }

    /// <summary>Cancels a run. It stays the account's only one until it has ended.</summary>
    public void Stop(SyncProcessContext context) => syncThreadController.Stop(context);

    /// <summary>Tells everybody of a run that has failed and never was.</summary>
    public void SimulateError(AccountSession session)
    {
        var context = MakeContext(session);
        context.SyncV3Result = new() { StatusCode = SyncV3Result.STATUS_ERROR_UNIDENTIFIED_NO_REPORTED_ERROR, SyncFailReason = new(999, "Simulated Error") };
        syncThreadController.TellOfError(context);
    }

    private SyncProcessContext MakeContext(AccountSession session) => new(session, localCache, dataService, cloud.DivesOf(session), cloud.RawLogsOf(session))
    {
        SyncedAt = RemoteDateTime.UtcNow.RemoveMs(),
        LastKnownSyncTime = session.Account.SyncLastKnownModifiedDateTimeAssumeUtc,
    };
}
