using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.LogBook.Accounts;

/// <summary>Opens the log book of one account at a time. Lives on the main thread.</summary>
public sealed class ProfileController(ILocalCache localCache, SQLiteConnectionReference connection) : IDisposable
{
    /// <summary>None while no account is open.</summary>
    public AccountSession? Session { get; private set; }

    /// <summary>
    /// Ends when the account's dives are in the cache. Fails when the former account cannot be closed, which then stays
    /// open, or when the new one's file cannot be read, which then is closed, so that nothing more is written to it.
    /// </summary>
    public async Task SwitchProfileToActive(UserAccount account)
    {
        if (Session is not null) await CloseAsync();
        Session = new AccountSession(account);
        SelectionState.Instance.Reset();
        try
        {
            Directory.CreateDirectory(account.Config.DataPath);
            await Task.Run(() => connection.ChangePath(Session.DatabasePath));
            await localCache.DataServiceUpdatedAsync();
        }
        catch
        {
            await CloseAsync();
            throw;
        }
    }

    /// <summary>
    /// Saves what is pending, ends the account's work and then lets go of its file. Fails, and leaves the account open,
    /// when an edit cannot be saved.
    /// </summary>
    public async Task CloseAsync()
    {
        // What the diver is still typing belongs to this account too.
        EditableText.CommitAll();
        await localCache.FlushAsync();
        var account = Session?.Account;
        if (Session is not null) await Session.EndAsync();
        try
        {
            await localCache.CloseAsync();
            Session?.Dispose();
            Session = null;
        }
        catch when (account is not null)
        {
            Session = new AccountSession(account);
            throw;
        }
    }

    public void Dispose() => Session?.Dispose();
}
