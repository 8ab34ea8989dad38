using System.Collections.Concurrent;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// The time for which one account is open. Work that outlives a click takes the session with it and never asks which
/// account is active; a switch ends the session and waits for that work before another file is opened.
/// </summary>
public sealed class AccountSession : IDisposable
{
    private readonly CancellationTokenSource _end = new();
    private readonly ConcurrentDictionary<Task, byte> _work = new();

    public AccountSession(UserAccount account)
    {
        Account = account;
        DatabasePath = account.Config.DatabaseFilePath;
        IdentityId = account.Config.IdentityId;
        Cancellation = _end.Token;
    }

    public UserAccount Account { get; }
    public string DatabasePath { get; }
    public string? IdentityId { get; }

    /// <summary>Cancelled when the session ends, and for good.</summary>
    public CancellationToken Cancellation { get; }

    /// <summary>It has ended because another program has replaced the log book. The account goes on in a new session.</summary>
    public bool IsReplaced { get; set; }

    /// <summary>Runs work that the end of the session cancels and waits for.</summary>
    public async Task Run(Func<CancellationToken, Task> work)
    {
        // Known before it begins: another thread may end the session at any moment.
        var done = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        _work.TryAdd(done.Task, 0);
        try
        {
            Cancellation.ThrowIfCancellationRequested();
            await work(Cancellation);
        }
        finally
        {
            _work.TryRemove(done.Task, out _);
            done.SetResult();
        }
    }

    public void Dispose() => _end.Dispose();

    /// <summary>Returns when no work of the session runs any more. How that work ended is its own caller's matter.</summary>
    public async Task EndAsync()
    {
        await _end.CancelAsync();
        await Task.WhenAll(_work.Keys);
    }
}
