using Corvane.LogBook.Browsing;
using Corvane.LogBook.Details;
using Corvane.LogBook.Store;
using Corvane.SyncFramework;

namespace Corvane.LogBook.Accounts;

/// <summary>Opens the log book of one account at a time. Lives on the main thread.</summary>
public sealed class ProfileController(ILocalCache localCache, SQLiteConnectionReference connection) : IDisposable
{
    /// <summary>The diver may choose another account, or quit, while one is being opened.</summary>
    private readonly SemaphoreSlim _turn = new(1, 1);

    /// <summary>Another account is open, or none, or the same one goes on in a new session since it could not be closed.</summary>
    public event Action<AccountSession?>? SessionChanged;

    /// <summary>None while no account is open.</summary>
    public AccountSession? Session
    {
        get;
        private set
        {
            field = value;
            SessionChanged.Raise(value);
        }
    }

    /// <summary>
    /// Ends when the account's dives are in the cache, or the account has been closed again. Fails when the former
    /// account cannot be closed, which then stays open, or when the new one's file cannot be read, which then is closed,
    /// so that nothing more is written to it.
    /// </summary>
    public async Task SwitchProfileToActive(UserAccount account)
    {
        var session = new AccountSession(account);
        var loading = Task.CompletedTask;
        try
        {
            await InTurn(async () =>
            {
                if (Session is not null) await Close();
                Session = session;
                SelectionState.Instance.Reset();
                Directory.CreateDirectory(account.Config.DataPath);
                // The start may have opened the file already.
                if (connection.Connection?.DatabasePath != session.DatabasePath) await Task.Run(() => connection.ChangePath(session.DatabasePath));
                loading = localCache.DataServiceUpdatedAsync();
            });
            await loading;
        }
        catch
        {
            await InTurn(() => Session == session ? Close() : Task.CompletedTask);
            throw;
        }
    }

    /// <summary>
    /// Ends the account's work, saves what is pending and lets go of the file. Fails, and leaves the account open, when an
    /// edit cannot be saved.
    /// </summary>
    public Task CloseAsync() => InTurn(Close);

    public void Dispose()
    {
        Session?.Dispose();
        _turn.Dispose();
    }

    private async Task Close()
    {
        // What the diver is still typing belongs to this account too.
        EditableText.CommitAll();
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

    private async Task InTurn(Func<Task> work)
    {
        await _turn.WaitAsync();
        try
        {
            await work();
        }
        finally
        {
            _turn.Release();
        }
    }
}
