using Corvane.LogBook.Accounts;

namespace Corvane.LogBook.DiveSync;

/// <summary>What an account's file knows of its syncs. A run's part goes to the account of the run, whichever is open by then.</summary>
internal static class UserSyncPersistentState
{
    /// <summary>How many changes of the account wait for a sync. Comes on the main thread.</summary>
    public static event Action<UserAccount, int>? OnSyncChangeCountChange;

    public static void SetSyncChangeCount(UserAccount account, int count)
    {
        account.Config.SyncChangeCount = count;
        TellSyncChangeCount(account);
    }

    /// <summary>One more change of a cloud account.</summary>
    public static void IncrementSyncChangeCount(UserAccount account)
    {
        if (!account.IsCloudAccount) return;
        account.Config.Change(config => config.SyncChangeCount++);
        TellSyncChangeCount(account);
    }

    /// <summary>Notes the run before it does anything, so that it is known to be unfinished if it is killed. It takes the count of changes with it.</summary>
    public static async Task Begin(SyncProcessContext context)
    {
        var account = context.Session.Account;
        await Task.Run(() => account.Config.Change(config =>
        {
            (context.ChangeCount, config.SyncChangeCount) = (config.SyncChangeCount, 0);
            context.Attempt = ++config.UnfinishedSyncs;
            config.SyncState = (int)SyncThreadState.Syncing;
        }));
        TellSyncChangeCount(account);
    }

    public static async Task End(SyncProcessContext context)
    {
        var account = context.Session.Account;
        var isSuccess = context.SyncV3Result.StatusCode == SyncV3Result.STATUS_SUCCESS;
        var givenBack = isSuccess ? 0 : context.ChangeCount;
        await Task.Run(() => account.Config.Change(config =>
        {
            if (isSuccess)
            {
                // One that has moved nothing has seen no later change.
                if (context.GetLatestModifiedDateTime() is var latest && latest > DateTime.MinValue) account.SyncLastKnownModifiedDateTimeAssumeUtc = latest;
                config.LastSuccessfulSync = context.SyncedAt.ToUnixTimeStamp();
                if (context.UnprocessedIds.Count == 0) config.LastSyncedStatus = context.SyncedStatus > 0 ? context.SyncedStatus : Math.Max(config.LastSyncedStatus, 1);
            }

            config.SyncChangeCount += givenBack;
            config.SyncState = (int)SyncThreadState.Idle;
        }));
        if (givenBack > 0) TellSyncChangeCount(account);
    }

    /// <summary>
    /// To be called when a run has succeeded and the account's other installations have heard of it, or need not: no more runs
    /// are owed then, unless the cloud has left something out or the next run has begun.
    /// </summary>
    public static Task Complete(SyncProcessContext context) => Task.Run(() => context.Session.Account.Config.Change(config =>
    {
        if (context.UnprocessedIds.Count == 0 && config.UnfinishedSyncs == context.Attempt) config.UnfinishedSyncs = 0;
    }));

    private static void TellSyncChangeCount(UserAccount account) => OnSyncChangeCountChange.Raise(account, account.Config.SyncChangeCount);
}
