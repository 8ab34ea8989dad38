using System.Collections.Concurrent;

namespace Corvane.LogBook.Accounts;

/// <summary>
/// The time for which one account is open. Work that outlives a click takes the session with it and never asks which
/// account is active; a switch ends the session and waits for that work before another file is opened.
/// </summary>
public sealed class AccountSession(UserAccount account) : IDisposable
{
    private readonly CancellationTokenSource _end = new();
    private readonly ConcurrentDictionary<Task, byte> _work = new();

    public UserAccount Account { get; } = account;
    public string DatabasePath { get; } = account.Config.DatabaseFilePath;
    public string? IdentityId { get; } = account.Config.IdentityId;

    /// <summary>Cancelled when the session ends.</summary>
    public CancellationToken Cancellation => _end.Token;

    /// <summary>Work that the end of the session cancels and waits for.</summary>
    public async Task Run(Func<CancellationToken, Task> work)
    {
        Cancellation.ThrowIfCancellationRequested();
        var running = work(Cancellation);
        _work.TryAdd(running, 0);
        try
        {
            await running;
        }
        finally
        {
            _work.TryRemove(running, out _);
        }
    }

    public void Dispose() => _end.Dispose();

    /// <summary>Returns when no work of the session runs any more. How that work ended is its own caller's matter.</summary>
    public async Task EndAsync()
    {
        await _end.CancelAsync();
        while (!_work.IsEmpty) await Task.WhenAll(_work.Keys).ContinueWith(_ => { }, TaskScheduler.Default);
    }
}
