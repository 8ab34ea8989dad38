namespace Corvane.LogBook.Accounts;

// The sync of the open account.
public sealed partial class ProfileController
{
    /// <summary>None where there is no cloud.</summary>
    internal IAccountSync? Sync { private get; set; }

    /// <summary>Only the open account is synced. False when nothing has begun.</summary>
    public bool PerformSync(UserAccount account)
        => Sync is not null && account.IsCloudAccount && Session is { } session && session.Account == account && Sync.Start(session, Care);

    /// <summary>Syncs the open account because the diver says so.</summary>
    /// <returns>Whether it has succeeded. If not, the diver is told why.</returns>
    public Task<bool> SyncNow() => Sync is not null && Session is { Account.IsCloudAccount: true } session ? Sync.SyncNow(session, Care) : Task.FromResult(false);

    public bool IsAccountSyncing(UserAccount account) => Sync?.IsSyncing(account) == true;
}
